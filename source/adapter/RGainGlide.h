#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <numeric>

// A gain or the like on its way to a new value: the average of what it should have been in the last 10 ms. So
// a jump takes 10 ms, whatever the length of the blocks, and what moves by itself, as a modulator does, is
// followed as it is.
class RGainGlide {
public:
    struct Ramp {
        bool IsFlat() const noexcept { return from == to; }
        bool IsAlways(double value) const noexcept { return from == value && to == value; }

        double from;
        double to;
    };

    void Prepare(double sampleRate) noexcept {
        constexpr double seconds = 0.01;
        stepFrames = std::max(1, static_cast<int32_t>(std::ceil(seconds * sampleRate / stepCount)));
    }
    void Jump(double value) noexcept {
        targets.fill(value);
        reached = value;
        stepsLeft = framesLeft = 0;
    }
    bool IsAt(double value) const noexcept { return stepsLeft == 0 && reached == value; }

    // What it does in the next frames.
    Ramp Next(double target, int32_t frames) noexcept {
        const double from = reached;
        if (target != targets[newest]) stepsLeft = stepCount + (framesLeft > 0);
        while (stepsLeft > 0 && frames > 0) {
            if (framesLeft == 0) BeginStep(target);
            const int32_t run = std::min(frames, framesLeft);
            reached += (goal - reached) * run / framesLeft;
            frames -= run;
            framesLeft -= run;
            if (framesLeft > 0) break;
            reached = goal;
            --stepsLeft;
        }
        return {from, reached};
    }

private:
    static constexpr int32_t stepCount = 16;

    void BeginStep(double target) noexcept {
        newest = (newest + 1) % targets.size();
        targets[newest] = target;
        goal = stepsLeft == 1 ? target : std::accumulate(targets.begin(), targets.end(), 0.0) / stepCount;
        framesLeft = stepFrames;
    }

    std::array<double, stepCount> targets{};
    size_t newest = 0;
    double reached = 0;
    double goal = 0;         // of the present step
    int32_t framesLeft = 0;  // of it
    int32_t stepsLeft = 0;   // until it rests
    int32_t stepFrames = 1;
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
