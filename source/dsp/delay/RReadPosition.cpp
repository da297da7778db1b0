#include "dsp/delay/RReadPosition.h"

#include <algorithm>

void RReadPosition::Read(const RTape& tape, RTape::Sound& sound, int32_t first, int32_t count) noexcept {
    tape.Read(age - first, rate, sound, first, count);
    age += count * (1 - rate);
    if (level == 1) return;
    for (int32_t channel = 0; channel < tape.GetChannelCount(); ++channel)
        for (int32_t i = first; i < first + count; ++i)
            sound[channel][i] *= level;
}

void RReadCrossfade::Prepare(int32_t newLength) noexcept {
    length = newLength;
    framesLeft = 0;
}

void RReadCrossfade::Begin(const RReadPosition& from) noexcept {
    old = from;
    framesLeft = length;
}

int32_t RReadCrossfade::GetRecordedRun() noexcept {
    const double recorded = old.age - RTape::lookAhead;
    // A read position with a high rate can catch up with the write position. Then it continues at rate 1.
    if (recorded < old.rate) old.rate = 1;
    return static_cast<int32_t>(recorded / old.rate);
}

void RReadCrossfade::Mix(const RTape& tape, RTape::Sound& sound, int32_t run) noexcept {
    RTape::Sound oldSound;
    old.Read(tape, oldSound, 0, run);
    const float step = 1 / static_cast<float>(length);
    for (int32_t i = 0; i < run; ++i, --framesLeft) {
        const float share = static_cast<float>(framesLeft) * step;
        for (int32_t channel = 0; channel < tape.GetChannelCount(); ++channel)
            sound[channel][i] += share * (oldSound[channel][i] - sound[channel][i]);
    }
}
