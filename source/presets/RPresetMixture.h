#pragma once

#include <cstdint>

#include "streams/xml/RXMLItem.h"

// New settings, mixed from several presets that are chosen at random.
struct RPresetMixture {
    // The number of presets to choose from, squared for those of "Randomizer Multi". 0: nothing to mix.
    int32_t weight = 0;
    RXMLItem settings;
};

// The user can decide which presets take part: those in the root's folder "Randomizer", or in "Randomizer
// Multi", where more of them are mixed. Damaged presets are left out.
RPresetMixture RMixPresets(const RXMLItem& presets);

// Replaces random parts of `target` with those of `source`, which is used up.
void RRandomMerge(RXMLItem& target, RXMLItem& source);
