#pragma once

#include <cmath>
#include <cstdint>

// A phase from 0 to 1 out of any number.
inline double RWrapPhase(double phase) noexcept {
    if (phase >= 0 && phase < 1) return phase;
    const double wrapped = phase - std::floor(phase);
    return wrapped < 1 ? wrapped : 0;  // also for what is no number
}

// Modulators that move together: they share one phase, and the speed of the one whose speed was set last.
class RPhaseGroup {
public:
    // Before the turns of its members, so many frames after the last ones.
    void Begin(int32_t frames) noexcept {
        phase = RWrapPhase(phase + frames * step);
        isDeserted = memberCount == 0;
        memberCount = 0;
        hasLeader = false;
    }

    // A member has its turn. The step is its own speed, for each frame; gives the phase that counts.
    double Join(double ownStep, bool isNewStep) noexcept {
        const bool isFirst = memberCount++ == 0;
        if (!hasLeader && (isNewStep || (isDeserted && isFirst))) {
            hasLeader = true;
            step = ownStep;
        }
        return phase;
    }
    void Restart(double newPhase) noexcept { phase = newPhase; }

private:
    double phase = 0;
    double step = 0;
    int32_t memberCount = 0;  // that had their turn
    bool isDeserted = true;   // nobody had one the last time
    bool hasLeader = false;
};
