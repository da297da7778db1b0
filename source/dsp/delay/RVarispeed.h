#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

// The read position of a delay line with a varying length, like an endless tape whose speed changes: each
// sound is played one turn after it was recorded. When the length changes, sound that is already on the tape
// changes its pitch. Its playback rate is the length at which it was recorded, divided by the current
// length. So this class stores all lengths that the line had during the last turn.
//
// `now` is the number of recorded frames.
class RVarispeed {
public:
    void Prepare(double sampleRate) noexcept;
    // Everything on the tape was recorded at this length.
    void Reset(int32_t length) noexcept;
    // Moves to this length, or closer to it, for what is recorded from now on. Returns after how many frames
    // the length can change again.
    int32_t MoveTo(int64_t now, int32_t length) noexcept;
    int32_t GetLength() const noexcept { return Get(writeIndex).frames; }

    // Returns whether there is still sound to read that was recorded at another length than the current one.
    bool IsGliding() const noexcept { return readIndex != writeIndex; }
    double GetAge() const noexcept { return age; }  // frames behind the write position
    double GetRate() const noexcept { return rate; }
    // Returns how many frames can be read at this rate, at most `count`, before more sound is recorded.
    int32_t GetRun(int64_t now, int32_t count) const noexcept;
    // Call this when a run has been read and recorded.
    void Advance(int64_t now, int32_t run) noexcept;

private:
    static constexpr int32_t lengthsInTurn = 512;  // at most

    struct Length {
        int64_t since;  // first frame that was recorded at this length
        int32_t frames;
    };

    Length& Get(size_t index) noexcept { return lengths[index % lengths.size()]; }
    const Length& Get(size_t index) const noexcept { return lengths[index % lengths.size()]; }
    void UpdateRate() noexcept;
    // Returns the distance in frames from the read position to the next length.
    double GetRest(int64_t now) const noexcept;

    int32_t shortest = 0;  // see MoveTo
    double age = 0;
    double rate = 1;
    std::array<Length, 2 * lengthsInTurn> lengths{};  // ring buffer
    size_t readIndex = 0;   // length at which the sound at the read position was recorded
    size_t writeIndex = 0;  // current length
};
