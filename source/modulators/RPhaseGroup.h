#pragma once

#include <cmath>
#include <cstdint>

// Wraps any number to a phase from 0 to 1.
inline double RWrapPhase(double phase) noexcept {
    if (phase >= 0 && phase < 1) return phase;
    const double wrapped = phase - std::floor(phase);
    return wrapped < 1 ? wrapped : 0;  // also for NaN
}

// Modulators that share one phase. Their speed is that of the modulator whose speed was set last.
class RPhaseGroup {
public:
    // Call before the members join, with the frames since the last call.
    void Begin(int32_t frames) noexcept {
        phase = RWrapPhase(phase + frames * step);
        wasEmpty = memberCount == 0;
        memberCount = 0;
        hasLeader = false;
    }

    // Called by each member, with its own speed in cycles per frame. Returns the common phase.
    double Join(double ownStep, bool isNewStep) noexcept {
        const bool isFirst = memberCount++ == 0;
        if (!hasLeader && (isNewStep || (wasEmpty && isFirst))) {
            hasLeader = true;
            step = ownStep;
        }
        return phase;
    }
    void Restart(double newPhase) noexcept { phase = newPhase; }

private:
    double phase = 0;
    double step = 0;
    int32_t memberCount = 0;  // that have joined in this step
    bool wasEmpty = true;     // no member joined in the last step
    bool hasLeader = false;
};
