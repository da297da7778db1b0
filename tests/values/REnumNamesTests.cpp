#include <gtest/gtest.h>

#include <set>

#include "foundation/RException.h"
#include "gui/RToolkitEnums.h"
#include "values/RAudioEnums.h"
#include "values/RLocale.h"
#include "values/RThreadPriority.h"

namespace {

// Every name leads back to its entry, whatever its case; one letter more leads nowhere.
template <class E>
void ExpectNamesToReadBack(std::set<std::string> sharedNames = {}) {
    for (int32_t index = 0; index < REnumCount<E>; ++index) {
        const RString name = RGetEnumName(static_cast<E>(index));
        ASSERT_FALSE(name.IsEmpty());
        if (sharedNames.contains(name.ConvertToUTF8())) continue;
        for (const RString& text : {name, name.UpperCase(), name.LowerCase()})
            EXPECT_EQ(static_cast<int32_t>(RParseEnum<E>(text)), index) << text;
    }
    EXPECT_EQ(RGetEnumName(static_cast<E>(REnumCount<E>)), "");
    EXPECT_EQ(RGetEnumName(static_cast<E>(-1)), "");
}

template <class... E>
void ExpectAllToReadBack() {
    (ExpectNamesToReadBack<E>(), ...);
}

TEST(REnumNames, ReadBack) {
    ExpectAllToReadBack<RRangeMode, RLFOMode, RLFOFollowerMode, RLFOEnvelopeMode, RMultiParameterMode,
                        RMultiParameterValueMode, RNoteControllerMode, RLowPassType, RHighPassType,
                        RCrossoverGeneralizedType, RAttackReleaseMode, RReleaseTimeMode, RSignalGeneratorMode,
                        RSignalGeneratorShape, REnvelopeCurveType, REnvelopeSmoothingType>();
    ExpectAllToReadBack<RControlType, RCaptionType, RCheckBoxState, RModalValue, RStdBitmap, RStdCursor,
                        RStdFont, RStdColor, RStdIcon, RStdSpace, RHorizontalObjectLayout,
                        RVerticalObjectLayout, RAlignment, RBitmapFill, RColorOp, REditorMode>();
    ExpectAllToReadBack<RLocale::Language, RLocale::Country, RThread::Priority>();

    ExpectNamesToReadBack<RFilterType>({"AllPass"});
    EXPECT_EQ(RParseEnum<RFilterType>("allpass"), RFilterType::AllPass);
}

// Stored files hold the names and old files the order: a few marks in each table.
TEST(REnumNames, StandAtTheirPlaces) {
    EXPECT_EQ(RParseEnum<RRangeMode>("up only"), RRangeMode::UpOnly);
    EXPECT_EQ(RParseEnum<RNoteControllerMode>("ON/OFF (ALL OCTAVES)"), RNoteControllerMode::OnOffAllOctaves);
    EXPECT_EQ(static_cast<int32_t>(RParseEnum<RControlType>("knob")), 11);
    EXPECT_EQ(static_cast<int32_t>(RParseEnum<RStdIcon>("checkboxoff")), 47);
    EXPECT_EQ(static_cast<int32_t>(RParseEnum<RAlignment>("left,top")), 5);
    EXPECT_EQ(static_cast<int32_t>(RParseEnum<RLocale::Language>("English")), 31);
    EXPECT_EQ(static_cast<int32_t>(RParseEnum<RLocale::Country>("unitedkingdom")), 224);
    EXPECT_EQ(RLocale::GetCountryName(static_cast<RLocale::Country>(225)), "UnitedStates");
}

TEST(REnumNames, UnknownNamesReadAsTheFallback) {
    EXPECT_EQ(RParseEnum<RStdBitmap>("yesterday"), RStdBitmap::Yes);
    EXPECT_EQ(RParseEnum<RLowPassType>("LP12"), RLowPassType::LP6);
    EXPECT_EQ(RParseEnum<RAttackReleaseMode>("faster"), RAttackReleaseMode::Fast);
    EXPECT_EQ(RParseEnum<RAttackReleaseMode>(""), RAttackReleaseMode::Fast);
}

TEST(REnumNames, StylesAreToldWhatTheyMisspelt) {
    EXPECT_EQ(RParseEnum<RColorOp>(""), RColorOp::Alphablend);
    EXPECT_EQ(RParseEnum<RBitmapFill>(""), RBitmapFill::Stretch);
    try {
        RParseEnum<RAlignment>("top,left");
        FAIL();
    } catch (const RException& exception) {
        EXPECT_EQ(exception.GetMessageText(), "Invalid RAlignment identifier to parse (top,left).");
    }
    EXPECT_THROW(RParseEnum<RColorOp>("Blend"), RException);
    EXPECT_THROW(RParseEnum<RBitmapFill>("Tile"), RException);
}

}  // namespace
