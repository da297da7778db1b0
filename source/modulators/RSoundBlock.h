#pragma once

#include <cstdint>
#include <span>

// The sound that a modulator has received since its last step. It has no channels if there is no side-chain.
struct RSoundBlock {
    std::span<const float* const> channels;
    int32_t frames;
};
