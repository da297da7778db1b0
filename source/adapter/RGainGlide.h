#pragma once

#include <algorithm>
#include <cstdint>

// A gain or the like on its way to a new value. It takes 10 ms, whatever the length of the blocks, so that
// jumps don't click.
class RGainGlide {
public:
    struct Ramp {
        bool IsFlat() const noexcept { return from == to; }

        double from;
        double to;
    };

    void Prepare(double sampleRate) noexcept {
        glideFrames = std::max(1, static_cast<int32_t>(sampleRate / 100));
    }
    void Jump(double value) noexcept {
        reached = goal = value;
        framesLeft = 0;
    }

    // What it does in the next frames.
    Ramp Next(double target, int32_t frames) noexcept {
        if (target != goal) {
            goal = target;
            framesLeft = glideFrames;
        }
        const double from = reached;
        reached = frames >= framesLeft ? goal : reached + (goal - reached) * frames / framesLeft;
        framesLeft = std::max(0, framesLeft - frames);
        return {from, reached};
    }

private:
    double reached = 0;
    double goal = 0;
    int32_t framesLeft = 0;
    int32_t glideFrames = 1;
};
