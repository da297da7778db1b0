#include "dsp/delay/RVarispeed.h"

#include <algorithm>
#include <cmath>
#include <limits>

void RVarispeed::Reset(int32_t length) noexcept {
    readIndex = writeIndex = 0;
    lengths[0] = {0, length};
    longest = length;
    position = {.age = static_cast<double>(length)};
}

void RVarispeed::SetLength(int64_t now, int32_t length) noexcept {
    Get(++writeIndex) = {now, length};
    longest = std::max(longest, length);
    UpdateRate();
}

void RVarispeed::UpdateRate() noexcept {
    position.rate = RTape::RoundRate(static_cast<double>(Get(readIndex).frames) / Get(writeIndex).frames);
}

void RVarispeed::MoveBack(int32_t frames, float newLevel) noexcept {
    position.age += frames;
    position.level = newLevel;
}

bool RVarispeed::HasLonger(double length) noexcept {
    if (longest <= length) return false;
    longest = 0;
    for (size_t index = readIndex; index <= writeIndex; ++index)
        longest = std::max(longest, Get(index).frames);
    return longest > length;
}

// Returns after how many frames the playback rate changes, at most `count`.
int32_t RVarispeed::GetRunAtCurrentRate(int64_t now, int32_t count) const noexcept {
    const double frames = std::ceil((GetRestAtCurrentRate(now) - RTape::rounding) / position.rate);
    return static_cast<int32_t>(std::clamp<double>(frames, 0, count));
}

// Returns how many frames of the tape are left to be read at the current rate.
double RVarispeed::GetRestAtCurrentRate(int64_t now) const noexcept {
    if (!IsGliding()) return std::numeric_limits<double>::infinity();
    return static_cast<double>(Get(readIndex + 1).since - now) + position.age;
}

void RVarispeed::Read(const RTape& tape, int64_t now, RTape::Sound& sound, int32_t run) noexcept {
    for (int32_t done = 0, count; done < run; done += count) {
        count = GetRunAtCurrentRate(now + done, run - done);
        const double passed = count * position.rate - GetRestAtCurrentRate(now + done);
        position.Read(tape, sound, done, count);
        if (passed >= -RTape::rounding) GoToNextLength(passed);
    }
}

// With its last step, the read position can have passed the beginning of the next length by a distance. That
// was read at the old rate, so it is corrected to the new one.
void RVarispeed::GoToNextLength(double passed) noexcept {
    const double last = Get(readIndex).frames;
    const double next = Get(++readIndex).frames;
    position.age = IsGliding() ? position.age + passed * (1 - next / last) : next;
    if (!IsGliding()) longest = Get(writeIndex).frames;
    UpdateRate();
}
