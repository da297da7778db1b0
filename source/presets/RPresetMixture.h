#pragma once

#include <cstdint>

#include "presets/RPresetItems.h"

// New settings, made of several presets that are chosen at random.
struct RPresetMixture {
    // How many presets there were to choose from, squared when they came from "Randomizer Multi". 0: there
    // was nothing to mix.
    int32_t weight = 0;
    RXMLItem settings;
};

// The user can say which presets take part: those in the root's folder "Randomizer", or in "Randomizer
// Multi", where more of them are mixed. A damaged one takes no part.
RPresetMixture RMixPresets(const RXMLItem& presets, const RPresetFilter& isWanted = {});
// Whether there are two of them at least.
bool RCanMixPresets(const RXMLItem& presets, const RPresetFilter& isWanted = {});

// Gives each part of `target` a chance to become that of `source`, which is used up.
void RRandomMerge(RXMLItem& target, RXMLItem& source);
