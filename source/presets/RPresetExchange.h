#pragma once

#include <cstdint>
#include <functional>

#include "foundation/RDateTime.h"
#include "presets/RPresetStore.h"

// The users' presets travel through the maker's server: an exchange brings those that have been published
// since the last one, and offers those of this user that were never offered before. Without an address in
// RWebSettings nobody is called.
class RPresetExchange {
public:
    // Whether the user wants it and the last one is long ago.
    static bool IsDue(const RXMLItem& presets, const RDateTime& now);

    // What the user is told meanwhile, and how many of its `stageCount` stages are done.
    static constexpr int32_t stageCount = 5;
    using Progress = std::function<void(const RString& text, int32_t stage)>;

    // Takes as long as the server does; changes of the file meanwhile, by whomever, are kept. Gives the
    // number of new presets. When it throws, the presets are as they were.
    static int32_t ExchangeOnline(const RPresetStore& store, const Progress& progress = {});
};
