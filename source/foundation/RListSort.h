#pragma once

#include <cstdint>
#include <utility>

#include "foundation/texts/RStringList.h"

// Sorts the items from `low` to `high` in place. compare(a, b) returns a value below 0, 0 or above 0. Unlike
// std::sort, this also works with comparisons that treat nearly equal items as equal. The order in which it
// leaves equal items must not change, because users know their lists in that order.
template <class List, class Compare>
void RListSort(List& list, int32_t low, int32_t high, const Compare& compare) {
    const auto item = [&](int32_t index) -> auto& {
        return list[static_cast<size_t>(index)];
    };
    const auto isGreater = [&](int32_t a, int32_t b) { return compare(item(a), item(b)) > 0; };
    const auto isEqual = [&](int32_t a, int32_t b) { return compare(item(a), item(b)) == 0; };
    const auto swap = [&](int32_t a, int32_t b) { std::swap(item(a), item(b)); };
    const auto swapIfGreater = [&](int32_t a, int32_t b) {
        if (isGreater(a, b)) swap(a, b);
    };

    constexpr int32_t selectionSortLimit = 8;  // shorter ranges are sorted by selection
    while (high - low + 1 >= selectionSortLimit) {
        int32_t pivot = low + (high - low) / 2;  // current index of the pivot; swaps may move it
        swapIfGreater(low, high);
        swapIfGreater(low, pivot);
        swapIfGreater(pivot, high);

        int32_t up = low;
        int32_t down = high;
        while (true) {
            do
                ++up;
            while (up <= high && !isGreater(up, pivot));
            do
                --down;
            while (down > pivot && isGreater(down, pivot));
            if (down < up) break;
            swap(up, down);
            if (pivot == down) pivot = up;
        }

        // The pivot, and equal items next to it, are in their final positions already.
        while (down > pivot && isEqual(down, pivot))
            --down;
        if (down == pivot) --down;
        if (down < pivot)
            while (down > low && isEqual(down, pivot))
                --down;

        // Recurse into the shorter part only, so that no list can exhaust the stack.
        if (down - low < high - up) {
            RListSort(list, low, down, compare);
            low = up;
        } else {
            RListSort(list, up, high, compare);
            high = down;
        }
    }

    for (int32_t end = high; end > low; --end) {
        int32_t greatest = low;
        for (int32_t index = low + 1; index <= end; ++index)
            if (isGreater(index, greatest)) greatest = index;
        swap(greatest, end);
    }
}

template <class List, class Compare>
void RListSort(List& list, const Compare& compare) {
    RListSort(list, 0, static_cast<int32_t>(list.size()) - 1, compare);
}

// Sorts texts without regard to case and accents.
inline void RListSort(RStringList& list) {
    RListSort(list, [](const RString& a, const RString& b) { return a.CompareNoCase(b); });
}

// Compares numbers for sorting. Numbers that differ by epsilon or less count as equal.
inline int RCompareNumbers(double a, double b, double epsilon) noexcept {
    return a - b > epsilon ? 1 : b - a > epsilon ? -1 : 0;
}
inline void RListSort(RList<double>& list) {
    RListSort(list, [](double a, double b) { return RCompareNumbers(a, b, 1e-50); });
}
