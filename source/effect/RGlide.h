#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "effect/REchoStages.h"

// A number that moves evenly to its target, so that a change makes no click.
class RGlide {
public:
    // Within so many frames; with none it is there at once. On the way to the same target, the time stays.
    // True when the target is new.
    bool Move(float newTarget, int32_t frames) noexcept {
        const bool isNew = newTarget != target;
        if (isNew || frames == 0) framesLeft = frames;
        target = newTarget;
        if (framesLeft == 0) value = target;
        return isNew;
    }
    void Finish() noexcept { Move(target, 0); }
    // The whole way from 0 to 1 takes so many frames, and a part of it less.
    void Fade(float newTarget, int32_t frames) noexcept {
        Move(newTarget,
             static_cast<int32_t>(std::abs(newTarget - value) * static_cast<float>(frames) + 0.5f));
    }

    float Get() const noexcept { return value; }
    // So many frames can go at once: none but the last one reaches the target.
    int32_t GetRun(int32_t count) const noexcept {
        return framesLeft > 0 ? std::min(count, framesLeft) : count;
    }
    bool IsMoving() const noexcept { return framesLeft > 0; }
    // Whether it is 0 and stays so.
    bool IsOff() const noexcept { return value == 0 && framesLeft == 0; }

    RRamp Advance(int32_t run) noexcept {
        if (framesLeft == 0) return {value, 0};
        const RRamp ramp{value, (target - value) / static_cast<float>(framesLeft)};
        framesLeft -= run;
        value = framesLeft > 0 ? value + static_cast<float>(run) * ramp.step : target;
        return ramp;
    }

private:
    float value = 0;
    float target = 0;
    int32_t framesLeft = 0;
};
