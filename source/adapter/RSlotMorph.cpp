#include "adapter/RSlotMorph.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "adapter/RAudioEffectPluginToAudioPluginAdapter.h"
#include "foundation/threads/RSynchronizerLock.h"

namespace {

std::vector<double> ReadValues(RAudioEffectPluginToAudioPluginAdapter& plugin) {
    const RSynchronizerLock editor(plugin.GetModulation().editorLock);
    return plugin.GetUserValues();
}

// Compares with the precision of stored songs.
bool IsSame(double a, double b) {
    return std::abs(a - b) < 1e-9;
}

}  // namespace

RSlotMorph::RSlotMorph(RAudioEffectPluginToAudioPluginAdapter& morphedPlugin)
    : plugin(morphedPlugin), stamp(plugin.GetStamp()) {
    plugin.SaveSettings(originalSettings);
    FindParameters();
}

void RSlotMorph::FindParameters() {
    RXMLItem song;
    plugin.Store(RStoreContext::Save(song));
    const auto copy = plugin.MakeNewInstance();
    copy->Store(RStoreContext::Load(song));
    const std::vector<double> currentValues = ReadValues(plugin), copiedValues = ReadValues(*copy);
    std::array<std::vector<double>, cornerCount> corners;
    for (int32_t slot = 0; slot < cornerCount; ++slot) {
        copy->SelectSlot(slot);
        corners[static_cast<size_t>(slot)] = ReadValues(*copy);
    }

    // The copy may have another order of parameters, because the user can choose it for new instances.
    const RParameterNames& names = copy->GetParameters().GetNames();
    for (int32_t index = 0; index < plugin.GetParameterCount(); ++index) {
        const int32_t copyIndex = names.FindExact(plugin.GetParameterID(index));
        if (copyIndex < 0) continue;
        const auto get = [copyIndex](const std::vector<double>& values) {
            return values[static_cast<size_t>(copyIndex)];
        };
        Parameter parameter{index, {}};
        std::ranges::transform(corners, parameter.values.begin(), get);
        // Songs don't contain all parameters. Those that are missing stay as they are.
        const bool isStored = IsSame(currentValues[static_cast<size_t>(index)], get(copiedValues));
        const bool isDifferent = std::ranges::any_of(
            parameter.values, [&](double value) { return !IsSame(value, get(copiedValues)); });
        if (isStored || isDifferent) parameters.push_back(parameter);
    }
    PutMultiParametersFirst();
}

// Multiparameters move other parameters, so they come first. The others then get their own values.
void RSlotMorph::PutMultiParametersFirst() {
    const auto isMultiParameter = [this](const Parameter& parameter) {
        return std::ranges::any_of(plugin.GetModulation().multiParameters, [&](const RMultiParameter& each) {
            return plugin.GetParameters().Find(each.value)->GetFirstIndex() == parameter.index;
        });
    };
    std::stable_partition(parameters.begin(), parameters.end(), isMultiParameter);
}

void RSlotMorph::Mix(double x, double y) {
    if (IsOutdated()) return;
    hasMixed = true;
    std::vector<RAudioEffectPluginToAudioPluginAdapter::ParameterChange> mixture;
    mixture.reserve(parameters.size());
    for (const auto& [index, values] : parameters)
        mixture.push_back(
            {index, std::lerp(std::lerp(values[0], values[1], x), std::lerp(values[2], values[3], x), y)});
    plugin.SetParameters(mixture);
}

void RSlotMorph::Undo() {
    if (std::exchange(hasMixed, false)) plugin.Restore(stamp, originalSettings);
}

void RSlotMorph::MoveToSlotE() {
    if (!IsOutdated()) plugin.ContinueInSlot(cornerCount, originalSettings);
}

bool RSlotMorph::IsOutdated() const noexcept {
    return plugin.GetStamp() != stamp;
}
