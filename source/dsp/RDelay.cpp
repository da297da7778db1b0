#include "dsp/RDelay.h"

#include <algorithm>
#include <new>

#include "dsp/RStretchLinear.h"

namespace RAudioFilters {

bool Delay::Resize(int32_t newLength) noexcept {
    newLength = std::max(newLength, 1);
    const int32_t oldLength = GetLength();
    if (newLength == oldLength) return false;
    try {
        samples.resize(static_cast<size_t>(std::max(newLength, oldLength)));
    } catch (const std::bad_alloc&) {
        return false;
    }

    const auto ring = samples.begin();
    std::rotate(ring, ring + static_cast<ptrdiff_t>(position), ring + oldLength);
    position = 0;
    RStretchLinear(samples.data(), oldLength, newLength);
    samples.resize(static_cast<size_t>(newLength));

    // A line keeps its memory, so that it can grow again without an allocation, unless that is a waste.
    constexpr size_t alwaysKept = 1 << 20;
    if (samples.capacity() > std::max(alwaysKept, 4 * samples.size())) samples.shrink_to_fit();
    return true;
}

void Delay::Clear() noexcept {
    std::fill(samples.begin(), samples.end(), 0.0f);
}

void Delay::Peek(float* dst, int32_t count) const noexcept {
    const int32_t run = std::min(count, GetLength() - static_cast<int32_t>(position));
    const auto oldest = samples.begin() + static_cast<ptrdiff_t>(position);
    std::copy_n(samples.begin(), count - run, std::copy_n(oldest, run, dst));
}

void Delay::ProcessBlock(const float* src, float* dst, int32_t count) noexcept {
    if (src != dst) std::copy_n(src, count, dst);
    const auto ring = samples.begin();
    const int32_t length = GetLength();
    if (count >= length) {
        // The whole line comes out, and the end of the block takes its place.
        std::rotate(dst, dst + count - length, dst + count);
        std::rotate(ring, ring + static_cast<ptrdiff_t>(position), samples.end());
        std::swap_ranges(ring, samples.end(), dst);
        position = 0;
        return;
    }
    // Up to where the ring wraps, the block changes places with the oldest samples; then with the first ones.
    const int32_t run = std::min(count, length - static_cast<int32_t>(position));
    std::swap_ranges(dst, dst + run, ring + static_cast<ptrdiff_t>(position));
    std::swap_ranges(dst + run, dst + count, ring);
    position += static_cast<size_t>(count);
    if (position >= samples.size()) position -= samples.size();
}

}  // namespace RAudioFilters
