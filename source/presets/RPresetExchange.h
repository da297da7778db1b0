#pragma once

#include <cstdint>
#include <functional>

#include "foundation/RDateTime.h"
#include "presets/RPresetStore.h"

// Shares the users' presets through the maker's server. An exchange downloads the presets that have been
// published since the last one, and sends those of this user that were never sent before. Without a server
// address in RWebSettings there is no connection.
class RPresetExchange {
public:
    // Returns true if the user wants an exchange and the last one was long ago.
    static bool IsDue(const RXMLItem& presets, const RDateTime& now);

    // Reports a text for the user, and how many of the `stageCount` stages are done.
    static constexpr int32_t stageCount = 5;
    using Progress = std::function<void(const RString& text, int32_t stage)>;

    // Takes as long as the server does. Changes that anyone makes to the preset file meanwhile are kept.
    // Returns the number of new presets. If it throws, the presets are unchanged.
    static int32_t ExchangeOnline(const RPresetStore& store, const Progress& progress = {});
};
