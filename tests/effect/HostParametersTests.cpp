#include <gtest/gtest.h>

#include "effect/TestDelay.h"
#include "plugin/parameters/RHostParameters.h"

namespace {

// Songs refer to parameters by number and name, files by id, so the existing rows must never change. A new
// parameter gets the next row, and its number follows those of all bands.
TEST(HostParameters, KeepTheirNumbersIdsAndNames) {
    using enum RParameterType;
    const struct {
        int32_t number;  // in the second of two bands
        RString id;
        RString name;
        RString defaultText;
        RParameterType type;
    } rows[] = {
        {30, "DelayMode", "Delay mode", "Parallel", Enumeration},
        {31, "FilterMode", "Filter mode", "Input filter", Enumeration},
        {32, "MinFrequency", "Min frequency", "20.0 Hz", Float},
        {33, "MaxFrequency", "Max frequency", "20.0 kHz", Float},
        {34, "Resonance", "Resonance", "50.0%", Float},
        {35, "Saturation", "Saturation", "0.00%", Float},
        {36, "tap", "Tap 1 - Tap 1", "On", Switch},
        {37, "feedback", "Tap 1 - Feedback", "-15.9 dB", Float},
        {38, "gain", "Tap 1 - Gain", "-6.02 dB", Float},
        {39, "panorama", "Tap 1 - Panorama", "center", Float},
        {40, "delay", "Tap 1 - Delay", "100 ms", Float},
        {41, "LeftOffset", "Tap 1 - Left offset", "0 ms", Float},
        {42, "RightOffset", "Tap 1 - Right offset", "0 ms", Float},
        {43, "mode", "Tap 1 - Mode", "Classic", Enumeration},
        {44, "Freeze", "Tap 1 - Freeze", "Off", Switch},
        {45, "tap1", "Tap 2 - Tap 2", "Off", Switch},
        {46, "feedback1", "Tap 2 - Feedback", "-15.9 dB", Float},
        {47, "gain1", "Tap 2 - Gain", "-6.02 dB", Float},
        {48, "panorama1", "Tap 2 - Panorama", "center", Float},
        {49, "delay1", "Tap 2 - Delay", "100 ms", Float},
        {50, "LeftOffset1", "Tap 2 - Left offset", "0 ms", Float},
        {51, "RightOffset1", "Tap 2 - Right offset", "0 ms", Float},
        {52, "mode1", "Tap 2 - Mode", "Classic", Enumeration},
        {53, "Freeze1", "Tap 2 - Freeze", "Off", Switch},
        {54, "sync1", "Synchronization 1 - Synchronization 1", "Off", Switch},
        {55, "synclength__1", "Synchronization 1 - Length", "1 / 8", Enumeration},
        {56, "synctype1", "Synchronization 1 - Type", "Straight", Enumeration},
        {57, "sync2", "Synchronization 2 - Synchronization 2", "Off", Switch},
        {58, "synclength__2", "Synchronization 2 - Length", "1 / 8", Enumeration},
        {59, "synctype2", "Synchronization 2 - Type", "Straight", Enumeration},
    };
    RLock lock;
    TestDelay first(2), second(2);
    RHostParameters parameters;
    parameters.AddEffect(first.GetEffect(), lock, "Band 1");
    parameters.AddEffect(second.GetEffect(), lock, "Band 2");
    parameters.Arrange(false);
    const auto descriptors = second.host->GetDescription().parameters;
    ASSERT_EQ(descriptors.size(), std::size(rows));
    ASSERT_EQ(parameters.Count(), 2 * std::ssize(rows));
    for (size_t place = 0; place < std::size(rows); ++place) {
        const auto& [number, id, name, defaultText, type] = rows[place];
        EXPECT_EQ(descriptors[place]->id, id);
        EXPECT_EQ(descriptors[place]->GetFullName(), name);
        EXPECT_EQ(descriptors[place]->value.GetText(), defaultText) << id;
        const auto [adapter, index] = *parameters.Find(number);
        EXPECT_EQ(adapter->GetParameterID(index), "Band 2 - " + name);
        EXPECT_EQ(adapter->GetParameterValueName(index), defaultText) << id;
        EXPECT_EQ(adapter->GetParameterType(index), type) << id;
        // The value to which a host resets the parameter.
        EXPECT_NEAR(adapter->GetParameterDefaultValue(index), adapter->GetParameter(index), 1e-12) << id;
    }
}

TEST(HostParameters, ReadTheirOwnTexts) {
    RDelayAudioEffectPlugin delay;
    RLock lock;
    RHostParameters parameters;
    parameters.AddEffect(delay, lock, {});
    constexpr double halfPercent = 0.005 + 1e-9;  // panoramas show whole percents
    for (const std::unique_ptr<RAutomationAdapter>& adapter : parameters.GetAdapters()) {
        SCOPED_TRACE(adapter->GetParameterID(0));
        const double before = adapter->GetParameter(0);
        EXPECT_EQ(adapter->ParseParameterValueName(0, "nonsense"), before);
        for (int32_t step = 0; step <= 1000; ++step) {
            adapter->SetParameter(0, step / 1000.0);
            const double value = adapter->GetParameter(0);
            const RString text = adapter->GetParameterValueName(0);
            EXPECT_EQ(adapter->ParseParameterValueName(0, text), value) << text;
            adapter->SetParameter(0, before);
            EXPECT_NEAR(adapter->ParseParameterValueName(0, text), value, halfPercent) << text;
            EXPECT_EQ(adapter->GetParameter(0), before) << "who asks changes nothing";
        }
    }
}

// Automation only sets the parameter: nothing else tells the effect about the new value.
TEST(HostParameters, AreHeardInTheNextBlock) {
    RLock lock;
    TestDelay delay(2);
    RHostParameters parameters;
    parameters.AddEffect(*reinterpret_cast<RPlugin*>(delay.host->CallPlugin(RPluginCommand::GetEffect)), lock,
                         {});
    Sound click = MakeSilence(2, 2400);
    click[0][0] = 1;
    parameters.Find(delay.Get("delay"))->SetParameter(0, 0.08);  // 40 ms
    const Sound echoes = delay.Play(click);
    EXPECT_EQ(std::max_element(echoes[0].begin(), echoes[0].end()) - echoes[0].begin(), 1921);
}

}  // namespace
