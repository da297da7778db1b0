#include "dsp/delay/RFrozenLoop.h"

#include <algorithm>
#include <cmath>
#include <utility>

bool RFrozenLoop::Begin(int32_t length, int32_t framesBeforeEnd) noexcept {
    tape.BeginLoop(length);
    if (!tape.IsLoop()) return false;
    tape.MoveWritePosition(-framesBeforeEnd);
    position = {.age = static_cast<double>(length)};
    playedLength = length;
    correction = 0;
    hasRestarted = false;
    partLength = 0;
    return true;
}

void RFrozenLoop::SetLength(int32_t length) noexcept {
    playedLength = length;
    partLength = 0;
    UpdateRate();
}

void RFrozenLoop::JumpTo(int32_t length) noexcept {
    crossfade.Begin(position);
    if (IsPart()) Move(std::remainder(movedBack, tape.GetRecordedLength()));
    SetLength(length);
    Move(GetDistanceFromSong());
}

void RFrozenLoop::RepeatPart(int32_t length) noexcept {
    if (!IsPart()) {
        SetLength(tape.GetRecordedLength());
        partPosition = length;
        movedBack = 0;
    }
    partLength = length;
    partStartTurns = turns.GetExpected() - static_cast<double>(partPosition) / partLength;
}

// Begins the next repetition. If that is more than a millisecond off the beat of the song, it begins earlier
// or later in the part.
void RFrozenLoop::BeginPart() noexcept {
    const double late = std::round(std::remainder(turns.GetExpected() - partStartTurns, 1) * partLength);
    const bool isOffBeat =
        turns.IsAtSongRate(1.0 / partLength) && 10 * std::abs(late) > crossfade.GetLength();
    const int32_t first = isOffBeat ? static_cast<int32_t>(late) : 0;
    const int32_t distance = first - partPosition;
    Move(distance);
    movedBack -= distance;
    partPosition = first;
}

void RFrozenLoop::UpdateRate() noexcept {
    const double rate = static_cast<double>(tape.GetRecordedLength()) / playedLength;
    if (rate == 1) correction = 0;
    position.rate = RTape::RoundRate(rate * (1 + correction));
    crossfade.SetRate(position.rate);
}

void RFrozenLoop::Restart() noexcept {
    crossfade.Stop();
    hasRestarted = tape.IsLoop();
    if (!hasRestarted) return;
    correction = 0;
    UpdateRate();
}

int32_t RFrozenLoop::GetRun(int64_t now, bool isEnding) noexcept {
    if (IsPart()) {
        const bool isAtEnd = partPosition >= partLength;
        if (isAtEnd) crossfade.Begin(position);
        if (std::exchange(hasRestarted, false) || isAtEnd) BeginPart();
        return partLength - partPosition;
    }
    constexpr int32_t interval = 256;
    const auto passed = static_cast<int32_t>(now % interval);
    if (std::exchange(hasRestarted, false))
        Move(turns.GetDistance() * tape.GetRecordedLength());
    else if (!isEnding && (passed == 0 || HasSongJumped()))
        FollowSong();
    // Between two frames, the loop would be interpolated all the time, and recording could not continue
    // there.
    const bool needsFrame = isEnding || position.rate == 1;
    if (needsFrame && !crossfade.IsOn() && !IsOnFrame()) Jump(0);
    return interval - passed;
}

bool RFrozenLoop::IsOnFrame() const noexcept {
    return std::abs(position.age - tape.GetRecordedLength()) < RTape::rounding;
}

// Returns by how many frames the song is ahead of the loop, or 0 if the loop cannot follow it.
double RFrozenLoop::GetDistanceFromSong() const noexcept {
    return turns.IsAtSongRate(GetTurnsInFrame()) ? turns.GetDistance() * tape.GetRecordedLength() : 0;
}

bool RFrozenLoop::HasSongJumped() const noexcept {
    return std::abs(GetDistanceFromSong()) >= 2 * crossfade.GetLength();
}

void RFrozenLoop::FollowSong() noexcept {
    const int32_t length = tape.GetRecordedLength();
    const double distance = GetDistanceFromSong();
    const double millisecond = crossfade.GetLength() / 10;
    if (playedLength != length && !HasSongJumped()) {
        // The loop has another pitch anyway, so its rate can change a little more: by 9 cents at most. It
        // changes in steps, because rounding errors of the position must not change the sound.
        constexpr double furthest = 0.005, steps = 1 << 16;
        const double part = distance / std::max<double>(1000 * millisecond, length);
        correction = std::round(steps * std::clamp(part, -furthest, furthest)) / steps;
        UpdateRate();
    } else if (std::abs(distance) > 2 * millisecond) {
        Jump(distance);
    } else if (std::abs(distance) > millisecond) {  // less can be a rounding error of the host
        constexpr double inaudible = 1;
        Jump(std::copysign(inaudible, distance));
    }
}

// Moves the read position by a distance in frames, with a crossfade.
void RFrozenLoop::Jump(double distance) noexcept {
    crossfade.Begin(position);
    Move(distance);
}

// Rounds the distance so that the read position is on a whole frame when the crossfade is over. Half a frame
// is always rounded up: the position of the song has rounding errors, which must not decide.
void RFrozenLoop::Move(double distance) noexcept {
    const int32_t length = tape.GetRecordedLength();
    const double faded = crossfade.GetFramesLeft() * position.rate;
    const double from = length - position.age;  // in frames after the write position
    const double to = std::round(from + distance + faded + RTape::rounding) - faded;
    turns.Jump((to - from) / length);
    position.age = length - to;
    MoveWritePosition(0);
}

void RFrozenLoop::Advance(int32_t run) noexcept {
    turns.Advance(run, GetTurnsInFrame());
    if (IsPart()) partPosition += run;
    MoveWritePosition(run);
}

// Keeps the write position just ahead of the read position, so that recording can continue there.
void RFrozenLoop::MoveWritePosition(int32_t run) noexcept {
    const double distance = tape.GetRecordedLength() - position.age;
    const auto ahead = static_cast<int32_t>(std::ceil(distance - RTape::rounding));
    tape.MoveWritePosition(run + ahead);
    position.age += ahead;
    crossfade.MoveBack(ahead);
}
