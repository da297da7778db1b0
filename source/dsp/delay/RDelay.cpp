#include "dsp/delay/RDelay.h"

#include <algorithm>
#include <bit>
#include <new>

namespace RAudioFilters {

namespace {

// So many samples at most go in before the first of them comes out.
constexpr int32_t longestRun = 256;

// When there are more, every second one goes: the glide is hardly less even.
constexpr size_t maximalBreakpointCount = 128;

size_t GetRingSize(size_t sampleCount) {
    return std::bit_ceil(sampleCount + longestRun + 2);
}

bool IsWaste(size_t size, size_t neededSize) {
    constexpr size_t alwaysKept = 1 << 20;
    return size > std::max(alwaysKept, 4 * neededSize);
}

}  // namespace

bool Delay::Resize(int32_t newLength) noexcept {
    newLength = std::max(newLength, 1);
    try {
        glide.reserve(maximalBreakpointCount);
        if (newLength == length) {
            if (!IsGliding(next - changed)) Reserve(static_cast<size_t>(length));
            return false;
        }
        if (length > 0 && newLength > 1) {
            GlideTo(newLength);
        } else {
            if (length > 0) ring[(next - 1) & (ring.size() - 1)] = GetOldest();
            Reserve(static_cast<size_t>(newLength));
            changed = next - static_cast<size_t>(newLength);
        }
    } catch (const std::bad_alloc&) {
        return false;
    }
    length = newLength;
    return true;
}

void Delay::GlideTo(int32_t newLength) {
    // First the breakpoints for the present length, from now on.
    const size_t passed = next - changed;
    if (!IsGliding(passed)) {
        glide.assign(1, {0, static_cast<double>(length)});
    } else if (passed > 0) {
        const auto time = static_cast<double>(passed);
        const auto ahead = std::find_if(glide.begin(), glide.end(),
                                        [=](const Breakpoint& point) { return point.time > time; });
        Breakpoint& now = ahead[-1];
        now.age -= (now.age - ahead->age) * (time - now.time) / (ahead->time - now.time);
        now.time = time;
        glide.erase(glide.begin(), ahead - 1);
        for (Breakpoint& point : glide)
            point = {point.time - time, point.age + time};
    }
    if (glide.size() == maximalBreakpointCount) {
        for (size_t i = 1; i < maximalBreakpointCount / 2; ++i)
            glide[i] = glide[2 * i];
        glide[maximalBreakpointCount / 2] = glide.back();
        glide.resize(maximalBreakpointCount / 2 + 1);
    }
    if (passed > 0) glide.push_back({length - 1.0, 1});
    changed = next;

    // Then they are stretched. The oldest sample and the newest one stay at the ends.
    const double stretch = (newLength - 1.0) / std::max(length - 1, 1);
    double furthest = newLength;
    for (const Breakpoint& point : glide)
        furthest = std::max(furthest, point.time * stretch + point.age);
    Reserve(static_cast<size_t>(furthest));
    for (Breakpoint& point : glide)
        point.time *= stretch;
    glide.back().time = newLength - 1;
}

// Makes room for so many past samples. The line keeps its memory, so that it can grow again without an
// allocation, unless it is a waste.
void Delay::Reserve(size_t count) {
    const size_t size = GetRingSize(count);
    const bool isWaste = IsWaste(ring.size(), size);
    if (size <= ring.size() && !isWaste) return;

    // The oldest sample moves to the front.
    const size_t mask = ring.size() - 1;
    if (!ring.empty())
        std::rotate(ring.begin(), ring.begin() + static_cast<ptrdiff_t>(next & mask), ring.end());
    changed += ring.size() - next;
    next = ring.size();
    if (isWaste) {
        const size_t gone = ring.size() - size;
        ring = std::vector<float>(ring.begin() + static_cast<ptrdiff_t>(gone), ring.end());
        changed -= gone;
        next = size;
    } else {
        ring.resize(size);
    }
}

void Delay::Prepare(int32_t longest) noexcept {
    const size_t size = GetRingSize(static_cast<size_t>(std::max(longest, 1)));
    if (IsWaste(ring.capacity(), size)) Release();
    ring.clear();
    next = changed = 0;
    length = 0;
    try {
        glide.reserve(maximalBreakpointCount);
        ring.reserve(size);
    } catch (const std::bad_alloc&) {
        // Resize tries again, for less.
    }
}

void Delay::Reset() noexcept {
    std::fill(ring.begin(), ring.end(), 0.0f);
    changed = next - static_cast<size_t>(length);
}

void Delay::Push(const float* src, int32_t count) noexcept {
    const size_t start = next & (ring.size() - 1);
    const auto untilEnd = static_cast<int32_t>(std::min<size_t>(count, ring.size() - start));
    std::copy_n(src, untilEnd, ring.begin() + static_cast<ptrdiff_t>(start));
    std::copy_n(src + untilEnd, count - untilEnd, ring.begin());
    next += static_cast<size_t>(count);
}

void Delay::Process(const float* src, float* dst, int32_t count) noexcept {
    if (length == 0) {
        if (src != dst) std::copy_n(src, count, dst);
        return;
    }
    for (int32_t run; count > 0; src += run, dst += run, count -= run) {
        run = std::min(count, longestRun);
        Push(src, run);
        Read(next - static_cast<size_t>(run), dst, run);
    }
}

// What came out, or will, when sample `at` goes in, and after it.
void Delay::Read(size_t at, float* dst, int32_t count) const noexcept {
    const size_t mask = ring.size() - 1;
    const Breakpoint* point = glide.data();
    for (; count > 0 && IsGliding(at - changed); ++at, ++dst, --count) {
        const auto time = static_cast<double>(at - changed);
        while (point[1].time <= time)
            ++point;
        const double progress = (time - point[0].time) / (point[1].time - point[0].time);
        const double age = point[0].age + progress * (point[1].age - point[0].age);
        const auto whole = static_cast<size_t>(age);
        const double fraction = age - static_cast<double>(whole);
        const size_t newer = changed - whole;
        *dst = static_cast<float>((1 - fraction) * ring[newer & mask] + fraction * ring[(newer - 1) & mask]);
    }
    Copy(at - static_cast<size_t>(length), dst, static_cast<size_t>(count));
}

void Delay::Copy(size_t first, float* dst, size_t count) const noexcept {
    while (count > 0) {
        const size_t start = first & (ring.size() - 1);
        const size_t run = std::min(count, ring.size() - start);
        dst = std::copy_n(ring.begin() + static_cast<ptrdiff_t>(start), run, dst);
        first += run;
        count -= run;
    }
}

}  // namespace RAudioFilters
