#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace RAudioFilters {

// A delay line: out comes what went in `length` samples ago. The length may change while sound runs: the line
// stretches or squeezes the sound that it holds, so that an echo glides to its new time without a click.
//
//     Delay line;
//     line.Resize(48000);             // an empty line takes no samples
//     echo = line.Tick(sample);
class Delay {
public:
    // To at least 1 sample. False when the line keeps its length: it has it already, or there is no memory
    // for a longer one.
    bool Resize(int32_t newLength) noexcept;

    // Silence of the same length.
    void Clear() noexcept;
    // No length and no memory, like a new line.
    void Release() noexcept { *this = {}; }

    int32_t GetLength() const noexcept { return static_cast<int32_t>(samples.size()); }
    // What the line holds, for a look at its level: the oldest sample may be anywhere in it.
    std::span<const float> GetSamples() const noexcept { return samples; }

    // What the next Tick gives, for a caller who needs it to make the sample that it pushes.
    float GetOldest() const noexcept { return samples[position]; }
    void Push(float sample) noexcept {
        samples[position] = sample;
        if (++position == samples.size()) position = 0;
    }
    float Tick(float sample) noexcept {
        const float oldest = GetOldest();
        Push(sample);
        return oldest;
    }
    // What the next Ticks give, for at most the length.
    void Peek(float* dst, int32_t count) const noexcept;
    // A Tick for each sample of a block. `dst` may be `src`.
    void ProcessBlock(const float* src, float* dst, int32_t count) noexcept;

private:
    std::vector<float> samples;
    size_t position = 0;  // of the oldest sample, which the next one replaces
};

}  // namespace RAudioFilters
