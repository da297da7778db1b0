#include "dsp/delay/RVarispeed.h"

#include <algorithm>
#include <cmath>

#include "dsp/delay/RInterpolation.h"
#include "dsp/delay/RTape.h"

namespace {

constexpr double rounding = 1e-6;  // positions that differ by less are the same, in frames

// Rounds a rate or a position so that sums of them are exact. So the sound does not depend on the length of
// the runs.
double Round(double number) noexcept {
    return std::round(number * RInterpolation::one) / RInterpolation::one;
}

}  // namespace

void RVarispeed::Prepare(double sampleRate) noexcept {
    constexpr double seconds = 0.01;
    shortest = static_cast<int32_t>(seconds * sampleRate);
}

void RVarispeed::Reset(int32_t length) noexcept {
    readIndex = writeIndex = 0;
    lengths[0] = {0, length};
    age = length;
    rate = 1;
}

// Below 10 ms the length changes by a semitone at a time, at most 15 times within 10 ms, because squeezing
// the sound into less time would click.
int32_t RVarispeed::MoveTo(int64_t now, int32_t length) noexcept {
    const auto [since, last] = Get(writeIndex);
    const int64_t rest = since + std::max(shortest / 15, 1 + last / lengthsInTurn) - now;
    if (rest > 0) return static_cast<int32_t>(rest);
    const int32_t semitone = 1 + last / 16;
    const int32_t lowest = std::min(last - semitone, shortest);
    const int32_t highest = last < shortest ? last + semitone : INT32_MAX;
    Get(++writeIndex) = {now, std::clamp(length, lowest, highest)};
    UpdateRate();
    return MoveTo(now, length);
}

void RVarispeed::UpdateRate() noexcept {
    rate = Round(static_cast<double>(Get(readIndex).frames) / GetLength());
}

double RVarispeed::GetRest(int64_t now) const noexcept {
    return static_cast<double>(Get(readIndex + 1).since - now) + age;
}

int32_t RVarispeed::GetRun(int64_t now, int32_t count) const noexcept {
    const double atThisRate = std::ceil((GetRest(now) - rounding) / rate);
    const double recorded = 1 + (age - RTape::lookAhead) / rate;
    return static_cast<int32_t>(std::clamp<double>(std::min(atThisRate, recorded), 1, count));
}

// With its last step, the read position can have passed the beginning of the next length by a distance. That
// was read at the old rate, so it is corrected to the new one.
void RVarispeed::Advance(int64_t now, int32_t run) noexcept {
    age += run * (1 - rate);
    while (IsGliding() && GetRest(now) < rounding) {
        const double passed = -GetRest(now);
        const double last = Get(readIndex).frames;
        const double next = Get(++readIndex).frames;
        age = IsGliding() ? Round(age + passed * (1 - next / last)) : next;
        UpdateRate();
    }
}
