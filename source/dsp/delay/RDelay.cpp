#include "dsp/delay/RDelay.h"

#include <algorithm>
#include <cmath>

#include "dsp/RFadeLength.h"
#include "vector/core/RSimd.h"

namespace RAudioFilters {

void Delay::Prepare(int32_t newChannelCount, int32_t longest, double sampleRate) {
    channelCount = newChannelCount;
    fadeLength = RGetFadeLength(sampleRate);
    tape.Prepare(channelCount, longest);
    Reset();
}

void Delay::Reset() noexcept {
    tape.Reset();
    length = 0;
    now = keptSince = 0;
    lastSound = longAgo;
    recording = playing = 0;
    turns = 0;
    old.level = 0;
}

bool Delay::Resize(int32_t newLength) noexcept {
    constexpr int32_t longest = 1 << 30;
    newLength = std::clamp(newLength, 1, longest);
    if (newLength == length) return false;
    length = newLength;
    tape.Expect(length);
    if (now == 0) {
        GetSpeed(recording) = {0, length};
        age = length;
    }
    return true;
}

// Whether the new length is near, and nothing that is still to come out would squeal there. What got longer
// step by step may play as slowly as it likes.
bool Delay::CanGlide() const noexcept {
    constexpr int64_t furthest = 4;  // two octaves
    const auto getLength = [&](size_t number) -> int64_t { return speeds[number % speeds.size()].length; };
    if (length > furthest * getLength(recording)) return false;
    for (size_t number = playing; number <= recording; ++number)
        if (getLength(number) > furthest * length) return false;
    return true;
}

int32_t Delay::ChangeSpeed() noexcept {
    constexpr int32_t shortestTime = 32;
    const auto getTime = [=](int32_t turn) { return std::max(shortestTime, turn / speedsInTurn); };
    if (!CanGlide()) return Jump();

    const Speed present = GetSpeed(recording);
    const int32_t time = getTime(present.length);
    const int64_t passed = now - present.since;
    if (passed < time) return time - static_cast<int32_t>(passed);
    // By a semitone within that time, as a tape machine has some weight.
    const double furthest = std::max(1.0, present.length / 16.0 * time / shortestTime);
    const auto next = static_cast<int32_t>(
        std::clamp<double>(length, present.length - furthest, present.length + furthest));
    GetSpeed(++recording) = {now, next};
    return getTime(next);
}

int32_t Delay::Jump() noexcept {
    // One after the other.
    if (old.level > 0) return std::max(1, static_cast<int32_t>(old.level * static_cast<float>(fadeLength)));
    // The old echoes go on until there is sound for the new ones.
    const auto kept = static_cast<int32_t>(now - keptSince);
    if (kept < length) return length - kept;
    const double present = GetSpeed(recording).length;
    old = {age, IsGliding() ? RTape::RoundSpeed(GetSpeed(playing).length / present) : 1, 1};
    recording = playing = 0;
    age = length;
    GetSpeed(recording) = {now, length};
    return RTape::maximalRun;
}

void Delay::TurnTo(double newTurns) noexcept {
    if (!tape.IsLoop() || IsFading()) return;
    int32_t way = GetWay(newTurns);
    const int32_t distance = std::abs(way);
    const int32_t millisecond = fadeLength / 10;  // hosts round their place
    if (distance <= millisecond) return;
    // Nobody hears a single frame. What is further off has jumped.
    if (distance <= 2 * millisecond) way /= distance;
    old = {static_cast<double>(GetPresentLength() + way), 1, 1};
    Turn(way);
}

void Delay::Restart() noexcept {
    old.level = 0;
    if (tape.IsLoop()) Turn(GetWay(0));
}

// In frames, forwards or back. The loop has its present length, also when another one is wanted already.
int32_t Delay::GetWay(double newTurns) const noexcept {
    const double way = newTurns - turns;
    return static_cast<int32_t>(std::lround((way - std::round(way)) * GetPresentLength()));
}

void Delay::Turn(int32_t way) noexcept {
    tape.Turn(way < 0 ? GetPresentLength() + way : way);
    turns += static_cast<double>(way) / GetPresentLength();
}

// What is held stands still on the tape: so it stays exact, and any place of it can be heard at once. Only on
// its way to another length it is recorded again, and until the tape has done with the last loop.
void Delay::HoldTape() noexcept {
    const bool isLoop =
        isHeld && (tape.IsLoop() ? length == GetPresentLength() : !IsMoving() && !tape.HasLoop());
    if (isLoop != tape.IsLoop()) isLoop ? tape.BeginLoop(length) : tape.EndLoop();
}

int32_t Delay::GetRun(int32_t count) noexcept {
    if (length == 0) return 0;
    // What is recorded while it turns would begin in the middle of a crossfade.
    if (!IsTurning()) {
        HoldTape();
        if (length != GetSpeed(recording).length) count = std::min(count, ChangeSpeed());
    }
    const int32_t present = GetSpeed(recording).length;
    count = std::min({count, RTape::maximalRun, tape.GetRoom()});
    if (!IsGliding() && !IsFading()) {
        const RTape::Place place = tape.Find(present);
        for (int32_t channel = 0; channel < channelCount; ++channel)
            outputs[channel] = place.GetSound(channel);
        return std::min({count, present, place.length});
    }
    // The interpolation looks five frames ahead, which may have been recorded at a quarter of the speed.
    int32_t recorded = present - 20;
    if (old.level > 0) {
        // A fast one can catch up with what is being recorded. From there on it keeps its distance.
        if (old.age - 5 < old.speed) old.speed = 1;
        recorded = std::min(recorded, static_cast<int32_t>((old.age - 5) / old.speed));
    }
    return std::min(count, std::max(1, recorded));
}

void Delay::Begin(int32_t newRun) noexcept {
    run = newRun;
    if (!IsGliding() && !IsFading()) return;  // on the tape, where they lie already
    for (int32_t channel = 0; channel < channelCount; ++channel)
        outputs[channel] = glided[channel].data();
    Glide();
    if (old.level > 0) FadeFromOldPlace();
}

void Delay::Play(double from, double speed, Sound& sound, int32_t first, int32_t count) const noexcept {
    RTape::Destinations destinations{};
    for (int32_t channel = 0; channel < channelCount; ++channel)
        destinations[channel] = sound[channel].data() + first;
    tape.Play(from, speed, destinations, count);
}

// The sound of one speed after the other, until what comes out was recorded at the present one.
void Delay::Glide() noexcept {
    constexpr double rounding = 1e-6;
    const double present = GetSpeed(recording).length;
    for (int32_t done = 0, count; done < run; done += count) {
        count = run - done;
        if (!IsGliding()) return Play(age - done, 1, glided, done, count);
        const double played = GetSpeed(playing).length;
        const Speed next = GetSpeed(playing + 1);
        const double speed = RTape::RoundSpeed(played / present);
        const double rest = static_cast<double>(next.since - now - done) + age;
        count = static_cast<int32_t>(std::clamp<double>(std::ceil((rest - rounding) / speed), 0, count));
        Play(age - done, speed, glided, done, count);
        age += count * (1 - speed);

        const double passed = count * speed - rest;
        if (passed < -rounding) continue;
        ++playing;
        age = IsGliding() ? age + passed * (1 - next.length / played) : present;
    }
}

void Delay::FadeFromOldPlace() noexcept {
    Sound sound;
    Play(old.age, old.speed, sound, 0, run);
    const float step = 1 / static_cast<float>(fadeLength);
    for (int32_t i = 0; i < run; ++i, old.level = std::max(0.0f, old.level - step))
        for (int32_t channel = 0; channel < channelCount; ++channel)
            glided[channel][i] += old.level * (sound[channel][i] - glided[channel][i]);
    old.age += run * (1 - old.speed);
}

void Delay::End() noexcept {
    constexpr float silence = 1e-20f;
    const auto isLoud = [&](int32_t channel) {
        const float* const sound = GetInput(channel);
        return std::abs(sound[run - 1]) >= silence || RSimdMaxMagnitude(sound, run) >= silence;
    };
    for (int32_t channel = 0; channel < channelCount; ++channel) {
        if (!isLoud(channel)) continue;
        lastSound = now + run;
        break;
    }
    tape.Advance(run);
    now += run;
    turns += static_cast<double>(run) / GetSpeed(recording).length;
    if (tape.IsLoop()) {
        keptSince += run;  // nothing was recorded
        return;
    }
    const double oldest = std::max<double>(old.level > 0 ? std::max(age, old.age) : age, length);
    keptSince = std::max(keptSince, now - 1 - static_cast<int64_t>(oldest));
    tape.Keep(static_cast<int32_t>(now - keptSince));
}

bool Delay::HasSound() const noexcept {
    return lastSound > now - static_cast<int64_t>(age);
}

}  // namespace RAudioFilters
