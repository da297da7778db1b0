#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <numeric>

#include "plugin/processing/RStep.h"

// A gain or the like on its way to a new value: the average of what it should have been in the last 10 ms. So
// a jump takes 10 ms, whatever the length of the blocks, and what moves by itself, as a modulator does, is
// followed as it is. It moves evenly for whole steps of what moves it (RStep.h):
//
//     for (count = std::min(frames, gain.GetRun()) ...)
//         Scale(sound, gain.Next(target, count));
class RGainGlide {
public:
    // It has moved for so many frames already when the sound begins.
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
        const double stepsTogether = std::ceil(steps / maximalCount);
        partFrames = static_cast<int32_t>(stepsTogether) * RStepFrames;
        partCount = std::max(1, static_cast<int32_t>(steps / stepsTogether));
    }
    void Jump(double value) noexcept {
        targets.fill(value);
        newest = 0;  // the same way later rounds alike
        reached = value;
        partsLeft = framesLeft = 0;
    }
    bool IsAt(double value) const noexcept { return partsLeft == 0 && reached == value; }

    // For so many frames it can go on.
    int32_t GetRun() const noexcept { return framesLeft > 0 ? framesLeft : partFrames; }
    // What it does in them, or in some of them.
    Ramp Next(double target, int32_t frames) noexcept {
        if (target != targets[newest]) partsLeft = partCount + (framesLeft > 0);
        if (partsLeft == 0) return {reached};
        if (framesLeft == 0) BeginPart(target);
        const Ramp ramp{reached, (goal - reached) / partFrames, partFrames - framesLeft};
        framesLeft -= frames;
        if (framesLeft == 0) {
            reached = goal;
            --partsLeft;
        }
        return ramp;
    }

private:
    static constexpr int32_t maximalCount = 16;

    void BeginPart(double target) noexcept {
        newest = (newest + 1) % static_cast<size_t>(partCount);
        targets[newest] = target;
        goal = partsLeft == 1
                   ? target
                   : std::accumulate(targets.begin(), targets.begin() + partCount, 0.0) / partCount;
        framesLeft = partFrames;
    }

    std::array<double, maximalCount> targets{};  // in the last parts of the way
    size_t newest = 0;
    double reached = 0;      // where the present part begins
    double goal = 0;         // where it ends
    int32_t framesLeft = 0;  // of it
    int32_t partsLeft = 0;   // until it rests
    int32_t partFrames = 1;
    int32_t partCount = 1;
};

// A gain in dB as a factor. To compute that takes long, and most gains stay for long.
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
