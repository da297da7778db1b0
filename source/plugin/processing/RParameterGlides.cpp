#include "plugin/processing/RParameterGlides.h"

#include <algorithm>
#include <cmath>
#include <utility>

// The delay smooths its parameters itself. So in Varnelle, only the settings of the modulators' waveforms
// glide here (RSettingParameters).
void RParameterGlides::Prepare(const RHostParameters& parameters) {
    gliding.clear();
    moving.clear();
    glideIndexes.assign(static_cast<size_t>(parameters.Count()), -1);
    for (int32_t parameter = 0; parameter < parameters.Count(); ++parameter) {
        const RHostParameters::Entry& entry = *parameters.Find(parameter);
        if (!entry.adapter->IsParameterInterpolated(entry.index)) continue;
        glideIndexes[static_cast<size_t>(parameter)] = static_cast<int32_t>(gliding.size());
        gliding.push_back({entry, entry.adapter->GetParameter(entry.index)});
    }
    moving.reserve(gliding.size());
}

RParameterGlides::Parameter* RParameterGlides::Find(int32_t parameter) {
    if (static_cast<size_t>(parameter) >= glideIndexes.size()) return nullptr;
    const int32_t index = glideIndexes[static_cast<size_t>(parameter)];
    return index >= 0 ? &gliding[static_cast<size_t>(index)] : nullptr;
}

bool RParameterGlides::Begin(int32_t frames) {
    End();  // in case the last block failed
    framesLeft = frames;
    if (changed.TakeAll())
        for (Parameter& parameter : gliding)
            parameter.current = parameter.entry.adapter->GetParameter(parameter.entry.index);
    changed.Take(glideIndexes.size(), [&](int32_t parameter) { FollowChange(parameter, frames); });
    return !moving.empty();
}

void RParameterGlides::FollowChange(int32_t number, int32_t frames) {
    Parameter* const parameter = Find(number);
    if (!parameter) return;
    const auto& [adapter, index] = parameter->entry;
    const double value = adapter->GetParameter(index);
    if (adapter->GetCurrent(index) != value) return;  // a modulator moves it
    if (frames == 0) {
        parameter->current = value;
        return;
    }
    constexpr double smallestChange = 1e-5;  // smaller ones add up until they are worth it
    if (std::abs(value - parameter->current) <= smallestChange) return;
    parameter->step = (value - parameter->current) / frames;
    adapter->SetCurrent(index, parameter->current);
    moving.push_back(parameter);
}

void RParameterGlides::Advance(int32_t frames) {
    framesLeft -= frames;
    for (Parameter* const parameter : moving) {
        if (parameter->step == 0) continue;
        // Rounding errors could exceed the limits, and code that enforces these would change the value again.
        parameter->current = std::clamp(parameter->current + frames * parameter->step, 0.0, 1.0);
        if (framesLeft > 0) parameter->entry.adapter->SetCurrent(parameter->entry.index, parameter->current);
    }
}

void RParameterGlides::End() {
    for (Parameter* const parameter : moving)
        if (std::exchange(parameter->step, 0) != 0)
            parameter->entry.adapter->ResetCurrent(parameter->entry.index);
    moving.clear();
}

void RParameterGlides::Jump(int32_t number, double value) {
    Parameter* const parameter = Find(number);
    if (!parameter) return;
    parameter->current = value;
    if (std::exchange(parameter->step, 0) != 0)
        parameter->entry.adapter->ResetCurrent(parameter->entry.index);
}
