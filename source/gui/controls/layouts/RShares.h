#pragma once

#include <algorithm>
#include <cstdint>

// Shares a length in proportion to ratios. What the division rounds off goes to the later shares, so that
// nothing is left over.
struct RShares {
    int64_t available;
    int64_t ratios;  // sum of the ratios that have no share yet

    int32_t Take(int32_t ratio) noexcept {
        const int64_t share = available * ratio / ratios;
        available -= share;
        ratios -= ratio;
        return static_cast<int32_t>(share);
    }
    // Returns the smallest length at which the share of `ratio` is as long as needed. It is limited to more
    // than any screen has, because nested layouts would multiply it at each level.
    static int64_t GetLengthFor(int64_t needed, int32_t ratio, int64_t ratios) noexcept {
        return std::min<int64_t>((needed * ratios + ratio - 1) / ratio, 500'000);
    }
};
