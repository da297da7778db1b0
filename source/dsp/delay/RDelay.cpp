#include "dsp/delay/RDelay.h"

#include <algorithm>

#include "vector/core/RSimd.h"

namespace RAudioFilters {

void Delay::Prepare(int32_t channelCount, double sampleRate) {
    tape.Prepare(channelCount);
    varispeed.Prepare(sampleRate);
    Reset();
}

void Delay::Reset() noexcept {
    tape.Reset();
    varispeed.Reset(length);
    now = 0;
}

bool Delay::Resize(int32_t newLength) noexcept {
    constexpr int32_t longest = 1 << 30;
    newLength = std::clamp(newLength, 1, longest);
    if (newLength == length) return false;
    length = newLength;
    if (now == 0) varispeed.Reset(length);
    return true;
}

int32_t Delay::GetRun(int32_t count, bool hasFeedback) noexcept {
    if (length == 0) return 0;
    count = std::min({count, RTape::maximalRun, tape.GetRoom()});
    if (count == 0) return 0;
    if (length != varispeed.GetLength()) count = std::min(count, varispeed.MoveTo(now, length));
    if (varispeed.IsGliding()) return varispeed.GetRun(now, count);

    const int32_t age = varispeed.GetLength();
    const RTape::Section section = tape.Find(age);
    for (int32_t channel = 0; channel < tape.GetChannelCount(); ++channel)
        outputs[channel] = section.GetSound(channel);
    return std::min({count, hasFeedback ? age : count, section.length});
}

void Delay::Begin(int32_t newRun) noexcept {
    run = newRun;
    if (!varispeed.IsGliding()) return;  // GetRun has set the outputs
    tape.Read(varispeed.GetAge(), varispeed.GetRate(), readSound, run);
    for (int32_t channel = 0; channel < tape.GetChannelCount(); ++channel)
        outputs[channel] = readSound[channel].data();
}

void Delay::End() noexcept {
    tape.Advance(run);
    now += run;
    if (varispeed.IsGliding()) varispeed.Advance(now, run);
    tape.EraseBefore(1 + static_cast<int32_t>(varispeed.GetAge()));
}

bool Delay::HasSound() const noexcept {
    constexpr float silence = 1e-20f;
    for (int32_t age = static_cast<int32_t>(varispeed.GetAge()), count; age > 0; age -= count) {
        const RTape::Section section = tape.Find(age);
        count = std::min(section.length, age);
        for (int32_t channel = 0; channel < tape.GetChannelCount(); ++channel)
            if (RSimdMaxMagnitude(section.GetSound(channel), count) >= silence) return true;
    }
    return false;
}

}  // namespace RAudioFilters
