#pragma once

#include <array>

// What the parts of a plug-in share while they process a block.
struct RPluginProcessState {
    // After the meters have read them.
    void ResetGains() noexcept { gains.fill(1); }

    std::array<double, 8> gains{1, 1, 1, 1, 1, 1, 1, 1};  // by which an effect lowers each channel
};
