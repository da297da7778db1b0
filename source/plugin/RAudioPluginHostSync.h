#pragma once

#include "plugin/RPluginParameter.h"

// Keeps something in time with the host's song. Its settings are parameters of the owner: a group with a
// switch, the length and the type of a note, and a phase.
class RAudioPluginHostSync {
public:
    // Names and describes the parameters; the identifiers end with the suffix. Without a phase it is for a
    // delay, which repeats twice within a note of the rate: there each length has the name of half the note.
    void InitSyncParameters(RPluginParameter& group, RPluginParameter& length, RPluginParameter& type,
                            RPluginParameter* phase, const RString& suffix);

    bool IsOn() const noexcept { return groupParameter->IsOn(); }
    double ComputeRate() const noexcept;  // notes in a whole note
    double GetPhase() const noexcept { return phaseParameter ? phaseParameter->GetValue() : 0; }

private:
    const RPluginParameter* groupParameter = nullptr;
    const RPluginParameter* lengthParameter = nullptr;
    const RPluginParameter* typeParameter = nullptr;
    const RPluginParameter* phaseParameter = nullptr;
};
