#include "values/REnumNames.h"

#include <gtest/gtest.h>

#include "ExpectNames.h"
#include "values/RAudioEnums.h"
#include "values/REditorMode.h"
#include "values/RLocale.h"
#include "values/RThreadPriority.h"

namespace {

TEST(REnumNames, ReadBack) {
    ExpectAllToReadBack<RRangeMode, RLFOMode, RLFOFollowerMode, RLFOEnvelopeMode, RMultiParameterMode,
                        RMultiParameterValueMode, RNoteControllerMode, RLowPassType, RHighPassType,
                        RCrossoverGeneralizedType, RAttackReleaseMode, RReleaseTimeMode, RSignalGeneratorMode,
                        RSignalGeneratorShape, REnvelopeCurveType, REnvelopeSmoothingType, REditorMode>();
    ExpectAllToReadBack<RLocale::Language, RLocale::Country, RThread::Priority>();
    ExpectNamesToReadBack<RFilterType>({"AllPass"});
    EXPECT_EQ(RParseEnum<RFilterType>("allpass"), RFilterType::AllPass);
}

// Stored files hold the names and old files the order: a few marks.
TEST(REnumNames, StandAtTheirPlaces) {
    EXPECT_EQ(RParseEnum<RRangeMode>("up only"), RRangeMode::UpOnly);
    EXPECT_EQ(RParseEnum<RNoteControllerMode>("ON/OFF (ALL OCTAVES)"), RNoteControllerMode::OnOffAllOctaves);
    EXPECT_EQ(RParseEnum<RThread::Priority>("critical"), RThread::Priority::Critical);
    EXPECT_EQ(static_cast<int32_t>(RParseEnum<RLocale::Language>("English")), 31);
    EXPECT_EQ(static_cast<int32_t>(RParseEnum<RLocale::Country>("unitedkingdom")), 224);
    EXPECT_EQ(RLocale::GetCountryName(static_cast<RLocale::Country>(225)), "UnitedStates");
}

TEST(REnumNames, UnknownNamesReadAsTheFallback) {
    EXPECT_EQ(RParseEnum<RLowPassType>("LP12"), RLowPassType::LP6);
    EXPECT_EQ(RParseEnum<RAttackReleaseMode>("faster"), RAttackReleaseMode::Fast);
    EXPECT_EQ(RParseEnum<RAttackReleaseMode>(""), RAttackReleaseMode::Fast);
}

}  // namespace
