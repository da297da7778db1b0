#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

// Delays a sound by a fixed number of frames, to match the latency of another signal path.
class RLatencyLine {
public:
    // Allocates. With the same length, the sound continues. A new length clears the line and returns true.
    bool SetLength(int32_t frames) {
        if (frames == static_cast<int32_t>(buffer.size())) return false;
        buffer.assign(static_cast<size_t>(frames), 0.0f);
        next = 0;
        return true;
    }
    void Reset() noexcept { std::fill(buffer.begin(), buffer.end(), 0.0f); }

    void Process(float* samples, int32_t count) noexcept {
        const auto length = static_cast<int32_t>(buffer.size());
        while (length > 0 && count > 0) {
            const int32_t run = std::min(count, length - next);
            std::swap_ranges(samples, samples + run, &buffer[static_cast<size_t>(next)]);
            samples += run;
            count -= run;
            next = (next + run) % length;
        }
    }

private:
    std::vector<float> buffer;
    int32_t next = 0;  // index of the oldest sample
};
