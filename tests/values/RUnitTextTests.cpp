#include <gtest/gtest.h>

#include <cmath>

#include "foundation/texts/RStringList.h"
#include "values/RNumberText.h"
#include "values/RUnitText.h"

namespace {

TEST(RUnitText, ShowsNumbersInTheirUnit) {
    const struct {
        RString (*toText)(double);
        double number;
        const char* text;
    } cases[] = {
        {RPercentToText, 0.005, "0.50%"},
        {RPercentToText, -0.02, "-2.0%"},
        {RVolumeToDecibelText, 1.0, "0.00 dB"},
        {RVolumeToDecibelText, 0.5, "-6.02 dB"},
        {RVolumeToDecibelText, 0.1, "-20.0 dB"},
        {RVolumeToDecibelText, 0.0, "silence"},
        {RVolumeToDecibelNumber, 0.5, "-6.02"},
        {RVolumeToDecibelNumber, 0.0, "silence"},
        {RPanToText, 0.0, "center"},
        {RPanToText, -0.004, "0% left"},
        {RPanToText, 0.999, "99% right"},
        {RPanToText, 0.29, "29% right"},
        {RPanToText, 2 * 0.46f - 1.0, "8% left"},
        {RSecondsToMsText, 0.0, "0 ms"},
        {RSecondsToMsText, 0.00005, "0.050 ms"},
        {RSecondsToMsText, 0.00012, "0.12 ms"},
        {RSecondsToMsText, 0.0012, "1.2 ms"},
        {RSecondsToMsText, 0.0123, "12 ms"},
        {RSecondsToMsText, 0.0125, "13 ms"},
        {RFrequencyToText, 0.000005, "0 Hz"},
        {RFrequencyToText, 0.5, "0.5000 Hz"},
        {RFrequencyToText, 5.0, "5.00 Hz"},
        {RFrequencyToText, -50.0, "-50.0 Hz"},
        {RFrequencyToText, 999.5, "1000 Hz"},
        {RFrequencyToText, 9999.4, "9999 Hz"},
        {RFrequencyToText, 10000.0, "10.0 kHz"},
        {RLogFrequencyToText, 3.0, "1000 Hz"},
        {RFrequencyToNoteText, 440.0, "A4 (0 cents)"},
        {RFrequencyToNoteText, 445.0, "A4 (+20 cents)"},
        {RFrequencyToNoteText, RReferencePitch, "C5 (0 cents)"},
        {RFrequencyToNoteText, 0.0, ""},
        {RFrequencyToNoteText, -1.0, ""},
        {RShapeMixToText, 2.004, "Sine power 8"},
        {RShapeMixToText, 2.5, "50% Sine power 8, 50% Sine power 4"},
        {RShapeMixToText, 2.996, "Sine power 4"},
        {RShapeMixToText, 20.0, "Mess"},
        {RShapeMixToText, std::nan(""), "Exponential"},
        {RGraphDecibelText, 3.0, "+3.00 dB"},
        {RGraphDecibelText, -3.0, "-3.00 dB"},
    };
    for (const auto& row : cases)
        EXPECT_EQ(row.toText(row.number), row.text) << row.number;
    EXPECT_EQ(RDegreesToText(0.0), RString::FromUTF8("0\u00B0 (0%)"));
    EXPECT_EQ(RDegreesToText(0.25), RString::FromUTF8("90\u00B0 (25.0%)"));
    EXPECT_EQ(RFrequencyToTextSeparated(12000.0, ""), "12.0kHz");
    EXPECT_EQ(RLogFrequencyToTextSeparated(1.0, "_"), "10.0_Hz");
}

// A number that is turned into text and back is only as inexact as the digits shown, over the whole range of
// its unit.
TEST(RUnitText, ReadsBackWhatItShows) {
    const struct {
        const char* name;
        const RUnit& unit;
        double lowest, highest, tolerance;
    } units[] = {
        {"Percents", RUnit::Percents, -1.0, 1.0, 0.00051},
        {"Volume", RUnit::Volume, 0.0, 4.0, 0.024},
        {"SqrtVolume", RUnit::SqrtVolume, 0.0, 2.0, 0.006},
        {"Pan", RUnit::Pan, -1.0, 1.0, 0.01},
        {"Milliseconds", RUnit::Milliseconds, 0.0, 0.02, 0.00051},
        {"Degrees", RUnit::Degrees, -1.0, 1.0, 0.51 / 360.0},
        {"Frequency", RUnit::Frequency, 0.001, 9999.0, 0.51},
        {"kHz", RUnit::Frequency, 10000.0, 30000.0, 51.0},
        {"LogFrequency", RUnit::LogFrequency, 0.0, 4.4, 0.0023},
        {"ShapeMix", RUnit::ShapeMix, 0.0, 15.0, 0.0051},
    };
    constexpr int32_t steps = 5000;
    for (const auto& row : units)
        for (int32_t step = 0; step <= steps; ++step) {
            const double number = row.lowest + (row.highest - row.lowest) * step / steps;
            const RString text = row.unit.toText(number);
            double read = 1e9;
            ASSERT_TRUE(row.unit.fromText(text, read)) << row.name << ' ' << text;
            ASSERT_NEAR(read, number, row.tolerance) << row.name << ' ' << text;
        }
    for (int32_t note = -20; note < 140; ++note) {
        int32_t read = 1000;
        EXPECT_TRUE(RTextToNote(RNoteToText(note), read));
        EXPECT_EQ(read, note);
    }
    EXPECT_EQ(RNoteToText(61), "C#5");
}

TEST(RUnit, ExchangeReadsATextOrShowsTheNumber) {
    const struct {
        const RUnit& unit;
        double before;
        const char* text;
        double after;
    } cases[] = {
        {RUnit::Percents, 0.0, "50", 0.5},
        {RUnit::Milliseconds, 0.0, "250", 0.25},
        {RUnit::Degrees, 0.0, "90", 0.25},
        {RUnit::LogFrequency, 2.0, "1000", 3.0},
        {RUnit::LogFrequency, 2.0, "10.0 kHz", 4.0},
        {RUnit::Volume, 0.5, "silence", 0.0},
        {RUnit::SqrtVolume, 0.0, "-20", std::sqrt(0.1)},
        {RUnit::SqrtVolume, 0.5, "-inf dB", 0.0},
        {RUnit::Pan, 0.0, "-30", -0.3},
        {RUnit::Pan, 0.0, "30% left", -0.3},
        {RUnit::ShapeMix, 0.0, "sine", 5.0},
        {RUnit::ShapeMix, 5.0, "70% exponencial, 30% Triangle", 0.3},  // as older files spell it
        {RUnit::ShapeMix, 0.0, "7.25", 7.25},
        // A frequency of 0 or less has no position on a logarithmic scale.
        {RUnit::LogFrequency, 2.0, "0", 2.0},
        {RUnit::Frequency, 100.0, "-10", 100.0},
        {RUnit::Volume, 0.3, "1e5", 0.3},
        // The text that is already shown keeps the exact number:
        {RUnit::Milliseconds, 0.0123456, "12 ms", 0.0123456},
        {RUnit::Frequency, 12345.6, "12.3 kHz", 12345.6},
    };
    for (const auto& row : cases) {
        double number = row.before;
        EXPECT_EQ(row.unit.Exchange(number, RString::FromStaticText(row.text)), "");
        EXPECT_NEAR(number, row.after, 1e-12) << row.text;
    }
    double number = 0.5;
    EXPECT_EQ(RUnit::Percents.Exchange(number, ""), "50.0%");
    EXPECT_EQ(number, 0.5);
}

// Each unit reads the texts that musicians may type, whatever the number was before.
TEST(RUnit, ReadsWhatMusiciansType) {
    const struct {
        const RUnit& unit;
        double number;
        RStringList texts;
    } cases[] = {
        {RUnit::Volume, std::pow(10.0, 0.15), {"3", "+3", "3 db", "3dB", " 3 dB ", "3,0", "3.0 DB"}},
        {RUnit::Volume, std::pow(10.0, -0.15), {"-3", "-3 dB", "-3.00"}},
        {RUnit::Volume, 0.0, {"silence", "Silence", "-inf dB", "-inf", "-Infinity", "-9999"}},
        {RUnit::Percents, 0.5, {"50", "50%", "50 %", "50,0 %"}},
        {RUnit::Milliseconds, 0.25, {"250", "250ms", "250 ms", "0.25 s", "0,25s", ".25 sec", "+250"}},
        {RUnit::Frequency, 1500.0, {"1500", "1.5k", "1,5 kHz", "1.5 khz", "1500 hz", "1.5e3"}},
        {RUnit::LogFrequency, std::log10(2000.0), {"2 khz", "2k", "2000"}},
        {RUnit::Pan, -0.3, {"-30", "30% left", "30%left", "30 left", "30L", "30%L", "-30%"}},
        {RUnit::Pan, 0.3, {"30", "30% right", "30 R", "+30 %"}},
        {RUnit::Pan, 0.0, {"center", " Center", "0"}},
        {RUnit::Pan, -1.0, {"left", "L"}},
        {RUnit::Pan, 1.0, {"Right ", "r"}},
        {RUnit::Degrees, 0.25, {"90", "90 deg"}},
        {RUnit::ShapeMix, 5.0, {"sine", " Sine ", "5", "100% sine, 0% harmonics", "5,0"}},
    };
    for (const auto& [unit, expected, texts] : cases)
        for (const RString& text : texts) {
            double number = 0.777;
            EXPECT_TRUE(unit.fromText(text, number)) << text;
            EXPECT_NEAR(number, expected, 1e-9) << text;
        }
}

TEST(RUnit, LeavesTheNumberAloneWhenATextMeansNothing) {
    const RUnit* const units[] = {&RUnit::Percents,     &RUnit::Volume,    &RUnit::SqrtVolume,
                                  &RUnit::Pan,          &RUnit::Degrees,   &RUnit::Milliseconds,
                                  &RUnit::LogFrequency, &RUnit::Frequency, &RUnit::ShapeMix};
    const RStringList texts{"",  " ",     "abc",   "off",    "nan",   "inf", "inf dB", "dB",    "-",
                            "+", ".",     "1e999", "-1e999", "--3",   "1/4", "1.2.3",  "1,000", "3-4",
                            "%", "lefty", "5 5",   "12:30",  "1,5,5", "k",   "- 3"};
    for (const RUnit* const unit : units)
        for (const RString& text : texts) {
            double number = 0.777;
            EXPECT_FALSE(unit->fromText(text, number)) << text;
            EXPECT_EQ(number, 0.777) << text;
        }
    double number = 0.777;
    EXPECT_FALSE(RUnit::Volume.fromText("50%", number));
    EXPECT_FALSE(RUnit::Milliseconds.fromText("2 kHz", number));
    EXPECT_EQ(number, 0.777);
}

TEST(RUnitText, ReadsNotes) {
    const std::pair<int32_t, RStringList> cases[] = {{48, {"C4", "c4", " C 4 ", "48"}},
                                                     {61, {"C#5", "c#5", "Db5", "db5"}},
                                                     {58, {"Bb4", "bb4", "A#4"}},
                                                     {59, {"B4", "b4", "Cb5"}},
                                                     {-12, {"C-1"}},
                                                     {1000, {"", "C", "H4", "C#", "C-", "Bb", "C400", "#5"}}};
    for (const auto& [note, texts] : cases)
        for (const RString& text : texts) {
            int32_t read = 1000;
            EXPECT_EQ(RTextToNote(text, read), note != 1000) << text;
            EXPECT_EQ(read, note) << text;
        }
}

TEST(RNumberText, ReadsPairs) {
    const std::pair<const char*, std::pair<int32_t, int32_t>> ints[] = {
        {"3,4", {3, 4}}, {"3;4", {3, 4}}, {"12;34", {12, 34}}, {"7", {7, 0}}, {"", {0, 0}}, {"a,b", {0, 0}}};
    for (const auto& [text, numbers] : ints)
        EXPECT_EQ(RParseIntPair(RString::FromStaticText(text)), numbers) << text;
    const std::pair<const char*, std::pair<double, double>> doubles[] = {
        {"0.5,0.25", {0.5, 0.25}}, {"0.5;0.25", {0.5, 0.25}}, {"1e999,2", {0.0, 2.0}}};
    for (const auto& [text, numbers] : doubles)
        EXPECT_EQ(RParseDoublePair(RString::FromStaticText(text)), numbers) << text;
}

}  // namespace
