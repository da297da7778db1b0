#pragma once

#include <cstdint>

class RControl;
class RPresetManager;

// Exchanges presets with other users through the maker's server: adds their new presets, and offers the
// user's own new ones to them. Shows a progress window. Returns the number of new presets. Throws if the
// server can't be reached, or if the user or the host has cancelled the exchange. So the owner still exists
// when this returns.
int32_t RExchangePresets(RControl& owner, RPresetManager& manager);
