#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>
#include <vector>

#include "dsp/Spectrum.h"
#include "dsp/filters/REqualizerProcessor.h"
#include "vector/core/RSimd.h"

using BandPoint = REqualizerBase::BandPoint;

namespace {

struct Equalizer : REqualizerProcessor {
    Equalizer() {
        sampleRate = 48000;
        for (BandPoint& band : bands)
            band.enabled = false;
    }

    BandPoint& Add(RFilterType type, double frequency, double gain, double q) {
        BandPoint& band = bands[count++];
        band.enabled = true;
        band.type = type;
        band.x = std::log10(frequency);
        band.y = gain;
        band.qPosition = RGetPositionOfQ(q);
        return band;
    }

    // Returns the gain in dB at a frequency in Hz.
    double GetGain(double frequency) {
        UpdateFilters();
        Channel channel;
        std::vector<float> sound(1 << 15);
        sound[0] = 1;
        Process(channel, sound.data(), sound.data(), static_cast<int32_t>(sound.size()));
        return ToDecibels(GetResponse(sound, frequency, sampleRate));
    }

    size_t count = 0;
};

std::string Describe(const RXMLItem& item) {
    std::string text = item.GetName().ConvertToUTF8() + "(";
    for (const RAttribute& attribute : item.GetAttributes())
        text += attribute.name.ConvertToUTF8() + "=" + attribute.value.ConvertToUTF8() + " ";
    for (const auto& subItem : item.GetSubItems())
        text += "\n" + Describe(*subItem);
    return text + ")";
}

// Older projects and other versions read these names, so they must not change.
TEST(REqualizer, KeepsItsFileFormat) {
    const std::string defaults =
        "(\n"
        "Graph(\n"
        "point(enabled=0 q=0.707107 type=LowShelf x=1.72960142424 y=0 \n"
        "Harmonics())\n"
        "point(enabled=0 q=0.707107 type=Peak x=2.15817285281 y=0 \n"
        "Harmonics())\n"
        "point(enabled=0 q=0.707107 type=Peak x=2.58674428138 y=0 \n"
        "Harmonics())\n"
        "point(q=0.707107 type=Peak x=3.01531570995 y=0 \n"
        "Harmonics())\n"
        "point(enabled=0 q=0.707107 type=Peak x=3.44388713852 y=0 \n"
        "Harmonics())\n"
        "point(enabled=0 q=0.707107 type=HighShelf x=3.87245856709 y=0 \n"
        "Harmonics()))\n"
        "Areas(MaximizeRows=1 ))";
    REqualizerProcessor equalizer;
    RXMLItemHolder settings(true);
    equalizer.Store(settings);
    equalizer.Store(settings);  // and saving once more adds nothing
    EXPECT_EQ(Describe(settings.ownItem), defaults);

    BandPoint& band = equalizer.bands[5];
    band = {};
    band.x = 3;
    band.order = 2;
    band.harmonicsDepth = -0.5;
    band.harmonicsMaxCount = 3;
    band.harmonicsSemitones = 7;
    band.harmonicsLinear = true;
    band.left = band.right = false;
    band.harmonicSwitches[3] = 0;
    double highPass = 2, lowPass = REqualizerBase::highestLogFrequency;
    equalizer.highPassLogFrequency = &highPass;
    equalizer.lowPassLogFrequency = &lowPass;
    equalizer.highPassType = RHighPassType::HP24;
    equalizer.autoListenEnabled = true;
    equalizer.Store(settings);
    EXPECT_EQ(Describe(*settings.ownItem.FindSubItem("Graph")->GetSubItems()[5]),
              "point(Harmonics.Depth=-0.5 Harmonics.Linear=1 Harmonics.MaxCount=3 Harmonics.Semitones=7 L=0 "
              "Order=2 q=0.707107 R=0 type=Peak x=3 y=0 \n"
              "Harmonics(Item3=0 ))");
    settings.ownItem.DeleteSubItems();
    EXPECT_EQ(Describe(settings.ownItem),
              "(AutoListenEnabled=1 HighPassF=2 HighPassType=HP 24 LowPassType=LP 12 )");
}

TEST(REqualizer, LoadsTheSettingsThatItSaved) {
    double highPass = 2.5, lowPass = 3.5;
    REqualizerProcessor equalizer;
    equalizer.highPassLogFrequency = &highPass;
    equalizer.lowPassLogFrequency = &lowPass;
    equalizer.lowPassType = RLowPassType::LP96;
    equalizer.areas.AppendSubItem("Item")->SetAttribute("Name", "Voice");
    int32_t order = 0;
    for (BandPoint& band : equalizer.bands) {
        band.type = static_cast<RFilterType>(8 - order);
        band.order = order++;
        band.enabled = band.left = order % 2;
        band.harmonicsDepth = 0.1 * order;
        band.harmonicSwitches[static_cast<size_t>(order)] = 0;
    }
    RXMLItemHolder saved(true);
    equalizer.Store(saved);

    REqualizerProcessor other;
    highPass = lowPass = 3;
    other.highPassLogFrequency = &highPass;
    other.lowPassLogFrequency = &lowPass;
    other.Store(RStoreContext::Load(saved.ownItem));
    EXPECT_EQ(highPass, 2.5);
    EXPECT_EQ(lowPass, 3.5);
    RXMLItemHolder savedAgain(true);
    other.Store(savedAgain);
    EXPECT_EQ(Describe(savedAgain.ownItem), Describe(saved.ownItem));
}

TEST(REqualizer, LimitsWhatItLoads) {
    RXMLItem settings;
    settings.SetAttribute("HighPassF", "-1e300");
    settings.SetAttribute("HighPassType", "HP 7");
    RXMLItem& graph = *settings.GetOrCreateSubItem("graph");
    graph.AppendSubItem("other");
    RXMLItem& first = *graph.AppendSubItem("POINT");
    first.SetAttribute("y", "40");
    first.SetAttribute("type", "notch");
    first.SetAttribute("Order", "2000000000");
    first.SetAttribute("Harmonics.MaxCount", "-4");
    first.SetAttribute("Harmonics.Semitones", "1e300");
    first.SetAttribute("Harmonics.Depth", "nan");
    RXMLItem& second = *graph.AppendSubItem("point");
    second.SetAttribute("q", "40");
    second.SetAttribute("type", "AllPass");

    double highPass = 3;
    REqualizerProcessor equalizer;
    equalizer.highPassLogFrequency = &highPass;
    equalizer.bands[2].enabled = true;
    equalizer.Store(RStoreContext::Load(settings));
    EXPECT_EQ(highPass, REqualizerBase::lowestLogFrequency);
    EXPECT_EQ(equalizer.highPassType, RHighPassType::HP6);
    const BandPoint& band = equalizer.bands[0];
    EXPECT_TRUE(band.enabled);
    EXPECT_NEAR(std::pow(10, band.x), 53.65, 0.005);
    EXPECT_EQ(band.y, 24);
    EXPECT_EQ(band.type, RFilterType::Notch);
    EXPECT_EQ(band.qPosition, 1);  // the widest, because the file has no valid Q
    EXPECT_EQ(band.order, 9);
    EXPECT_EQ(band.harmonicsMaxCount, 0);
    EXPECT_EQ(band.harmonicsSemitones, 48);
    EXPECT_EQ(band.harmonicsDepth, 0);
    EXPECT_EQ(equalizer.bands[1].type, RFilterType::Peak);
    EXPECT_EQ(equalizer.bands[1].qPosition, 0);
    EXPECT_FALSE(equalizer.bands[2].enabled);
}

TEST(REqualizer, RepeatsABandAtItsHarmonics) {
    const struct {
        double depth, semitones;
        bool linear;
        int32_t maxCount;
        std::vector<std::pair<double, double>> gains;
    } cases[] = {
        {0, 12, false, 16, {{1000, 12}, {2000, 0}, {4000, 0}}},
        {0.5, 12, false, 16, {{1000, 12}, {2000, 6}, {3000, 0}, {4000, 0}, {8000, 1.5}, {16000, 0.75}}},
        {0.5, 12, false, 1, {{1000, 12}, {2000, 6}, {8000, 0}}},
        {-0.5, 24, false, 16, {{1000, 12}, {2000, 0}, {4000, -6}, {16000, 0}}},
        {1, 12, true, 3, {{1000, 12}, {2000, 12}, {3000, 0}, {4000, 12}, {5000, 0}}},
        {0.5, 24, true, 16, {{1000, 12}, {2000, 0}, {8000, 6}}},
    };
    for (const auto& [depth, semitones, linear, maxCount, gains] : cases) {
        Equalizer equalizer;
        BandPoint& band = equalizer.Add(RFilterType::Peak, 1000, 12, 20);
        band.harmonicsDepth = depth;
        band.harmonicsSemitones = semitones;
        band.harmonicsLinear = linear;
        band.harmonicsMaxCount = maxCount;
        band.harmonicSwitches[1] = 0;
        for (const auto& [frequency, gain] : gains)
            EXPECT_NEAR(equalizer.GetGain(frequency), gain, 0.2)
                << depth << " " << semitones << " " << frequency;
    }
}

// Four high-passes, one of which is off. The gain of each at its cutoff is its Q.
TEST(REqualizer, RepeatsAHighPassAtItsHarmonics) {
    Equalizer equalizer;
    BandPoint& band = equalizer.Add(RFilterType::HighPass, 1000, 12, 2);
    band.order = 3;
    band.harmonicSwitches[1] = 0;
    EXPECT_NEAR(equalizer.GetGain(1000), 3 * 20 * std::log10(2), 0.01);
}

// Compares with the formula of a Butterworth filter, at frequencies that are warped like those of the
// bilinear transform.
TEST(REqualizer, EachSlopeMatchesAButterworthFilter) {
    double highPass = std::log10(1000.0), lowPass = std::log10(5000.0);
    Equalizer equalizer;
    const auto bend = [](double frequency) { return std::tan(std::numbers::pi * frequency / 48000); };
    for (int32_t slope = 1; slope <= 10; ++slope) {
        equalizer.highPassLogFrequency = &highPass;
        equalizer.lowPassLogFrequency = nullptr;
        equalizer.highPassType = static_cast<RHighPassType>(slope);
        for (const double f : {600.0, 1000.0, 1200.0, 9000.0})
            EXPECT_NEAR(equalizer.GetGain(f), -10 * std::log10(1 + std::pow(bend(1000) / bend(f), 4 * slope)),
                        0.01)
                << slope;
        equalizer.highPassLogFrequency = nullptr;
        equalizer.lowPassLogFrequency = &lowPass;
        equalizer.lowPassType = static_cast<RLowPassType>(slope);
        for (const double f : {100.0, 4500.0, 5000.0, 8000.0})
            EXPECT_NEAR(equalizer.GetGain(f), -10 * std::log10(1 + std::pow(bend(f) / bend(5000), 4 * slope)),
                        0.01)
                << slope;
    }
    equalizer.highPassLogFrequency = &highPass;
    equalizer.lowPassLogFrequency = nullptr;
    equalizer.highPassType = RHighPassType::HP6;
    EXPECT_NEAR(equalizer.GetGain(100) - equalizer.GetGain(50), 6, 0.1);
}

TEST(REqualizer, HighPassAndLowPassAreOffAtTheEndsOfTheRange) {
    double highPass = std::log10(20.5), lowPass = std::log10(20000.0);
    Equalizer equalizer;
    equalizer.highPassLogFrequency = &highPass;
    equalizer.lowPassLogFrequency = &lowPass;
    equalizer.UpdateFilters();
    EXPECT_EQ(equalizer.GetHighPass().stageCount + equalizer.GetLowPass().stageCount, 0);
    highPass = std::log10(21.0);
    lowPass = std::log10(19999.0);
    equalizer.UpdateFilters();
    EXPECT_EQ(equalizer.GetHighPass().stageCount + equalizer.GetLowPass().stageCount, 2);
}

TEST(REqualizer, ListensToOneBandAlone) {
    double highPass = 4;
    Equalizer equalizer;
    equalizer.highPassLogFrequency = &highPass;
    equalizer.autoListenEnabled = true;
    equalizer.Add(RFilterType::Peak, 1000, -12, 5);
    equalizer.Add(RFilterType::Peak, 1000, 0, 5);
    equalizer.Add(RFilterType::LowPass, 1000, 0, 0.5);
    for (const auto& [band, gain] : {std::pair(0, -12.0), {1, 0.0}, {2, 20 * std::log10(0.5)}}) {
        equalizer.autoListenBand = band;
        EXPECT_NEAR(equalizer.GetGain(1000), gain, 0.01);
        EXPECT_LT(equalizer.GetGain(12000), gain - 20);
    }
    equalizer.bandPassListen = true;
    equalizer.bandPassFrequency = 3000;
    equalizer.bandPassWidth = RGetPositionOfQ(5);
    EXPECT_NEAR(equalizer.GetGain(3000), 0, 0.01);
    EXPECT_LT(equalizer.GetGain(1000), -20);
}

TEST(REqualizer, DoesNotClickWhenHarmonicsComeAndGo) {
    Equalizer equalizer;
    BandPoint& moved = equalizer.Add(RFilterType::Peak, 1000, 3, 1);
    equalizer.Add(RFilterType::LowShelf, 200, 12, 0.7);
    REqualizerProcessor::Channel channel;
    std::vector<float> sound(256);
    double phase = 0;
    float last = 0, largestJump = 0;
    for (int32_t block = 0; block < 100; ++block) {
        moved.harmonicsDepth = 0.4 - 0.4 * std::cos(block / 20.0);
        equalizer.UpdateFilters();
        for (float& sample : sound)
            sample = static_cast<float>(std::sin(phase += 0.01));
        equalizer.Process(channel, sound.data(), sound.data(), 256);
        for (const float sample : sound)
            largestJump = std::max(largestJump, std::abs(sample - std::exchange(last, sample)));
    }
    EXPECT_LT(largestJump, 0.05f);  // the tone itself moves by up to 0.04
}

TEST(REqualizer, StaysFiniteWhenItsBandsAddUp) {
    Equalizer equalizer;
    for (int32_t i = 0; i < REqualizerBase::bandCount; ++i) {
        BandPoint& band = equalizer.Add(RFilterType::Peak, 1000, 24, 0.05);
        band.harmonicsDepth = 1;
        band.harmonicsSemitones = 1;
    }
    equalizer.UpdateFilters();
    ASSERT_EQ(equalizer.GetSections().stageCount, 102);
    REqualizerProcessor::Channel channel;
    const auto getLoudest = [&] {
        std::vector<float> sound(4096, 0.5f);
        equalizer.Process(channel, sound.data(), sound.data(), 4096);
        return RSimdMaxMagnitude(sound.data(), 4096);
    };
    EXPECT_TRUE(std::isfinite(getLoudest()));
    for (BandPoint& band : equalizer.bands)
        band.y = -1;
    equalizer.UpdateFilters();
    for (int32_t block = 0; block < 20; ++block)
        getLoudest();
    EXPECT_LE(getLoudest(), 0.51f);
}

}  // namespace
