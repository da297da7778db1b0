#include "plugin/effects/RAudioEffectPluginHost.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "plugin/effects/RAudioEffectPlugin.h"
#include "plugin/effects/RAudioPluginHostSync.h"

namespace {

std::string journal;  // the calls that the effect has received

// An effect with two groups of parameters.
class JournalEffect final : public RAudioEffectPlugin {
public:
    JournalEffect() { description.parameters = parameters; }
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
        NotifyParameterChanged(gain1);
    }
    void Reset(bool) override { journal += "reset "; }
    void RefreshDisplays() override { journal += "refresh "; }
    bool IsSilent() override { return true; }

    RPluginParameter tap{.name = "Tap 1", .id = "tap", .value = RParameterValue::MakeGroup(true)};
    RPluginParameter gain{.name = "Gain",
                          .id = "gain",
                          .group = "Tap 1",
                          .value = RParameterValue::MakeFloat(0, 1, 0.5),
                          .sound = {.needsUpdate = false}};
    RPluginParameter tap1{.name = "Tap 2", .id = "tap1", .value = RParameterValue::MakeGroup(false)};
    RPluginParameter gain1{
        .name = "Gain", .id = "gain1", .group = "Tap 2", .value = RParameterValue::MakeFloat(0, 1, 0.5)};
    RPluginParameter pan{
        .name = "Panorama", .id = "pan", .group = "Tap 1", .value = RParameterValue::MakeFloat(-1, 1, 0)};
    const std::vector<RPluginParameter*> parameters = {&tap, &gain, &tap1, &gain1, &pan};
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

TEST(RAudioEffectPluginHost, PassesCallsToItsEffect) {
    auto host = LoadJournal();
    const float input[] = {0, 1};
    float output[2] = {};
    const float* const inputs[] = {input};
    float* const outputs[] = {output};
    const auto play = [&] { host->Process({.tempo = 120}, inputs, outputs, 2); };
    host->NotifyParameterChanged(1);  // the sound follows this parameter without an update
    play();
    EXPECT_EQ(journal, "changed 1 ");
    for (const int32_t index : {3, -1, 5}) {
        journal.clear();
        host->NotifyParameterChanged(index);
        host->NotifyParameterChanged(1);
        play();
        play();
        EXPECT_EQ(journal, "changed " + std::to_string(index) + " changed 1 update ");
    }

    journal.clear();
    host->Prepare(2, 48000);
    EXPECT_EQ(journal, "prepare 2 48000 update ");

    int32_t told = -1;
    host->handlers[RPluginHostCommand::ValueChanged] = [&](RPluginHost&, int32_t index, RTaggedValueBlock&) {
        told = index;
    };
    play();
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
    RParameterValue& gain = host->GetDescription().parameters[1]->value;
    gain.Set(0.25);
    RXMLItem settings;
    settings.SetAttribute("extra", "7");
    host->LoadParameters(settings);
    EXPECT_EQ(gain.Get(), 0.5);
    gain.Set(0.25);
    RXMLItem saved;
    host->SaveParameters(saved);
    EXPECT_EQ(saved.GetAttribute("extra"), "7");
    EXPECT_EQ(saved.GetAttribute("parametergain"), "0.25");
    EXPECT_EQ(saved.GetAttribute("parametergain1"), "0.5");
}

// The panorama was added later, so its position is behind the parameters of another group.
TEST(RPlugin, ShowsGroupsTogetherInAnyOrderOfParameters) {
    const JournalEffect effect;
    std::string names;
    for (const RPluginParameter* const parameter : effect.GetDescription().GetDisplayOrder())
        names += parameter->GetFullName().ConvertToUTF8() + ", ";
    EXPECT_EQ(names, "Tap 1 - Tap 1, Tap 1 - Gain, Tap 1 - Panorama, Tap 2 - Tap 2, Tap 2 - Gain, ");
}

TEST(RPlugin, LoadsAGroupIntoAnother) {
    JournalEffect effect;
    effect.gain.value.Set(0.75);
    effect.pan.value.Set(-1);
    RXMLItem group;
    effect.SaveParameterGroup(effect.tap, group);
    EXPECT_EQ(group.GetAttributes().size(), 3u);
    EXPECT_EQ(group.GetAttribute("parameterpan"), "-1");
    effect.LoadParameterGroup(effect.tap1, group);
    EXPECT_TRUE(effect.tap1.IsOn());
    EXPECT_EQ(effect.gain1.GetValue(), 0.75);
    EXPECT_EQ(effect.gain1.value.NextRamp().from, 0.75);
}

TEST(RAudioPluginHostSync, ConvertsNotesToRates) {
    RAudioPluginHostSync sync;
    sync.InitSyncParameters();
    EXPECT_FALSE(sync.IsOn());
    EXPECT_EQ(sync.GetPhase(), 0.25);

    const struct {
        RString length;
        RString type;
        double rate;
    } cases[] = {
        {"1 / 4", "Straight", 4},       {"1 / 4", "Triplets", 6}, {"1 / 4", "Dotted", 16.0 / 3},
        {"1 / 4", "Tuplets", 5},        {"1", "Triplets", 1.5},   {"128", "Straight", 1.0 / 128},
        {"1 / 128", "Straight", 128.0},
    };
    for (const auto& test : cases) {
        EXPECT_TRUE(sync.lengthParameter.value.SetText(test.length));
        EXPECT_TRUE(sync.typeParameter.value.SetText(test.type));
        EXPECT_NEAR(sync.ComputeRate(), test.rate, 1e-12) << test.rate;
    }

    // A delay uses notes of half the length.
    sync.InitDelaySyncParameters(2);
    EXPECT_EQ(sync.lengthParameter.value.GetText(), "1 / 8");
    EXPECT_EQ(sync.lengthParameter.id, "synclength__2");
    EXPECT_EQ(sync.ComputeRate(), 4);
}
