#pragma once

#include <cstdint>

class RControl;
class RPresetStore;

// Presets of others, which the maker's server has, join the user's own, while he sees how far that is. Gives
// their number. It throws when the server can't be reached, and when the user or the host has ended it: after
// an answer the owner still lives.
int32_t RExchangePresets(RControl& owner, const RPresetStore& store);
