#pragma once

#include <algorithm>
#include <cmath>

// What counts of a host's tempo. Many waver around it, and echoes that follow would glide all the time, which
// costs them treble. So it has some play, as between two gears. What goes to one side for a while is a song
// on its way to another tempo, and is followed closely for as long as it goes on. What has stayed for long
// counts, too.
class RSteadyTempo {
public:
    // For each block, in beats per minute.
    double Follow(double told, double seconds) noexcept {
        constexpr double jump = 1;
        if (!(std::abs(told - tempo) < std::min(jump, tempo / 25))) {
            tempo = told;
            goneSeconds = 0;
        } else {
            FollowClosely(told, seconds);
        }
        constexpr double waver = 0.05;  // from one side to the other, of a host that keeps its tempo
        if (!(std::abs(told - latest) < waver)) {
            latest = told;
            stayedSeconds = 0;
        }
        stayedSeconds += seconds;
        if (stayedSeconds > 5) tempo = latest;
        return tempo;
    }

private:
    // To another tempo, and not only beside the present one.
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
    double goneSeconds = 0;    // in that direction
    double restedSeconds = 0;  // since its last step there
    double latest = 0;
    double stayedSeconds = 0;
};
