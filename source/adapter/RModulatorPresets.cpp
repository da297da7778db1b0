#include "adapter/RModulatorPresets.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "adapter/RAudioEffectPluginToAudioPluginAdapter.h"
#include "foundation/RRandom.h"

namespace {

RPresetManager::Target MakeTarget(RModulation& modulation, const RModulation::StorePart& store) {
    return {.load = [=, &modulation](RXMLItem& settings) { modulation.Load(settings, store); },
            .save = [=, &modulation](RXMLItem& settings) { modulation.Save(settings, store); }};
}

void StoreModulators(RModulation& modulation, const RStoreContext& context) {
    for (int32_t number = 0; number < RModulation::modulatorCount; ++number) {
        RLFO& modulator = modulation.modulators[static_cast<size_t>(number)];
        const RString name = "LFO" + RString::FromInteger(number);
        if (context.saving || context.item->FindSubItem(name))
            modulator.Store(context.GetSubItem(name));
        else
            modulator.Reset();
    }
}

// What is decided before taking the locks.
struct Choice {
    RLFO* modulator;
    std::vector<int32_t> targets;
    RPresetMixture mixture;
};

RRandomRange GetRange(const RAudioPlugin& plugin, int32_t parameter) {
    return plugin.GetParameters().Find(parameter)->adapter->GetRandomRange();
}

// Parameters of the sound that may be randomized, except note lengths, which have no values in between.
std::vector<int32_t> FindCandidates(const RAudioPlugin& plugin) {
    std::vector<int32_t> candidates;
    for (int32_t index = 0; index < plugin.GetParameterCount(); ++index) {
        const auto [lowest, highest] = GetRange(plugin, index);
        if (lowest < highest && plugin.GetParameters().Find(index)->adapter->soundPart >= 0 &&
            plugin.IsParameterActive(index) && plugin.GetParameterID(index).FindNoCase("Synchronization") < 0)
            candidates.push_back(index);
    }
    return candidates;
}

std::vector<int32_t> ChooseTargets(const RAudioPlugin& plugin) {
    const std::vector<int32_t> candidates = FindCandidates(plugin);
    std::vector<int32_t> targets;
    if (candidates.empty()) return targets;
    const auto draws = std::max(1, static_cast<int32_t>(std::pow(RRandom::GetIndex(256), 0.25)));
    for (int32_t draw = 0; draw < draws; ++draw) {
        const int32_t drawn =
            candidates[static_cast<size_t>(RRandom::GetIndex(static_cast<int32_t>(candidates.size())))];
        if (!std::ranges::count(targets, drawn)) targets.push_back(drawn);
    }
    return targets;
}

Choice Choose(RModulation& modulation, RLFO& modulator) {
    Choice choice{&modulator, ChooseTargets(modulation.plugin), {}};
    choice.mixture = RMakeModulatorPresets(modulation, modulator).MixPresets();
    return choice;
}

void Apply(const RAudioPlugin& plugin, Choice& choice) {
    RLFO& modulator = *choice.modulator;
    while (modulator.Count() > 1)
        modulator.Remove(modulator.Count() - 1);
    for (size_t index = 0; index < choice.targets.size(); ++index) {
        if (index > 0) modulator.Append();
        modulator.SetTarget(static_cast<int32_t>(index), choice.targets[index]);
        RLFOParameter& target = modulator[static_cast<int32_t>(index)];
        const auto [lowest, highest] = GetRange(plugin, choice.targets[index]);
        target.isEnabled = true;
        target.rangeMode = RRangeMode::Interval;
        target.value.value.Set(lowest);
        target.maxValue.value.Set(highest);
    }
    if (choice.mixture.weight > 0) modulator.Store(RStoreContext::Load(choice.mixture.settings), false);
    modulator.settings[RLFOSettings::Enabled].value.Set(1);
}

}  // namespace

RPresetManager RMakeModulatorPresets(RModulation& modulation, RLFO& modulator) {
    RPresetManager::Target target = MakeTarget(
        modulation, [&modulator](const RStoreContext& context) { modulator.Store(context, false); });
    target.currentPresetIndex = &modulator.currentPresetIndex;
    return RPresetManager("RModulator", std::move(target));
}

RPresetManager RMakeModulatorPresets(RModulation& modulation) {
    return RPresetManager("RModulators", MakeTarget(modulation, [&modulation](const RStoreContext& context) {
                              StoreModulators(modulation, context);
                          }));
}

RRandomizer RMakeModulatorRandomizer(RAudioEffectPluginToAudioPluginAdapter& plugin, RLFO& modulator) {
    RModulation& modulation = plugin.GetModulation();
    const auto store = [&modulator](const RStoreContext& context) { modulator.Store(context); };
    return RRandomizer(
        {.randomize =
             [&modulation, &modulator](RRandomizer::Kind) {
                 RMakeModulatorPresets(modulation, modulator).GenerateRandomSettingsFromPresets();
             },
         .save = [&modulation, store](RXMLItem& settings) { modulation.Save(settings, store); },
         .load = [&modulation, store](RXMLItem& settings) { modulation.Load(settings, store); },
         .getStamp = [&plugin] { return plugin.GetStamp(); }});
}

RPresetManager RMakeControllerPresets(RModulation& modulation) {
    return RPresetManager(modulation.plugin.GetProductName() + "Controllers",
                          MakeTarget(modulation, [&modulation](const RStoreContext& context) {
                              modulation.StoreControllers(context);
                          }));
}

void RRandomizeModulators(RModulation& modulation) {
    std::vector<Choice> choices;
    const int32_t count = RRandom::GetIndex(RModulation::modulatorCount);
    for (int32_t number = 0; number < count; ++number)
        choices.push_back(Choose(modulation, modulation.modulators[static_cast<size_t>(number)]));
    modulation.Change([&] {
        modulation.DisableModulators();
        for (Choice& choice : choices)
            Apply(modulation.plugin, choice);
    });
}

void RRandomizeEnabledModulators(RModulation& modulation) {
    std::vector<Choice> choices;
    for (RLFO& modulator : modulation.modulators)
        if (modulator.settings.IsOn(RLFOSettings::Enabled)) choices.push_back(Choose(modulation, modulator));
    modulation.Change([&] {
        for (Choice& choice : choices)
            Apply(modulation.plugin, choice);
    });
}
