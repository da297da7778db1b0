#include <gtest/gtest.h>

#include "effect/TestDelay.h"
#include "plugin/parameters/RHostParameters.h"

namespace {

// Songs know them by their numbers and identifiers, so both stay for ever.
TEST(HostParameters, AreThoseOfTheDelay) {
    const struct {
        RString id;
        RString defaultText;
        RParameterType type;
    } expected[] = {
        {"Band 2 - Delay mode", "Parallel", RParameterType::Enumeration},
        {"Band 2 - Filter mode", "Input filter", RParameterType::Enumeration},
        {"Band 2 - Min frequency", "20.0 Hz", RParameterType::Float},
        {"Band 2 - Max frequency", "20.0 kHz", RParameterType::Float},
        {"Band 2 - Resonance", "50.0%", RParameterType::Float},
        {"Band 2 - Saturation", "0.00%", RParameterType::Float},
        {"Band 2 - Tap 1 - Tap 1", "On", RParameterType::Switch},
        {"Band 2 - Tap 1 - Feedback", "-15.9 dB", RParameterType::Float},
        {"Band 2 - Tap 1 - Gain", "-6.02 dB", RParameterType::Float},
        {"Band 2 - Tap 1 - Panorama", "center", RParameterType::Float},
        {"Band 2 - Tap 1 - Delay", "100 ms", RParameterType::Float},
        {"Band 2 - Tap 1 - Left offset", "0 ms", RParameterType::Float},
        {"Band 2 - Tap 1 - Right offset", "0 ms", RParameterType::Float},
        {"Band 2 - Tap 1 - Mode", "Classic", RParameterType::Enumeration},
        {"Band 2 - Tap 1 - Freeze", "Off", RParameterType::Switch},
        {"Band 2 - Tap 2 - Tap 2", "Off", RParameterType::Switch},
        {"Band 2 - Tap 2 - Feedback", "-15.9 dB", RParameterType::Float},
        {"Band 2 - Tap 2 - Gain", "-6.02 dB", RParameterType::Float},
        {"Band 2 - Tap 2 - Panorama", "center", RParameterType::Float},
        {"Band 2 - Tap 2 - Delay", "100 ms", RParameterType::Float},
        {"Band 2 - Tap 2 - Left offset", "0 ms", RParameterType::Float},
        {"Band 2 - Tap 2 - Right offset", "0 ms", RParameterType::Float},
        {"Band 2 - Tap 2 - Mode", "Classic", RParameterType::Enumeration},
        {"Band 2 - Tap 2 - Freeze", "Off", RParameterType::Switch},
        {"Band 2 - Synchronization 1 - Synchronization 1", "Off", RParameterType::Switch},
        {"Band 2 - Synchronization 1 - Length", "1 / 8", RParameterType::Enumeration},
        {"Band 2 - Synchronization 1 - Type", "Straight", RParameterType::Enumeration},
        {"Band 2 - Synchronization 2 - Synchronization 2", "Off", RParameterType::Switch},
        {"Band 2 - Synchronization 2 - Length", "1 / 8", RParameterType::Enumeration},
        {"Band 2 - Synchronization 2 - Type", "Straight", RParameterType::Enumeration},
    };
    RDelayAudioEffectPlugin first, second;
    RLock lock;
    RHostParameters parameters;
    parameters.AddEffect(first, lock, "Band 1");
    parameters.AddEffect(second, lock, "Band 2");
    parameters.Arrange(false);
    ASSERT_EQ(parameters.Count(), 60);
    int32_t number = 30;
    for (const auto& [id, defaultText, type] : expected) {
        const auto [adapter, index] = *parameters.Find(number++);
        EXPECT_EQ(adapter->GetParameterID(index), id);
        EXPECT_EQ(adapter->GetParameterValueName(index), defaultText) << id;
        EXPECT_EQ(adapter->GetParameterType(index), type) << id;
        // Where the host goes back to.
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

// While a song plays its automation, nobody else tells the effect.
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
