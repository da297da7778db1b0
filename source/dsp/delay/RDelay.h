#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace RAudioFilters {

// A delay line: out comes what went in `length` samples ago. The length may change while sound runs, in every
// block if need be: the line then plays what it holds slower or faster, so that an echo glides to its new
// time without a click.
//
//     Delay line;
//     line.Resize(48000);             // an empty line takes no samples
//     echo = line.Tick(sample);
class Delay {
public:
    // To at least 1 sample. False when the line keeps its length: it has it already, or there is no memory
    // for a longer one. Allocates only when the line has never been as long.
    bool Resize(int32_t newLength) noexcept;

    // Empties the line and makes room for lengths up to this one, so that Resize needs no memory for them.
    void Prepare(int32_t longest) noexcept;

    // Silence of the same length.
    void Reset() noexcept;
    // No length and no memory, like a new line.
    void Release() noexcept { *this = {}; }

    int32_t GetLength() const noexcept { return length; }
    // What the line holds, for a look at its level: in any order, and with some of what came out lately.
    std::span<const float> GetSamples() const noexcept { return ring; }

    // What the next Tick gives, for a caller who needs it to make the sample that it pushes.
    float GetOldest() const noexcept {
        if (!IsGliding(next - changed)) return ring[(next - static_cast<size_t>(length)) & (ring.size() - 1)];
        float oldest = 0;
        Peek(&oldest, 1);
        return oldest;
    }
    void Push(float sample) noexcept { ring[next++ & (ring.size() - 1)] = sample; }
    float Tick(float sample) noexcept {
        const float oldest = GetOldest();
        Push(sample);
        return oldest;
    }
    // The same for blocks of at most the length: what the next Ticks give, and what they take.
    void Peek(float* dst, int32_t count) const noexcept { Read(next, dst, count); }
    void Push(const float* src, int32_t count) noexcept;
    // A Tick for each sample of a block. `dst` may be `src`. Through an empty line the sound passes as it is.
    void Process(const float* src, float* dst, int32_t count) noexcept;

private:
    // To stretch the samples themselves at every change would take long, and blur them each time. The line
    // keeps a curve instead of where to read them: `time` samples after the change, that is `age` samples
    // back from it. Between two breakpoints the reading goes on evenly.
    struct Breakpoint {
        double time;
        double age;
    };

    // A length after a change, all that came in before it is out.
    bool IsGliding(size_t time) const noexcept { return time + 1 < static_cast<size_t>(length); }
    void GlideTo(int32_t newLength);
    void Reserve(size_t count);
    void Read(size_t at, float* dst, int32_t count) const noexcept;
    void Copy(size_t first, float* dst, size_t count) const noexcept;

    // Sample i is at i modulo the size, which is a power of two.
    std::vector<float> ring;
    size_t next = 0;     // the sample to come in
    size_t changed = 0;  // the first one that came in after the length changed
    int32_t length = 0;
    std::vector<Breakpoint> glide;
};

}  // namespace RAudioFilters
