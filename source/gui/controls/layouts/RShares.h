#pragma once

#include <algorithm>
#include <cstdint>

// Room that is shared by ratios. What the division drops goes to those behind, so that nothing is left over.
struct RShares {
    int64_t room;
    int64_t ratios;  // of all that are still to come

    int32_t Take(int32_t ratio) noexcept {
        const int64_t share = room * ratio / ratios;
        room -= share;
        ratios -= ratio;
        return static_cast<int32_t>(share);
    }
    // The least room in which somebody's share is as large as he needs it. No more than many screens have:
    // what is nested would multiply it at each level.
    static int64_t GetRoomFor(int64_t needed, int32_t ratio, int64_t ratios) noexcept {
        return std::min<int64_t>((needed * ratios + ratio - 1) / ratio, 500'000);
    }
};
