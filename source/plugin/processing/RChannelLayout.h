#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>

#include "values/REnumNames.h"

// Selects the part of the sound that is processed. The rest passes through with the same delay.
enum class RChannelMode : int32_t {
    LeftRight,
    Left,
    Right,
    Mono,        // the middle: what left and right have in common
    Stereo,      // the sides: their difference
    MonoStereo,  // both, as two channels
    LeftRightNegative,
    Surround  // chosen channels of up to eight
};
template <>
inline constexpr REnumTable<RChannelMode::Surround> REnumNames<RChannelMode>{
    {"Left + Right", "Left", "Right", "Mono", "Stereo", "Mono + Stereo", "Left + Right (neg)", "Surround"}};

constexpr bool RIsMidSide(RChannelMode mode) {
    return mode == RChannelMode::Mono || mode == RChannelMode::Stereo || mode == RChannelMode::MonoStereo;
}

// The channels as the processing sees them. They come in groups: first the main group, then the side-chains.
// All groups have the same number of channels. In a table of channels, each is at GetIndex(group, channel).
struct RChannelLayout {
    static constexpr int32_t groupStride = 8;
    static constexpr int32_t maximalGroupCount = 16;
    static constexpr int32_t maximalChannelCount = groupStride * maximalGroupCount;
    using Surround = std::array<bool, groupStride>;

    static constexpr size_t GetIndex(int32_t group, int32_t channel) {
        return static_cast<size_t>(group) * groupStride + static_cast<size_t>(channel);
    }

    // For groups of `channels` channels. If these are too few for the mode, all of them are processed.
    void Choose(RChannelMode mode, const Surround& surround, int32_t channels);

    bool operator==(const RChannelLayout&) const = default;

    int32_t inputGroups = 0;
    int32_t outputGroups = 0;
    int32_t channelCount = 2;    // of each group
    int32_t processedCount = 2;  // how many of them are processed; 0: all pass through
    // First the processed channels, in the order of processing, then those that pass through.
    std::array<int32_t, groupStride> order{0, 1, 2, 3, 4, 5, 6, 7};
    bool isMidSide = false;  // the first two are middle and sides instead of left and right
    bool invertsRight = false;
};
