#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <utility>

#include "effect/REchoStages.h"

// A number from 0 to 1 that moves to its target linearly, so that changes don't click. Its steps are rounded
// so that floats add them exactly. So the result doesn't depend on the length of the runs.
class RGlide {
public:
    // Moves to a target within this number of frames, or at once if it is 0. If the number is already moving
    // to that target, this doesn't change its speed.
    void Move(float newTarget, int32_t frames) noexcept {
        if (newTarget == target && frames > 0) return;
        target = newTarget;
        framesLeft = frames;
        value = frames > 0 ? Round(value) : target;
        step = frames > 0 ? Round((target - value) / static_cast<float>(frames)) : 0;
    }
    void Finish() noexcept { Move(target, 0); }
    // Moves to a target at the speed that takes this number of frames from 0 to 1.
    void Fade(float newTarget, int32_t frames) noexcept {
        Move(newTarget,
             static_cast<int32_t>(std::abs(newTarget - value) * static_cast<float>(frames) + 0.5f));
    }

    float Get() const noexcept { return value; }
    // Returns how many frames can be processed at once: at most until the target is reached.
    int32_t GetRun(int32_t count) const noexcept {
        return framesLeft > 0 ? std::min(count, framesLeft) : count;
    }
    bool IsMoving() const noexcept { return framesLeft > 0; }
    // Returns whether the number is 0 and stays there.
    bool IsOff() const noexcept { return value == 0 && framesLeft == 0; }

    RRamp Advance(int32_t run) noexcept {
        if (framesLeft == 0) return {value, 0};
        framesLeft -= run;
        const float next = framesLeft > 0 ? value + static_cast<float>(run) * step : target;
        return {std::exchange(value, next), step};
    }

private:
    static float Round(float number) noexcept { return std::rint(number * 0x1p23f) * 0x1p-23f; }

    float value = 0;
    float target = 0;
    float step = 0;
    int32_t framesLeft = 0;
};
