#include "values/REnumNames.h"

#include <gtest/gtest.h>

#include "ExpectNames.h"
#include "values/RAudioEnums.h"

namespace {

TEST(REnumNames, ReadBack) {
    ExpectAllToReadBack<RRangeMode, RLFOMode, RLFOFollowerMode, RLFOEnvelopeMode, RMultiParameterMode,
                        RMultiParameterValueMode, RNoteControllerMode, RLowPassType, RHighPassType,
                        RCrossoverGeneralizedType, RAttackReleaseMode, RReleaseTimeMode, RSignalGeneratorMode,
                        RSignalGeneratorShape, REnvelopeCurveType, REnvelopeSmoothingType, REditorMode>();
    ExpectNamesToReadBack<RFilterType>({"AllPass"});
    EXPECT_EQ(RParseEnum<RFilterType>("allpass"), RFilterType::AllPass);
}

// Stored files hold the names and old files the order: a few marks.
TEST(REnumNames, StandAtTheirPlaces) {
    EXPECT_EQ(RParseEnum<RRangeMode>("up only"), RRangeMode::UpOnly);
    EXPECT_EQ(RParseEnum<RNoteControllerMode>("ON/OFF (ALL OCTAVES)"), RNoteControllerMode::OnOffAllOctaves);
}

TEST(REnumNames, UnknownNamesReadAsTheFallback) {
    EXPECT_EQ(RParseEnum<RLowPassType>("LP12"), RLowPassType::LP6);
    EXPECT_EQ(RParseEnum<RAttackReleaseMode>("faster"), RAttackReleaseMode::Fast);
    EXPECT_EQ(RParseEnum<RAttackReleaseMode>(""), RAttackReleaseMode::Fast);
}

}  // namespace
