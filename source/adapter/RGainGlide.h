#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <numeric>

#include "plugin/processing/RStep.h"

// Smooths a gain or a similar value: gives the average of its targets over the last 10 ms. A jump takes so
// long, too, whatever the length of the blocks. A value that already moves, as with a modulator, is followed
// closely. It moves evenly within each step (RStep.h):
//
//     for (count = std::min(frames, gain.GetRun()) ...)
//         Scale(sound, gain.Next(target, count));
class RGainGlide {
public:
    // A linear ramp, which is already at this frame when the sound begins.
    struct Ramp {
        bool IsFlat() const noexcept { return step == 0; }
        bool IsAlways(double value) const noexcept { return IsFlat() && start == value; }

        double start;
        double step = 0;
        int32_t frame = 0;
    };

    void Prepare(double sampleRate) noexcept {
        constexpr double seconds = 0.01;
        const double steps = std::max(1.0, seconds * sampleRate / RStepFrames);
        const double stepsPerPart = std::ceil(steps / maximalCount);
        partFrames = static_cast<int32_t>(stepsPerPart) * RStepFrames;
        partCount = std::max(1, static_cast<int32_t>(steps / stepsPerPart));
    }
    void Jump(double value) noexcept {
        targets.fill(value);
        newest = 0;  // so that all later glides round in the same way
        current = value;
        partsLeft = framesLeft = 0;
    }
    bool IsAt(double value) const noexcept { return partsLeft == 0 && current == value; }

    // Returns for how many frames it moves evenly.
    int32_t GetRun() const noexcept { return framesLeft > 0 ? framesLeft : partFrames; }
    // Returns the movement in the next frames. While the value moves, `frames` must not exceed GetRun.
    Ramp Next(double target, int32_t frames) noexcept {
        if (target != targets[newest]) partsLeft = partCount + (framesLeft > 0);
        if (partsLeft == 0) return {current};
        if (framesLeft == 0) BeginPart(target);
        const Ramp ramp{current, (partEnd - current) / partFrames, partFrames - framesLeft};
        framesLeft -= frames;
        if (framesLeft == 0) {
            current = partEnd;
            --partsLeft;
        }
        return ramp;
    }

private:
    static constexpr int32_t maximalCount = 16;

    void BeginPart(double target) noexcept {
        newest = (newest + 1) % static_cast<size_t>(partCount);
        targets[newest] = target;
        partEnd = partsLeft == 1
                      ? target
                      : std::accumulate(targets.begin(), targets.begin() + partCount, 0.0) / partCount;
        framesLeft = partFrames;
    }

    std::array<double, maximalCount> targets{};  // of the last parts
    size_t newest = 0;
    double current = 0;      // value at the start of the current part
    double partEnd = 0;      // value at its end
    int32_t framesLeft = 0;  // in the current part
    int32_t partsLeft = 0;   // until the target is reached
    int32_t partFrames = 1;
    int32_t partCount = 1;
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
