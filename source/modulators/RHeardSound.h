#pragma once

#include <cstdint>
#include <span>

// A block of sound that a modulator listens to. Without a side-chain it has no channels.
struct RHeardSound {
    std::span<const float* const> channels;
    int32_t frames;
};
