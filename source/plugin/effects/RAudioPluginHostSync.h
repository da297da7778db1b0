#pragma once

#include "plugin/effects/RPluginParameter.h"
#include "values/RStoreContext.h"

// Keeps something in time with the host's song. Its settings are parameters: a group with a switch, the
// length and the type of a note, and a phase.
struct RAudioPluginHostSync {
    void InitSyncParameters();  // of a modulator
    // Of a delay, which has no phase and repeats twice within a note of the rate: there each length has the
    // name of half the note. The number tells several taps apart.
    void InitDelaySyncParameters(int32_t number);

    bool IsOn() const noexcept { return groupParameter.IsOn(); }
    double ComputeRate() const noexcept;  // notes in a whole note
    double GetPhase() const noexcept { return phaseParameter.GetValue(); }

    // Of a modulator. Effects store the parameters among their own.
    void Store(const RStoreContext& context);

    RPluginParameter groupParameter;
    RPluginParameter lengthParameter;
    RPluginParameter typeParameter;
    RPluginParameter phaseParameter;

private:
    void Describe(const RString& groupName, const RString& suffix, std::span<const char* const> lengths);
};
