#pragma once

#include <cstdint>

#include "presets/RPresetItems.h"

// New settings, mixed from several presets that are chosen at random.
struct RPresetMixture {
    // The number of presets to choose from, squared for those of "Randomizer Multi". 0: nothing to mix.
    int32_t weight = 0;
    RXMLItem settings;
};

// The user can decide which presets take part: those in the root's folder "Randomizer", or in "Randomizer
// Multi", where more of them are mixed. Damaged presets are left out.
RPresetMixture RMixPresets(const RXMLItem& presets, const RPresetFilter& filter = {});
// Returns true if there are at least two presets to mix.
bool RCanMixPresets(const RXMLItem& presets, const RPresetFilter& filter = {});

// Replaces random parts of `target` with those of `source`, which is used up.
void RRandomMerge(RXMLItem& target, RXMLItem& source);
