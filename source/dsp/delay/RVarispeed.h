#pragma once

#include <array>
#include <cstdint>

#include "dsp/delay/RReadPosition.h"

// Reads a tape as a delay line with a varying length, like an endless tape whose speed changes: each sound
// is played one turn after it was recorded. When the length changes, sound that is already on the tape
// changes its pitch. Its playback rate is the length at which it was recorded, divided by the current
// length. So this class stores all lengths that the line had during the last turn.
class RVarispeed {
public:
    // The maximal number of lengths in one turn, so each has to last for at least a 512th of a turn.
    static constexpr int32_t lengthsInTurn = 512;

    // Everything on the tape was recorded at this length.
    void Reset(int32_t length) noexcept;
    // Everything from the frame `now` on is recorded at this length.
    void SetLength(int64_t now, int32_t length) noexcept;
    // Moves the read position back and sets its level.
    void MoveBack(int32_t frames, float newLevel) noexcept;
    const RReadPosition& GetPosition() const noexcept { return position; }

    // Returns whether there is still sound to read that was recorded at another length than the current one.
    bool IsGliding() const noexcept { return readIndex != writeIndex; }
    // Returns whether there is still sound to read that was recorded at a greater length than this.
    bool HasLonger(double length) noexcept;
    void Read(const RTape& tape, int64_t now, RTape::Sound& sound, int32_t run) noexcept;

private:
    struct Length {
        int64_t since;  // first frame that was recorded at this length
        int32_t frames;
    };

    Length& Get(size_t index) noexcept { return lengths[index % lengths.size()]; }
    const Length& Get(size_t index) const noexcept { return lengths[index % lengths.size()]; }
    void UpdateRate() noexcept;
    int32_t GetRunAtCurrentRate(int64_t now, int32_t count) const noexcept;
    double GetRestAtCurrentRate(int64_t now) const noexcept;
    void GoToNextLength(double passed) noexcept;

    RReadPosition position;
    std::array<Length, 2 * lengthsInTurn> lengths{};  // ring buffer
    size_t readIndex = 0;   // length at which the sound at the read position was recorded
    size_t writeIndex = 0;  // current length
    int32_t longest = 0;    // no length from readIndex to writeIndex is greater
};
