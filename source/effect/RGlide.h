#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <utility>

#include "effect/REchoStages.h"

// A number from 0 to 1 that moves evenly to its target, so that a change makes no click. Its steps are so
// round that floats add them without an error: it is the same in runs of any length.
class RGlide {
public:
    // Within so many frames; with none it is there at once. On the way to the same target, the time stays.
    // True when the target is new.
    bool Move(float newTarget, int32_t frames) noexcept {
        const bool isNew = newTarget != target;
        target = newTarget;
        if (!isNew && frames > 0) return false;
        framesLeft = frames;
        value = frames > 0 ? Round(value) : target;
        step = frames > 0 ? Round((target - value) / static_cast<float>(frames)) : 0;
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
