#include "dsp/filters/REqualizerParameters.h"

#include <gtest/gtest.h>

#include <utility>
#include <vector>

#include "dsp/filters/REqualizerProcessor.h"
#include "dsp/filters/RValueQ.h"

namespace {

using Parameters = REqualizerParameters;
constexpr int32_t band = 7;  // where the parameters of the second band begin

TEST(REqualizerParameters, SetAndDescribeTheirSettings) {
    REqualizerProcessor equalizer;
    Parameters& parameters = equalizer.automation;
    const struct {
        int32_t kind;
        double value;
        const char* text;
    } cases[] = {
        {Parameters::Enable, 0.5, "On"},
        {Parameters::Enable, 0.49, "Off"},
        {Parameters::Frequency, 1, "20.0 kHz"},
        {Parameters::Gain, 0.75, "+12.00 dB"},
        {Parameters::Gain, 0, "-24.00 dB"},
        {Parameters::Q, 0, "20.000000"},
        {Parameters::Type, 0.5, "High-pass (12 dB/oct)"},
        {Parameters::Type, 0.5625, "Low-pass (6 dB/oct)"},
        {Parameters::Type, 1, "Notch"},
        {Parameters::Harmonics, 0.25, "-50.0%"},
        {Parameters::HarmonicsSemitones, 1, "48.00"},
    };
    for (const auto& [kind, value, text] : cases) {
        EXPECT_EQ(parameters.GetParameterValueNameFrom01(band + kind, value), text);
        parameters.SetParameter(band + kind, value);
        EXPECT_EQ(parameters.GetParameterValueName(band + kind), text);
    }
    EXPECT_EQ(equalizer.bands[1].y, -24);
    EXPECT_EQ(equalizer.bands[1].type, RFilterType::Notch);
    EXPECT_EQ(equalizer.bands[0].type, RFilterType::LowShelf);
    EXPECT_EQ(Parameters::GetParameterName(9), "Equalizer band 2 - Gain 2");
    EXPECT_TRUE(Parameters::IsParameterInterpolated(9));
    EXPECT_FALSE(Parameters::IsParameterInterpolated(11));
}

// If a user confirms the text that the host shows, the value must not change.
TEST(REqualizerParameters, UnderstandTheirOwnTexts) {
    REqualizerProcessor equalizer;
    const Parameters& parameters = equalizer.automation;
    for (int32_t index = 0; index < Parameters::count; ++index) {
        for (double value = 0; value <= 1; value += 0.0625) {
            const RString text = parameters.GetParameterValueNameFrom01(index, value);
            const double read = parameters.ParseParameterValueName(index, text);
            EXPECT_EQ(parameters.GetParameterValueNameFrom01(index, read), text);
        }
    }
}

TEST(REqualizerParameters, ReadPlainNumbers) {
    REqualizerProcessor equalizer;
    const struct {
        int32_t kind;
        const char* text;
        double value;
    } cases[] = {
        {Parameters::Enable, "1", 1},
        {Parameters::Frequency, "1000", 0.5663},
        {Parameters::Frequency, "10", 0},
        {Parameters::Frequency, "none", 0.285714},  // no number, so the value stays
        {Parameters::Gain, "100", 1},
        {Parameters::Q, "0.7071", 0.874617},
        {Parameters::Q, "40", 0},
        {Parameters::Harmonics, "100", 1},
        {Parameters::HarmonicsSemitones, "12", 11.0 / 47},
        {Parameters::Gain, "1e999", 0.5},
    };
    for (const auto& [kind, text, value] : cases)
        EXPECT_NEAR(equalizer.automation.ParseParameterValueName(band + kind, RString::FromStaticText(text)),
                    value, 1e-4)
            << text;
}

struct Editor final : REqualizerListener {
    void RefreshBand(int32_t index) override { refreshed.push_back(index); }
    void RepaintCurve() override { ++repaints; }

    std::vector<int32_t> refreshed;
    int32_t repaints = 0;
};

TEST(REqualizerParameters, TellHostAndEditorWhatChanged) {
    REqualizerProcessor equalizer;
    Editor editor;
    equalizer.listener = &editor;
    equalizer.sampleRate = 48000;
    std::vector<std::pair<int32_t, double>> sent;
    equalizer.automation.sendAutomation = [&](int32_t index, double value) {
        sent.emplace_back(index, value);
    };
    equalizer.OnBandChanged(1);
    EXPECT_EQ(sent.size(), 7u);

    sent.clear();
    equalizer.bands[1].y = 12;
    equalizer.bands[1].order = 1;
    equalizer.OnBandChanged(1);
    equalizer.OnBandChanged(1);
    EXPECT_EQ(sent, (std::vector<std::pair<int32_t, double>>{{9, 0.75}}));
    EXPECT_EQ(editor.refreshed, (std::vector<int32_t>{1, 1, 1}));

    sent.clear();
    equalizer.bands[3].enabled = false;
    equalizer.bands[3].y = 6;
    equalizer.OnBandControlChanged(3, Parameters::Enable, Parameters::Enable);
    EXPECT_EQ(sent, (std::vector<std::pair<int32_t, double>>{{21, 0.0}}));
    EXPECT_EQ(editor.repaints, 1);
    EXPECT_EQ(equalizer.GetSections().stageCount, 0);  // the filters have been updated
}

TEST(RValueQ, EditsTheQOfABand) {
    REqualizerBase::BandPoint point;
    RValueQ value(&point.qPosition);
    EXPECT_EQ(value.GetText(), "0.71");
    EXPECT_TRUE(value.SetText("20"));
    EXPECT_EQ(point.qPosition, 0);
    EXPECT_TRUE(value.SetDefault());
    EXPECT_NEAR(point.qPosition, 0.874617, 1e-6);
}

}  // namespace
