#pragma once

#include <algorithm>
#include <cmath>

// The tempo of a host without its jitter. Many hosts report a tempo that varies slightly. Echoes that follow
// it would glide all the time, which costs treble. So small deviations have no effect, like the play between
// two gears. If the tempo moves in one direction for a while, the song is changing its tempo, and is followed
// closely until that ends. A tempo that has stayed the same for long is also taken over.
class RSteadyTempo {
public:
    // Call this for each block, with the reported tempo and the length of the block. Returns the tempo to
    // use. Tempos are in beats per minute.
    double Follow(double reported, double seconds) noexcept {
        constexpr double jump = 1;
        if (!(std::abs(reported - tempo) < std::min(jump, tempo / 25))) {
            tempo = reported;
            movingSeconds = 0;
        } else {
            FollowSmallChange(reported, seconds);
        }
        constexpr double jitter = 0.05;  // peak-to-peak jitter of a host whose tempo is constant
        if (!(std::abs(reported - latest) < jitter)) {
            latest = reported;
            steadySeconds = 0;
        }
        steadySeconds += seconds;
        if (steadySeconds > 5) tempo = latest;
        return tempo;
    }

private:
    // Returns whether the song is changing its tempo, instead of only varying around the current one.
    bool IsChanging() const noexcept { return movingSeconds > 0.5; }

    void FollowSmallChange(double reported, double seconds) noexcept {
        const double tolerance = std::min(0.25, tempo / 100);
        const double change = reported - tempo;
        const double sign = std::copysign(1, change);
        restingSeconds += seconds;
        const bool hasArrived = restingSeconds > 1 || change * direction < -tolerance;
        if (IsChanging() && hasArrived) movingSeconds = 0;
        if (!IsChanging()) {
            movingSeconds =
                sign == direction && std::abs(change) > tolerance / 2 ? movingSeconds + seconds : 0;
            direction = sign;
        }
        if (IsChanging() && sign == direction) {
            tempo = reported;
            restingSeconds = 0;
        } else if (std::abs(change) > tolerance) {
            tempo = reported - sign * tolerance;
        }
    }

    double tempo = 0;
    double direction = 0;       // 1 up, -1 down
    double movingSeconds = 0;   // for how long the tempo has been moving in that direction
    double restingSeconds = 0;  // time since its last step in that direction
    double latest = 0;
    double steadySeconds = 0;
};
