#pragma once

#include <cmath>
#include <cstdint>

// Wraps any number to a phase from 0 to 1.
inline double RWrapPhase(double phase) noexcept {
    if (phase >= 0 && phase < 1) return phase;
    const double wrapped = phase - std::floor(phase);
    return wrapped < 1 ? wrapped : 0;  // also for NaN
}

// A phase that several modulators share, so that they move in step. It advances at the speed of the first of
// them, and after the user has changed a frequency, at the speed of that modulator. For the audio thread.
class RPhaseGroup {
public:
    // Call before each step of the modulators, with the frames since the last call.
    void Advance(int32_t frames) noexcept {
        phase = RWrapPhase(phase + frames * speed);
        wasUsed = isUsed;
        isUsed = isSpeedSet = false;
    }

    // Each modulator calls this once per step, with its own speed in cycles per frame. Returns the shared
    // phase.
    double Join(double ownSpeed, bool isNewSpeed) noexcept {
        if (!isSpeedSet && (isNewSpeed || !wasUsed)) {
            speed = ownSpeed;
            isSpeedSet = true;
        }
        isUsed = true;
        return phase;
    }

    void Restart(double newPhase) noexcept { phase = newPhase; }

private:
    double phase = 0;
    double speed = 0;         // in cycles per frame
    bool wasUsed = false;     // by any modulator, in the last step
    bool isUsed = false;      // in the current step
    bool isSpeedSet = false;  // in the current step
};
