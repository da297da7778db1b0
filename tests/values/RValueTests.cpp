#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <memory>

#include "foundation/texts/RFormatter.h"
#include "foundation/texts/RStringList.h"
#include "streams/xml/RXMLItem.h"
#include "values/Direction.h"
#include "values/RSignalGeneratorShape.h"
#include "values/RTypedText.h"
#include "values/RUnitValues.h"
#include "values/RValueChoice.h"
#include "values/RValueScalePower.h"

namespace {

RXMLItem MakeItem(std::initializer_list<std::pair<const char*, const char*>> attributes) {
    RXMLItem item;
    for (const auto& [name, value] : attributes)
        item.SetAttribute(RString::FromStaticText(name), RString::FromStaticText(value));
    return item;
}

TEST(RValueNumber, StepsGrowUpToTheMaximalIncrement) {
    RValueNumber<int32_t> value(50);
    EXPECT_TRUE(value.Step(1, 0));
    EXPECT_EQ(value.GetNumber(), 51);
    value.Step(1, 4);  // a step of 16 is limited to 10
    EXPECT_EQ(value.GetNumber(), 61);
    value.Step(-1, 3);
    EXPECT_EQ(value.GetNumber(), 53);
    EXPECT_TRUE(value.Step(100, 4));
    EXPECT_EQ(value.GetNumber(), 100);
    EXPECT_FALSE(value.Step(std::numeric_limits<int32_t>::max(), 30));

    // These numbers have more digits than a double can hold.
    constexpr int64_t largest = std::numeric_limits<int64_t>::max();
    RValueNumber<int64_t> large(0, -largest, largest);
    EXPECT_TRUE(large.SetText("9007199254740993"));
    large.increment = 1;
    EXPECT_TRUE(large.Step(1, 0));
    EXPECT_EQ(large.GetNumber(), 9007199254740994);
    EXPECT_TRUE(large.StepFine(-1));
    EXPECT_EQ(large.GetNumber(), 9007199254740993);
    EXPECT_TRUE(large.SetText("9223372036854775800"));
    large.Step(3, 0);
    EXPECT_EQ(large.GetNumber(), largest - 4);
    large.Step(10, 0);
    EXPECT_EQ(large.GetNumber(), largest);

    const std::pair<int32_t, int32_t> fineSteps[] = {{0, 0}, {1, 1},   {3, 1},  {7, 1},
                                                     {8, 2}, {-9, -2}, {-1, -1}};
    for (const auto& [count, distance] : fineSteps) {
        RValueNumber<int32_t> fine(50);
        EXPECT_EQ(fine.StepFine(count), distance != 0);
        EXPECT_EQ(fine.GetNumber(), 50 + distance) << count;
    }

    RValueNumber<double> fraction(0.5, 0.0, 1.0);
    fraction.StepFine(3);
    EXPECT_DOUBLE_EQ(fraction.GetNumber(), 0.503);
}

TEST(RValueNumber, MapsPositionsFrom0To1ToNumbers) {
    const struct {
        int32_t maximum;
        double position;
        int32_t number;
    } cases[] = {{3, 0.5, 2}, {2, 0.5, 1}, {3, 0.16, 0}, {3, 0.17, 1}, {3, 7.0, 3}, {3, -1e300, 0}};
    for (const auto& row : cases) {
        RValueNumber<int32_t> value(0, 0, row.maximum);
        value.SetRelative(row.position);
        EXPECT_EQ(value.GetNumber(), row.number) << row.position;
    }
    RValueNumber<int16_t> small(2, 0, 4);
    EXPECT_EQ(small.GetCount(), 5);
    EXPECT_EQ(small.GetRelative(), 0.5);
    EXPECT_TRUE(small.SetIndex(3));
    EXPECT_EQ(small.GetNumber(), 3);
    EXPECT_EQ(small.GetTextAtIndex(4), "4");
    EXPECT_FALSE(small.SetRelative(std::nan("")));
    EXPECT_EQ(RValueNumber<float>(5.0f, 5.0f, 5.0f).GetRelative(), 0.0);
    EXPECT_EQ(RValueNumber<double>(5.0).GetCount(), 0);
}

// The value edits the owner's field in place, and never sets it beyond the limits.
TEST(RValueNumber, EditsTheFieldOfItsOwner) {
    double field = 150.0;
    RValueNumber<double> value(&field, 0.0, 100.0);
    EXPECT_EQ(field, 100.0);
    EXPECT_EQ(value.defaultNumber, 100.0);
    EXPECT_TRUE(value.SetText("20"));
    EXPECT_EQ(field, 20.0);
    field = 30.0;
    EXPECT_EQ(value.GetText(), "30.0000");
    double other = -1.0;
    value.Bind(&other);
    EXPECT_EQ(other, 0.0);
    EXPECT_TRUE(value.SetDefault());
    EXPECT_EQ(other, 100.0);
    other = std::nan("");
    value.Validate();
    EXPECT_EQ(other, 0.0);
    EXPECT_EQ(field, 30.0);
}

TEST(RValueNumber, ReadsTypedTexts) {
    RValueNumber<int32_t> whole(7);
    EXPECT_FALSE(whole.SetText("abc"));
    EXPECT_FALSE(whole.SetText(""));
    EXPECT_EQ(whole.GetNumber(), 7);
    EXPECT_TRUE(whole.SetText("500"));
    EXPECT_EQ(whole.GetNumber(), 100);

    RValueNumber<double> gain(3.14159, -24.0, 24.0);
    gain.format = "{+0.2} dB";
    EXPECT_EQ(gain.GetText(), "+3.14 dB");
    EXPECT_TRUE(gain.SetText("+3.14 dB"));  // confirming the text that is shown keeps all digits
    EXPECT_EQ(gain.GetNumber(), 3.14159);
    EXPECT_TRUE(gain.SetText("-6 dB"));
    EXPECT_EQ(gain.GetNumber(), -6.0);
    for (const RString& text : RStringList{"1e999 dB", "abc", "", "loud dB", "nan", "3 ms"}) {
        EXPECT_FALSE(gain.SetText(text));
        EXPECT_EQ(gain.GetNumber(), -6.0) << text;
    }
    EXPECT_TRUE(gain.SetText(" 3,5DB"));
    EXPECT_EQ(gain.GetNumber(), 3.5);
    EXPECT_TRUE(gain.SetText("-inf dB"));
    EXPECT_EQ(gain.GetNumber(), -24.0);

    RValueNumber<int32_t> milliseconds(0, 0, 2000);
    milliseconds.format = "{0} ms";
    EXPECT_TRUE(milliseconds.SetText("0.57 s"));  // 0.57 * 1000 is 569.9999999999999
    EXPECT_EQ(milliseconds.GetText(), "570 ms");
    milliseconds.format = "{0}";
    EXPECT_TRUE(milliseconds.SetText("1.5k"));
    EXPECT_EQ(milliseconds.GetNumber(), 1500);
    EXPECT_TRUE(milliseconds.SetText("12 samples"));
    EXPECT_EQ(milliseconds.GetNumber(), 12);
    EXPECT_FALSE(milliseconds.SetText("50%"));
    milliseconds.format = "x{0}";
    EXPECT_TRUE(milliseconds.SetText("X7"));
    EXPECT_EQ(milliseconds.GetNumber(), 7);
}

template <class T>
void ExpectToStore(T number, const char* text, const char* shortText) {
    RValueNumber<T> value(number);
    value.SetName("depth");
    RXMLItem item;
    value.Save(item);
    EXPECT_EQ(item.GetAttribute("depth"), text);
    EXPECT_EQ(value.GetValueText(), shortText);
    RValueNumber<T> loaded(T{42});
    loaded.SetName("depth");
    loaded.Load(item);
    EXPECT_EQ(loaded.GetNumber(), number);
    loaded.Load(RXMLItem());  // a missing attribute gives the default
    EXPECT_EQ(loaded.GetNumber(), T{42});
}

TEST(RValueNumber, SavesAndLoadsItsNumber) {
    ExpectToStore<double>(0.1, "0.1", "0.100000");
    ExpectToStore<float>(0.5f, "0.500000", "0.500000");
    ExpectToStore<int64_t>(99, "99", "99");
    ExpectToStore<int32_t>(7, "7", "7");
    ExpectToStore<int16_t>(0, "0", "0");

    RValueNumber<int32_t> value(5);
    value.Load(MakeItem({{"value", "12 ms"}}));
    EXPECT_EQ(value.GetNumber(), 12);
    value.Load(MakeItem({{"value", "none"}}));
    EXPECT_EQ(value.GetNumber(), 12);
    value.Load(MakeItem({{"value", "500"}}));  // not clamped, because the limits may be wider later
    EXPECT_EQ(value.GetNumber(), 500);
    RValueNumber<double> fraction(0.5);
    for (const RString& text : RStringList{"nan", "inf", "-inf", "1e999", "", "much"}) {
        RXMLItem item;
        item.SetAttribute("value", text);
        fraction.Load(item);
        EXPECT_EQ(fraction.GetNumber(), 0.5) << text;
    }
}

TEST(RValueNumber, ReadsItsDefinition) {
    RValueNumber<double> value;
    value.LoadDefinition(MakeItem({{"id", "depth"},
                                   {"min", "-10"},
                                   {"max", "10"},
                                   {"value", "2.5"},
                                   {"inc", "3"},
                                   {"format", "{0;.1} dB"}}));
    EXPECT_EQ(value.GetName(), "depth");
    EXPECT_EQ(value.GetText(), "2.5 dB");
    EXPECT_EQ(value.defaultNumber, 2.5);
    EXPECT_EQ(value.GetRelative(), 0.625);
    EXPECT_EQ(value.increment, 3.0);
    EXPECT_EQ(value.maximalIncrement, 3.0);
    value.LoadDefinition(MakeItem({{"default", "1"}, {"value", "4"}}));
    EXPECT_EQ(value.GetNumber(), 4.0);
    EXPECT_EQ(value.defaultNumber, 1.0);
}

TEST(RValueStepDouble, KeepsToItsSteps) {
    RValueStepDouble value;
    value.SetText("12.345");
    EXPECT_DOUBLE_EQ(value.GetNumber(), 12.35);
    value.LoadDefinition(MakeItem({{"step", "0"}}));
    EXPECT_EQ(value.step, 0.01);
    value.LoadDefinition(MakeItem({{"step", "7"}}));
    value.SetRelative(0.5);
    EXPECT_EQ(value.GetNumber(), 49.0);
    value.SetRelative(1.0);  // the last step within the limit, since the next is 105
    EXPECT_EQ(value.GetNumber(), 98.0);
    value.SetText("105");
    EXPECT_EQ(value.GetNumber(), 98.0);
}

// The editor of a style scales windows by such a value.
TEST(RValueStepDouble, MovesByAStepAtLeast) {
    RValueStepPercents scale(1.0, 0.8, 2.0);
    for (const char* const text : {"110.0%", "120.0%", "130.0%"}) {
        EXPECT_TRUE(scale.StepFine(1));
        EXPECT_EQ(scale.GetText(), text);
    }
    EXPECT_TRUE(scale.Step(-1, 0));
    EXPECT_EQ(scale.GetText(), "120.0%");
    EXPECT_FALSE(scale.StepFine(0));

    RValueStepDouble value(0.0, -3.0, 100.0);
    value.step = 7.0;
    value.SetText("100");
    for (const double next : {91.0, 84.0}) {
        EXPECT_TRUE(value.StepFine(-1));
        EXPECT_EQ(value.GetNumber(), next);
    }
}

template <class T>
void ExpectToConfirmTexts() {
    for (int32_t step = 0; step <= 100; ++step) {
        T value;
        value.SetRelative(step * 0.01 + 0.000123);
        const auto number = value.GetNumber();
        const RString shown = value.GetText();
        EXPECT_TRUE(value.SetText(shown)) << shown;
        EXPECT_EQ(value.GetNumber(), number);
        for (int32_t index = 0; index < shown.Length(); ++index)
            EXPECT_TRUE(value.GetCharFilter().Accepts(shown[index])) << shown;

        // Typed into another value, the text leads to the same position.
        T other;
        other.SetRelative(0.987);
        other.SetText(shown);
        EXPECT_NEAR(other.GetRelative(), value.GetRelative(), 0.006) << shown;
    }
}

TEST(RUnitValues, ReadBackWhatTheyShow) {
    ExpectToConfirmTexts<RValuePercents>();
    ExpectToConfirmTexts<RValueVolume>();
    ExpectToConfirmTexts<RValuePan>();
    ExpectToConfirmTexts<RValueTimeMS>();
    ExpectToConfirmTexts<RValueFrequency>();
    ExpectToConfirmTexts<RValueFrequencyLog>();
    ExpectToConfirmTexts<RValueFrequencyLinear>();
    ExpectToConfirmTexts<RValuePitch>();
    ExpectToConfirmTexts<RValueSignalGeneratorShape>();
    ExpectToConfirmTexts<RValueMIDINote>();
}

TEST(RUnitValues, HaveIncrementsThatFitTheirRange) {
    EXPECT_EQ(RValueVolume().increment, 0.0004f);
    EXPECT_EQ(RValuePitch().increment, 0.0375);
    EXPECT_EQ(RValuePitch().maximalIncrement, 0.375);
    EXPECT_EQ(RValueFrequency().maximalIncrement, 100.0);
    EXPECT_EQ(RValueTimeMS().increment, 0.001f);
}

TEST(RUnitValues, FrequenciesAreSpacedLikeNotes) {
    RValueFrequency value;
    value.SetRelative(0.5);
    EXPECT_NEAR(value.GetNumber(), 632.4555, 1e-4);
    EXPECT_EQ(value.GetTextAt(0.5), "632 Hz");
    value.SetText("2000");
    EXPECT_NEAR(value.GetRelative(), 2.0 / 3.0, 1e-12);
    value.StepFine(1);
    EXPECT_NEAR(value.GetNumber(), 2000.0 * std::pow(1000.0, 0.001), 1e-9);
    EXPECT_FALSE(value.SetText("none"));
    EXPECT_TRUE(value.SetText("0"));
    EXPECT_EQ(value.GetNumber(), 20.0);

    RValueFrequencyLog log;
    EXPECT_FALSE(log.SetText("0"));
    EXPECT_EQ(log.GetNumber(), 2.0);
}

TEST(RUnitValues, GiveATextForAnyPosition) {
    const RValueMIDINote note(60);
    EXPECT_EQ(note.GetText(), "C5");
    EXPECT_EQ(note.GetTextAtIndex(127), "G10");
    EXPECT_EQ(note.GetTextAtIndex(128), "");
    EXPECT_EQ(note.GetTextAtIndex(-1), "");
    EXPECT_EQ(note.GetTextAt(1.0), "127");
    EXPECT_EQ(RValueSignalGeneratorShape(1.0, 0.0, 2.0).GetTextAt(1.0), "Mess");
    EXPECT_EQ(RValuePan().GetTextAt(0.25), "50% left");
    EXPECT_EQ(RValuePercentsF(0.25f, 0.0f, 1.0f).GetText(), "25.0%");
}

TEST(RValue, UsesTheTextFunctionsOfItsOwner) {
    RValueNumber<double> value(0.5, -1.0, 1.0);
    value.toText = RUnit::Pan.toText;
    value.fromText = RUnit::Pan.fromText;
    EXPECT_EQ(value.GetText(), "50% right");
    for (const RString& text : RStringList{"", "loud", "50% right", "50"}) {
        EXPECT_EQ(value.SetText(text), text.FindNoCase("50") == 0) << text;
        EXPECT_EQ(value.GetNumber(), 0.5);
    }
    EXPECT_TRUE(value.SetText("200% left"));
    EXPECT_EQ(value.GetNumber(), -1.0);
    EXPECT_TRUE(value.SetText("300% left"));
    EXPECT_EQ(value.GetNumber(), -1.0);

    RValueEnum<Direction> mode;
    mode.toText = [](double index) { return RFormat("mode {0}", static_cast<int32_t>(index)); };
    mode.fromText = [](const RString& text, double& index) {
        return RTypedToNumber(text, "mode {0}", index);
    };
    EXPECT_TRUE(mode.SetText("mode 2"));
    EXPECT_EQ(mode.GetEntry(), Direction::UpOnly);
    EXPECT_FALSE(mode.SetText("Interval"));
    EXPECT_EQ(mode.GetText(), "mode 2");

    // A value that shows words accepts letters as input.
    RValueNumber<int32_t> taps(0, 0, 9);
    EXPECT_FALSE(taps.GetCharFilter().Accepts(u'f'));
    taps.toText = [](double count) { return count > 0 ? RFormat("{0}", count) : RString("off"); };
    EXPECT_TRUE(taps.GetCharFilter().Accepts(u'f'));
    EXPECT_EQ(taps.GetTextAtIndex(0), "off");
}

TEST(RValueScalePower, GivesSmallNumbersMoreRoom) {
    RValueNumber<double> value(0.25, 0.0, 1.0);
    RValueScaleSqr square(value);
    EXPECT_EQ(square.GetRelative(), 0.5);
    EXPECT_TRUE(square.SetRelative(0.1));
    EXPECT_DOUBLE_EQ(value.GetNumber(), 0.01);
    EXPECT_EQ(square.GetTextAt(0.5), "0.2500");
    EXPECT_TRUE(square.SetText("0.49"));
    square.StepFine(100);
    EXPECT_DOUBLE_EQ(value.GetNumber(), 0.64);

    RValueScalePower<4> fourth(std::make_unique<RValueNumber<double>>(0.0625, 0.0, 1.0));
    EXPECT_EQ(fourth.GetRelative(), 0.5);
}

TEST(RValueEnum, StaysWithinItsEntries) {
    auto mode = static_cast<Direction>(7);
    RValueEnum<Direction> value(&mode);
    EXPECT_EQ(mode, Direction::Interval);
    EXPECT_EQ(value.defaultIndex, 4);
    EXPECT_FALSE(value.Step(1, 0));
    EXPECT_TRUE(value.SetRelative(2.0));  // clamped to the last entry
    EXPECT_EQ(mode, Direction::Interval);
    const std::pair<double, Direction> positions[] = {
        {0.49, Direction::UpOnly}, {0.624, Direction::UpOnly}, {0.625, Direction::DownOnly}};
    for (const auto& [position, entry] : positions) {
        value.SetRelative(position);
        EXPECT_EQ(mode, entry) << position;
    }
    EXPECT_EQ(value.GetRelative(), 0.75);
    EXPECT_TRUE(value.StepFine(-5));
    EXPECT_EQ(value.GetText(), "Up and down");
    EXPECT_EQ(value.GetTextAtIndex(1), "Full range");
    EXPECT_EQ(value.GetTextAtIndex(5), "");
}

TEST(RValueEnum, TakesOnlyNamesThatItKnows) {
    using enum RSignalGeneratorShape;
    RValueEnum<RSignalGeneratorShape> shape(Sine);
    for (const RString& text : RStringList{"", "abc", "Sine power 7", "8"})
        EXPECT_FALSE(shape.SetText(text)) << text;
    EXPECT_EQ(shape.GetEntry(), Sine);
    EXPECT_TRUE(shape.SetText(" sinepower8 "));
    EXPECT_EQ(shape.GetEntry(), SinePower8);
}

TEST(RValueChoice, CanBeLinkedToAnotherField) {
    auto first = Direction::UpOnly;
    auto second = static_cast<Direction>(7);
    RValueEnum<Direction> mode;
    EXPECT_FALSE(mode.IsLinked());
    mode.Bind(&first);
    EXPECT_TRUE(mode.IsLinked());
    EXPECT_EQ(mode.GetText(), "Up only");
    mode.Bind(&second);
    EXPECT_EQ(second, Direction::Interval);
    mode.SetIndex(0);
    EXPECT_EQ(second, Direction::UpAndDown);
    EXPECT_EQ(first, Direction::UpOnly);

    int32_t note = 1;
    RValueList notes(0, {"1 / 2", "1 / 4", "1 / 8"});
    notes.Bind(&note);
    EXPECT_EQ(notes.GetText(), "1 / 4");
    EXPECT_TRUE(notes.SetText("1/8"));
    EXPECT_EQ(note, 2);
    notes.Bind(0);
    EXPECT_FALSE(notes.IsLinked());
}

TEST(RValueEnum, StoresItsName) {
    RValueEnum<Direction> value(Direction::DownOnly);
    value.Load(MakeItem({{"value", "up ONLY"}}));
    EXPECT_EQ(value.GetEntry(), Direction::UpOnly);
    RXMLItem item;
    value.Save(item);
    EXPECT_EQ(item.GetAttribute("value"), "Up only");
    value.Load(MakeItem({{"value", "sideways"}}));
    EXPECT_EQ(value.GetEntry(), Direction::UpAndDown);
    value.Load(RXMLItem());
    EXPECT_EQ(value.GetEntry(), Direction::DownOnly);

    RValueEnum<RSignalGeneratorShape> shape;
    shape.LoadDefinition(MakeItem({{"value", "noise"}}));
    EXPECT_EQ(shape.GetEntry(), RSignalGeneratorShape::Noise);
    EXPECT_EQ(shape.defaultIndex, 14);
    shape.LoadDefinition(MakeItem({{"default", "full saw"}}));
    EXPECT_EQ(shape.GetEntry(), RSignalGeneratorShape::FullSaw);
}

TEST(RValueList, SelectsAnEntryByItsText) {
    int32_t index = 9;
    RValueList value(&index, {"One", "Two", "Three"});
    EXPECT_EQ(index, 2);
    EXPECT_TRUE(value.SetText("TWO"));
    EXPECT_EQ(index, 1);
    EXPECT_FALSE(value.SetText("Four"));
    EXPECT_EQ(index, 1);
    EXPECT_EQ(value.GetRelative(), 0.5);
    EXPECT_EQ(value.GetTextAt(1.0), "Three");

    // Files hold the entry's own text, whatever text is shown.
    value.toText = [](double) { return RString("shown"); };
    RXMLItem item;
    value.Save(item);
    EXPECT_EQ(item.GetAttribute("value"), "Two");

    RValueList empty(3, {});
    EXPECT_EQ(empty.GetIndex(), 0);
    EXPECT_EQ(empty.GetText(), "");
    EXPECT_EQ(RValueList(0, {"Only"}).GetRelative(), 0.0);
}

}  // namespace
