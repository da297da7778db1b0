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
    double Follow(double told, double seconds) noexcept {
        constexpr double jump = 1;
        if (!(std::abs(told - tempo) < std::min(jump, tempo / 25))) {
            tempo = told;
            goneSeconds = 0;
        } else {
            FollowClosely(told, seconds);
        }
        constexpr double waver = 0.05;  // peak-to-peak jitter of a host whose tempo is constant
        if (!(std::abs(told - latest) < waver)) {
            latest = told;
            stayedSeconds = 0;
        }
        stayedSeconds += seconds;
        if (stayedSeconds > 5) tempo = latest;
        return tempo;
    }

private:
    // Returns whether the song is changing its tempo, instead of only varying around the present one.
    bool IsOnItsWay() const noexcept { return goneSeconds > 0.5; }

    void FollowClosely(double told, double seconds) noexcept {
        const double play = std::min(0.25, tempo / 100);
        const double change = told - tempo;
        const double side = std::copysign(1, change);
        restedSeconds += seconds;
        const bool hasArrived = restedSeconds > 1 || change * direction < -play;
        if (IsOnItsWay() && hasArrived) goneSeconds = 0;
        if (!IsOnItsWay()) {
            goneSeconds = side == direction && std::abs(change) > play / 2 ? goneSeconds + seconds : 0;
            direction = side;
        }
        if (IsOnItsWay() && side == direction) {
            tempo = told;
            restedSeconds = 0;
        } else if (std::abs(change) > play) {
            tempo = told - side * play;
        }
    }

    double tempo = 0;
    double direction = 0;      // 1 up, -1 down
    double goneSeconds = 0;    // for how long the tempo has been moving in that direction
    double restedSeconds = 0;  // time since its last step in that direction
    double latest = 0;
    double stayedSeconds = 0;
};
