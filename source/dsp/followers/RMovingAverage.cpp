#include "dsp/followers/RMovingAverage.h"

#include <algorithm>
#include <cstdint>
#include <utility>

#include "values/RRounding.h"

void RMovingAverage::Prepare(double length) {
    window.clear();
    ChangeLength(length, 0);
}

void RMovingAverage::Reset() noexcept {
    std::fill(window.begin(), window.end(), 0.0f);
    next = 0;
    sum = freshSum = 0;
}

void RMovingAverage::ChangeLength(double length, float mean) {
    const auto newSize = static_cast<size_t>(std::max(1, RNarrow<int32_t>(length)));
    if (newSize == window.size()) return;
    window.assign(newSize, mean);
    next = 0;
    sum = static_cast<double>(mean) * static_cast<double>(newSize);
    freshSum = 0;
}

void RMovingAverage::Process(std::span<float> block) noexcept {
    while (!block.empty()) {
        const size_t count = std::min(block.size(), window.size() - next);
        double nextSum = sum;
        for (size_t i = 0; i < count; ++i) {
            const float sample = block[i];
            nextSum += static_cast<double>(sample) - window[next + i];
            freshSum += sample;
            window[next + i] = sample;
            block[i] = static_cast<float>(nextSum / static_cast<double>(window.size()));
        }
        sum = nextSum;
        next += count;
        block = block.subspan(count);
        if (next < window.size()) continue;
        next = 0;
        sum = std::exchange(freshSum, 0);
    }
}
