#pragma once

#include "plugin/effects/RPluginParameter.h"
#include "values/RStoreContext.h"

// Synchronizes a modulator or a delay with the host's song. The settings are parameters: a group with a
// switch, the length and the type of a note, and a phase.
struct RAudioPluginHostSync {
    void InitSyncParameters();  // for a modulator
    // For a delay, which has no phase. It repeats twice within each note that ComputeRate counts, so the
    // lengths are named after half of that note. The number distinguishes several taps.
    void InitDelaySyncParameters(int32_t number);

    bool IsOn() const noexcept { return groupParameter.IsOn(); }
    double ComputeRate() const noexcept;  // in notes per whole note
    double GetPhase() const noexcept { return phaseParameter.GetValue(); }

    // For a modulator. Effects store these parameters among their own.
    void Store(const RStoreContext& context);

    RPluginParameter groupParameter;
    RPluginParameter lengthParameter;
    RPluginParameter typeParameter;
    RPluginParameter phaseParameter;

private:
    void Describe(const RString& groupName, const RString& suffix, std::span<const char* const> lengths);
};
