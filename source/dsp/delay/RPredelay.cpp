#include "dsp/delay/RPredelay.h"

#include <algorithm>
#include <cmath>

void RPredelay::Prepare(double sampleRate, bool isUsed) {
    constexpr double shortestGlideSeconds = 0.01;
    shortestGlide = std::max(1, static_cast<int32_t>(shortestGlideSeconds * sampleRate));
    tape.Prepare(2, isUsed ? 1 : 0);
    Reset();
}

void RPredelay::Reset(bool isInSound) noexcept {
    tape.Reset();
    framesToFade = isInSound ? shortestGlide : 0;
    isEmpty = true;
    for (GlidingPosition& position : positions)
        position.Resize(position.target, 0);
}

void RPredelay::Resize(int32_t left, int32_t right) noexcept {
    if (!isEmpty) tape.RequestMemory(std::max(left, right));
    positions[0].Resize(left, isEmpty ? 0 : shortestGlide);
    positions[1].Resize(right, isEmpty ? 0 : shortestGlide);
}

void RPredelay::GlidingPosition::Resize(int32_t frames, int32_t shortest) noexcept {
    frames = std::max(frames, 1);
    if (frames == target && shortest > 0) return;
    target = frames;
    const double distance = target - age;
    framesLeft = shortest > 0 ? std::max(shortest, static_cast<int32_t>(2 * std::abs(distance))) : 0;
    if (framesLeft > 0)
        step = RTape::RoundRate(distance / framesLeft);
    else
        age = target;
}

int32_t RPredelay::GetRun(int32_t count) noexcept {
    if (isEmpty) tape.RequestMemory(std::max(positions[0].target, positions[1].target));
    count = std::min({count, RTape::maximalRun, tape.GetRoom()});
    if (count == 0) return 0;
    for (int32_t side = 0; side < 2; ++side) {
        GlidingPosition& position = positions[side];
        if (position.IsGliding()) {
            count = std::min(count, position.framesLeft);
            continue;
        }
        const RTape::Section section = tape.Find(position.target);
        outputs[side] = section.GetSound(side);
        count = std::min(count, section.length);
    }
    return count;
}

const RPredelay::Outputs& RPredelay::Process(const float* left, const float* right, int32_t run) noexcept {
    isEmpty = false;
    std::copy_n(left, run, tape.GetWritePointer(0));
    std::copy_n(right, run, tape.GetWritePointer(1));
    for (int32_t i = 0; i < run && framesToFade > 0; ++i, --framesToFade) {
        const float level = 1 - static_cast<float>(framesToFade) / static_cast<float>(shortestGlide);
        tape.GetWritePointer(0)[i] *= level;
        tape.GetWritePointer(1)[i] *= level;
    }
    tape.Advance(run);
    for (int32_t side = 0; side < 2; ++side)
        if (positions[side].IsGliding()) Read(side, run);
    tape.EraseBefore(run + 1 + static_cast<int32_t>(std::max(positions[0].age, positions[1].age)));
    return outputs;
}

void RPredelay::Read(int32_t side, int32_t run) noexcept {
    GlidingPosition& position = positions[side];
    RTape::Destinations destinations{};
    destinations[side] = readSound[side].data();
    tape.Read(position.age + run, 1 - position.step, destinations, run);
    ReadNewestFrames(side, run);
    position.framesLeft -= run;
    position.age = position.framesLeft > 0 ? position.age + run * position.step : position.target;
    outputs[side] = readSound[side].data();
}

// Closer than 3 frames to the write position, the interpolation of the tape would need frames that are not
// recorded yet. So these are interpolated between two frames only.
void RPredelay::ReadNewestFrames(int32_t side, int32_t run) noexcept {
    constexpr double closest = 3;
    const GlidingPosition& position = positions[side];
    if (std::min(position.age, position.age + run * position.step) >= closest) return;
    for (int32_t i = 0; i < run; ++i) {
        const double age = position.age + i * position.step;
        if (age >= closest) continue;
        const auto whole = static_cast<int32_t>(age);
        const auto getSample = [&](int32_t frames) { return *tape.Find(run - i + frames).GetSound(side); };
        readSound[side][i] =
            std::lerp(getSample(whole), getSample(whole + 1), static_cast<float>(age - whole));
    }
}
