#pragma once

#include <cstdint>
#include <span>

// What a modulator has heard since its last step. Without a side-chain it has no channels.
struct RHeardSound {
    std::span<const float* const> channels;
    int32_t frames;
};
