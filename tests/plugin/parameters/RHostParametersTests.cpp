#include "plugin/parameters/RHostParameters.h"

#include <gtest/gtest.h>

#include <string>
#include <thread>

#include "AllocationCount.h"
#include "foundation/RException.h"
#include "foundation/RRandom.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "plugin/effects/RPlugin.h"
#include "plugin/parameters/RDescribedParameter.h"
#include "plugin/parameters/RModulationParameters.h"

namespace {

using Value = RParameterValue;

// An effect with parameters of every kind.
class Effect final : public RPlugin {
public:
    Effect() { description.parameters = all; }

    void ParameterChanged(int32_t index) override { journal += std::to_string(index) + " "; }
    void UpdateParameters() override { journal += "update "; }
    std::vector<std::unique_ptr<RAutomationAdapter>> MakeSpecialParameters() override {
        std::vector<std::unique_ptr<RAutomationAdapter>> special;
        special.push_back(RMakeShapeParameters(generator, GetLock(), "Shape"));
        return special;
    }

    RPluginParameter tap{.name = "Tap 1", .id = "tap", .value = Value::MakeGroup(true)};
    RPluginParameter secret{
        .name = "Secret", .id = "secret", .value = Value::MakeSwitch(false), .isAutomatable = false};
    RPluginParameter label{.name = "Label", .id = "label", .value = {}};
    RPluginParameter gain{.name = "Gain",
                          .id = "gain",
                          .group = "Tap 1",
                          .value = Value::MakeFloat(0, 100, 25, nullptr, Value::Squared),
                          .sound = {.needsUpdate = false, .isInterpolated = true}};
    RPluginParameter order{.name = "Order", .id = "order", .value = Value::MakeInteger(0, 10, 5)};
    const std::vector<RPluginParameter*> all = {&tap, &secret, &label, &gain, &order};
    RSignalGenerator generator;
    std::string journal;
};

std::string ListIdentifiers(const RHostParameters& parameters) {
    std::string list;
    for (int32_t number = 0; number < parameters.Count(); ++number) {
        const auto [adapter, index] = *parameters.Find(number);
        list += adapter->GetParameterID(index).ConvertToUTF8() + ", ";
    }
    return list;
}

TEST(RHostParameters, ComeFromAnEffect) {
    Effect effect;
    RLock lock;
    RHostParameters parameters;
    parameters.AddEffect(effect, lock, "Band 1");
    EXPECT_EQ(
        ListIdentifiers(parameters),
        "Band 1 - Tap 1 - Tap 1, Band 1 - Tap 1 - Gain, Band 1 - Order, Band 1 - Shape - Shape, "
        "Band 1 - Shape - Custom morph, Band 1 - Shape - Step sequencer, Band 1 - Shape - Smoothness, ");

    // The effect hears of a new value at once, but computes with it only when it is updated.
    RAutomationAdapter& gain = *parameters.Find(effect.gain);
    gain.SetParameter(0, 0.6);
    effect.UpdateIfPending();
    EXPECT_EQ(effect.journal, "3 ");
    EXPECT_NEAR(effect.gain.GetValue(), 36, 1e-12);
    effect.journal.clear();
    parameters.Find(effect.order)->SetParameter(0, 0.54);
    parameters.Find(effect.order)->SetParameter(0, 0.55);
    parameters.Find(3)->adapter->SetParameter(0, 0.5);
    effect.UpdateIfPending();
    effect.UpdateIfPending();
    EXPECT_EQ(effect.journal, "4 4 -1 update ");
    EXPECT_EQ(effect.order.GetIndex(), 6);

    EXPECT_EQ(gain.GetParameterDefaultValue(0), 0.5);
    EXPECT_TRUE(gain.IsParameterInterpolated(0));
    gain.SetCurrent(0, 0.5);
    EXPECT_EQ(effect.gain.GetValue(), 25);
    EXPECT_NEAR(gain.GetParameter(0), 0.6, 1e-12);
    gain.ResetCurrent(0);
    EXPECT_NEAR(effect.gain.GetValue(), 36, 1e-12);

    RPluginParameter button{.name = "Press", .id = "press"};
    button.value.type = Value::Button;
    EXPECT_THROW(parameters.Add(button), RException);
}

// Old songs refer to parameters by number, so those of a new version come after all others.
TEST(RHostParameters, KeepTheirNumbers) {
    const auto arrange = [](bool isCompatible) {
        RPluginParameter wet{.name = "Wet", .value = Value::MakeFloat(0, 1, 1), .compatibilityOrder = 5};
        RPluginParameter novel{.name = "New", .value = Value::MakeFloat(0, 1, 1), .compatibilityOrder = 79};
        RPluginParameter dry{.name = "Dry", .value = Value::MakeFloat(0, 1, 1), .compatibilityOrder = 2};
        RPluginParameter rate{.name = "Rate", .value = Value::MakeFloat(0, 1, 1), .compatibilityOrder = 5};
        RSignalGenerator generator;
        RLock lock;
        RHostParameters parameters;
        for (RPluginParameter* const descriptor : {&wet, &novel, &dry})
            parameters.Add(*descriptor);
        parameters.Add(RMakeTransformationParameters(generator, lock, "LFO 1 - Shape"));
        parameters.Add(rate, "LFO 1");
        parameters.Arrange(isCompatible);
        EXPECT_EQ(parameters.Find(8), nullptr);
        EXPECT_EQ(parameters.Find(-1), nullptr);
        return ListIdentifiers(parameters);
    };
    const std::string shape =
        "LFO 1 - Shape - Transformations - Phase, LFO 1 - Shape - Transformations - Skew, "
        "LFO 1 - Shape - Transformations - Full skew, LFO 1 - Shape - Transformations - Halve, ";
    EXPECT_EQ(arrange(false), "Wet, Dry, " + shape + "LFO 1 - Rate, New, ");
    EXPECT_EQ(arrange(true), shape + "Dry, Wet, LFO 1 - Rate, New, ");
}

TEST(RHostParameters, TellTheHostAboutChanges) {
    RLock lock;
    struct Host final : RAutomationReceiver {
        explicit Host(RLock& soundLock) : lock(soundLock) {}
        void SendAutomation(int32_t index, double value) override {
            told.emplace_back(index, value);
            std::thread([&] { EXPECT_TRUE(RSynchronizerLock::Try(lock)); }).join();
        }
        RLock& lock;
        std::vector<std::pair<int32_t, double>> told;
    } host(lock);
    using Told = decltype(host.told);
    RPluginParameter wet{.name = "Wet", .value = Value::MakeFloat(0, 1, 1)};
    RSignalGenerator generator;
    RHostParameters parameters(&host);
    parameters.Add(wet);
    parameters.Add(RMakeTransformationParameters(generator, lock, {}));
    const RAutomationAdapter& shape = *parameters.Find(1)->adapter;
    shape.SendAllAutomation();
    EXPECT_EQ(host.told, (Told{{1, 0.5}, {2, 0.5}, {3, 0.5}, {4, 0.5}}));
    host.told.clear();
    shape.SendAutomationValueWithChange(2, 0.5);
    shape.SendAutomationValueWithChange(2, 0);
    EXPECT_EQ(host.told, (Told{{3, 0.5 - 1e-10}, {3, 0.5}, {3, 1e-10}, {3, 0}}));
}

TEST(RHostParameters, TakeNoMemoryWhileSoundRuns) {
    Effect effect;
    RADSR adsr;
    RLock lock;
    RHostParameters parameters;
    parameters.AddEffect(effect, lock, {});
    parameters.Add(RMakeADSRParameters(adsr, lock, {}));
    const auto setAll = [&](double value) {
        for (int32_t number = 0; number < parameters.Count(); ++number) {
            const auto [adapter, index] = *parameters.Find(number);
            adapter->SetParameter(index, value);
            adapter->SetCurrent(index, value);
            adapter->ResetCurrent(index);
        }
        effect.generator.UpdateIfPending();
        adsr.UpdateIfPending();
    };
    effect.journal.reserve(1000);
    const int64_t before = allocationCount;
    setAll(1);
    setAll(0.5);
    EXPECT_EQ(allocationCount, before);
}

TEST(RHostParameters, AreRandomized) {
    RRandom::SetState(7);
    Effect effect;
    effect.tap.isRandomizable = false;
    RLock lock;
    RHostParameters parameters;
    parameters.AddEffect(effect, lock, {});
    for (int32_t round = 0; round < 100; ++round) {
        const double gain = effect.gain.value.GetNormalized();
        for (const auto& adapter : parameters.GetAdapters())
            adapter->Randomize(0.1);
        EXPECT_NEAR(effect.gain.value.GetNormalized(), gain, 0.1 + 1e-12);
        EXPECT_TRUE(effect.tap.IsOn());
    }
    EXPECT_NE(effect.gain.GetValue(), 25);
}

}  // namespace
