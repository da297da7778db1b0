#pragma once

#include <algorithm>
#include <cmath>

// What counts of a host's tempo. Many waver a little around it, and echoes that follow would glide all the
// time, which costs them treble. So a small change counts once it has stayed for long.
class RSteadyTempo {
public:
    // For each block, in beats per minute.
    double Follow(double told, double seconds) noexcept {
        constexpr double waver = 0.05;  // from one side to the other, of a host that keeps its tempo
        if (!(std::abs(told - latest) < waver)) {
            latest = told;
            stayed = 0;
        }
        stayed += seconds;
        if (stayed > 5 || !(std::abs(latest - tempo) < std::min(0.25, tempo / 100))) tempo = latest;
        return tempo;
    }

private:
    double tempo = 0;
    double latest = 0;
    double stayed = 0;  // for so many seconds
};
