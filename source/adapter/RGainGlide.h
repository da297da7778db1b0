#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "plugin/processing/RStep.h"

// Smooths a gain or a similar value. A jump becomes a straight ramp of 10 ms, whatever the length of the
// blocks is. A small change takes less time, so that the value follows a modulator closely.
class RGainGlide {
public:
    struct Ramp {
        bool IsFlat() const noexcept { return framesLeft == 0; }
        bool IsAlways(double value) const noexcept { return IsFlat() && target == value; }

        double target = 0;
        double step = 0;         // for each frame
        int32_t framesLeft = 0;  // until the target is reached
    };

    void Prepare(double sampleRate) noexcept {
        constexpr double seconds = 0.01;
        jumpFrames = std::max(RStepFrames, static_cast<int32_t>(seconds * sampleRate));
    }
    void Jump(double value) noexcept { ramp = {value}; }
    bool IsAt(double value) const noexcept { return ramp.IsAlways(value); }

    // Calls work(first, count, ramp) for the frames up to `end`, in up to two parts.
    template <class Work>
    void Move(double target, int32_t first, int32_t end, const Work& work) {
        if (target != ramp.target) {
            const double change = target - (ramp.target - ramp.framesLeft * ramp.step);
            const auto frames = static_cast<int32_t>(
                std::clamp<double>(std::abs(change) * jumpFrames, RStepFrames, jumpFrames));
            ramp = {target, change / frames, frames};
        }
        if (const int32_t count = std::min(ramp.framesLeft, end - first); count > 0) {
            work(first, count, ramp);
            ramp.framesLeft -= count;
            if (ramp.framesLeft == 0) ramp.step = 0;
            first += count;
        }
        if (first < end) work(first, end - first, ramp);
    }

private:
    Ramp ramp;
    int32_t jumpFrames = RStepFrames;
};

// Converts a gain in dB to a factor. Keeps the result, because this takes long and most gains rarely change.
class RDecibelGain {
public:
    double Get(double newDecibels) noexcept {
        if (newDecibels != decibels) {
            decibels = newDecibels;
            factor = std::pow(10, decibels / 20);
        }
        return factor;
    }

private:
    double decibels = 0;
    double factor = 1;
};
