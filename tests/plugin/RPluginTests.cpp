#include "plugin/RAudioEffectPluginHost.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "foundation/RSynchronizerLock.h"
#include "plugin/RAudioEffectPlugin.h"
#include "plugin/RAudioPluginHostSync.h"

namespace {

std::string journal;  // of what the effect was asked

// An effect with two groups of parameters.
class JournalEffect final : public RAudioEffectPlugin {
public:
    JournalEffect() {
        parameters[0].InitGroup("Tap 1", "tap", {}, true);
        parameters[1].InitFloat("Gain", "gain", {}, 0, 1, 0.5);
        parameters[2].InitGroup("Tap 2", "tap1", {}, false);
        parameters[3].InitFloat("Gain", "gain1", {}, 0, 1, 0.5);
        parameters[1].needsUpdate = false;
        description.parameters = parameters;
    }
    ~JournalEffect() override { journal += "end "; }

    void ParameterChanged(int32_t index) override { journal += "changed " + std::to_string(index) + " "; }
    void UpdateParameters() override { journal += "update "; }
    void Store(const RStoreContext& context) override { context.Store("extra", extra); }
    void RandomizeSpecialParameters() override { journal += "special "; }
    int32_t Prepare(int32_t channels, double rate) override {
        journal +=
            "prepare " + std::to_string(channels) + " " + std::to_string(static_cast<int32_t>(rate)) + " ";
        return 0;
    }
    void Process(const RHostTime& time, const float* const* inputs, float* const* outputs,
                 int32_t count) override {
        outputs[0][count - 1] = inputs[0][count - 1] + static_cast<float>(time.tempo);
        NotifyParameterChanged(3);
    }
    int32_t GetTailLevel() override { return 1; }

    std::array<RPluginParameter, 4> parameters;
    int32_t extra = 0;
};

int64_t JournalInterface(void* effect, uint64_t command, RTaggedValueBlock* arguments) {
    RPlugin* const plugin = effect ? static_cast<RPlugin*>(effect) : new JournalEffect;
    return plugin->Dispatch(command, *arguments);
}

std::unique_ptr<RAudioEffectPluginHost> LoadJournal() {
    std::unique_ptr<RAudioEffectPluginHost> host;
    EXPECT_EQ(RAudioEffectPluginHost::Load("Journal", &JournalInterface, host),
              RAudioEffectPluginHost::Loaded);
    journal.clear();
    return host;
}

}  // namespace

TEST(RAudioEffectPluginHost, TellsWhyAnEffectCannotBeLoaded) {
    using Host = RAudioEffectPluginHost;
    std::unique_ptr<Host> host;
    EXPECT_EQ(Host::Load("None", nullptr, host), Host::NoFunction);
    const auto refuse = [](void*, uint64_t, RTaggedValueBlock*) -> int64_t { return 0; };
    EXPECT_EQ(Host::Load("Refuses", refuse, host), Host::NotConnected);
    const auto keepSilent = [](void* effect, uint64_t command, RTaggedValueBlock* arguments) -> int64_t {
        return command == RPluginCommand::GetDescription ? 0 : JournalInterface(effect, command, arguments);
    };
    journal.clear();
    EXPECT_EQ(Host::Load("Says nothing", keepSilent, host), Host::NoDescription);
    EXPECT_EQ(journal, "end ");
    EXPECT_EQ(host, nullptr);
}

TEST(RAudioEffectPluginHost, TalksWithItsEffect) {
    auto host = LoadJournal();
    host->NotifyParameterChanged(1);  // the sound follows this one by itself
    host->NotifyParameterChanged(3);
    host->NotifyParameterChanged(-1);
    host->NotifyParameterChanged(4);
    EXPECT_EQ(journal, "changed 1 changed 3 update changed -1 update changed 4 update ");

    journal.clear();
    host->Prepare(2, 48000);
    EXPECT_EQ(journal, "prepare 2 48000 update ");

    const float input[] = {0, 1};
    float output[2] = {};
    const float* const inputs[] = {input};
    float* const outputs[] = {output};
    int32_t told = -1;
    host->Process({.tempo = 120}, inputs, outputs, 2);  // without a handler
    host->handlers[RPluginHostCommand::ValueChanged] = [&](RPluginHost&, int32_t index, RTaggedValueBlock&) {
        told = index;
    };
    host->Process({.tempo = 120}, inputs, outputs, 2);
    EXPECT_EQ(output[1], 121);
    EXPECT_EQ(told, 3);

    for (const uint64_t command : {8, 10, 14, 16, 20, 21, 99, 105, 108, 250})
        EXPECT_EQ(host->CallPlugin(command), -1) << command;
    RTaggedValueBlock none;
    EXPECT_EQ(host->DispatchFromPlugin(7, none), 0);
    EXPECT_EQ(host->DispatchFromPlugin(8, none), -1);

    journal.clear();
    double amount = 1;
    host->CallPlugin(RPluginCommand::RandomizeParameters, {&amount});
    EXPECT_EQ(journal, "special update ");
    journal.clear();
    host.reset();
    EXPECT_EQ(journal, "end ");
}

TEST(RPlugin, KeepsItsSettings) {
    auto host = LoadJournal();
    const auto parameters = host->GetDescription().parameters;
    parameters[0].SetOn(0);
    parameters[1].SetValue(0.25);
    RXMLItem settings;
    settings.SetAttribute("extra", "7");
    host->LoadParameters(settings);
    EXPECT_EQ(parameters[1].value, 0.5);
    parameters[1].SetValue(0.25);
    RXMLItem saved;
    host->SaveParameters(saved);
    EXPECT_EQ(saved.GetAttribute("extra"), "7");
    EXPECT_EQ(saved.GetAttribute("parametergain"), "0.25");
    EXPECT_EQ(saved.GetAttribute("parametergain1"), "0.5");
}

TEST(RPlugin, LoadsAGroupIntoAnother) {
    JournalEffect effect;
    effect.parameters[0].SetOn(1);
    effect.parameters[1].SetValue(0.75);
    RXMLItem group;
    effect.SaveParameterGroup(0, group);
    EXPECT_EQ(group.GetAttributes().size(), 2u);
    effect.LoadParameterGroup(2, group);
    EXPECT_TRUE(effect.parameters[2].IsOn());
    EXPECT_EQ(effect.parameters[3].value, 0.75);
    EXPECT_EQ(effect.parameters[3].appliedValue, 0.75);
}

TEST(RAudioPluginHostSync, KnowsNotes) {
    RPluginParameter group, length, type, phase;
    RAudioPluginHostSync sync;
    sync.InitSyncParameters(group, length, type, &phase, {});
    EXPECT_FALSE(sync.IsOn());
    EXPECT_EQ(sync.GetPhase(), 0.25);

    const struct {
        const char* length;
        const char* type;
        double rate;
    } cases[] = {
        {"1 / 4", "Straight", 4},       {"1 / 4", "Triplets", 6}, {"1 / 4", "Dotted", 16.0 / 3},
        {"1 / 4", "Tuplets", 5},        {"1", "Triplets", 1.5},   {"128", "Straight", 1.0 / 128},
        {"1 / 128", "Straight", 128.0},
    };
    for (const auto& test : cases) {
        EXPECT_TRUE(length.SetValueText(test.length));
        EXPECT_TRUE(type.SetValueText(test.type));
        EXPECT_NEAR(sync.ComputeRate(), test.rate, 1e-12) << test.length << " " << test.type;
    }

    // A delay repeats twice in the time of such a note.
    sync.InitSyncParameters(group, length, type, nullptr, "2");
    EXPECT_EQ(length.GetValueText(), "1 / 8");
    EXPECT_EQ(length.id, "synclength__2");
    EXPECT_EQ(sync.ComputeRate(), 4);
    EXPECT_EQ(sync.GetPhase(), 0);
}
