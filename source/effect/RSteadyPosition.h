#pragma once

#include <algorithm>
#include <cmath>

// The position of a song in quarter notes, without the errors of hosts. Hosts round the position, report the
// same one for many blocks, or always 0. So this position advances with the tempo by itself. The host's
// position only corrects it as far as the difference exceeds the host's own jitter. A jump counts at once if
// the reported position advanced with the sound until then, and otherwise after it has done so for a while.
class RSteadyPosition {
public:
    // Call this for each block, with the position that the host reports and the length of the block in
    // quarter notes. Returns the position, or a number below 0 while the song is stopped or its position
    // isn't known yet.
    double Follow(double reported, double length) noexcept {
        if (!(reported >= 0) || !(length > 0)) return -1;
        if (reported != lastReported) Correct(reported, length);
        lastReported = reported;
        if (distance > minimalDistance) isConfirmed = true;
        if (isConfirmed) position = expected;
        const double current = position;
        if (position >= 0) position += length;
        expected += length;
        return current;
    }

private:
    static constexpr double minimalDistance = 0.25;

    void Correct(double reported, double length) noexcept {
        constexpr double smallestJump = 0.05;  // some hosts only count 24 ticks per quarter note
        if (std::abs(reported - expected) > smallestJump) {
            isConfirmed = distance > minimalDistance && std::abs(reported - lastReported) > smallestJump;
            expected = reported;
            deviation = distance = 0;
            return;
        }
        distance += length;
        const double newDeviation = reported - expected;
        jitter = std::max(std::abs(newDeviation - deviation), jitter * (1 - std::min(1.0, length / 100)));
        const double excess = std::clamp(std::abs(newDeviation) - 1.5 * jitter, 0.0, 0.01 * length);
        const double correction = std::copysign(excess, newDeviation);
        expected += correction;
        deviation = newDeviation - correction;
    }

    double position = -1;
    double expected = -1;  // the position that the host should report next
    double lastReported = -1;
    double deviation = 0;  // deviation of the last reported position from the expected one
    double jitter = 0;     // change of `deviation` from block to block
    double distance = 0;   // distance that the song has advanced since the last jump
    bool isConfirmed = false;
};
