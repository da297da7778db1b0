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
    double Follow(double told, double length) noexcept {
        if (!(told >= 0) || !(length > 0)) return -1;
        if (told != lastTold) Hear(told, length);
        lastTold = told;
        if (moved > longEnough) isBelieved = true;
        if (isBelieved) position = expected;
        const double present = position;
        if (position >= 0) position += length;
        expected += length;
        return present;
    }

private:
    static constexpr double longEnough = 0.25;

    void Hear(double told, double length) noexcept {
        constexpr double smallestJump = 0.05;  // some hosts only count 24 ticks per quarter note
        if (std::abs(told - expected) > smallestJump) {
            isBelieved = moved > longEnough && std::abs(told - lastTold) > smallestJump;
            expected = told;
            late = moved = 0;
            return;
        }
        moved += length;
        const double newLate = told - expected;
        waver = std::max(std::abs(newLate - late), waver * (1 - std::min(1.0, length / 100)));
        const double tooLate = std::clamp(std::abs(newLate) - 1.5 * waver, 0.0, 0.01 * length);
        const double correction = std::copysign(tooLate, newLate);
        expected += correction;
        late = newLate - correction;
    }

    double position = -1;
    double expected = -1;  // the position that the host should report next
    double lastTold = -1;
    double late = 0;   // deviation of the last reported position from the expected one
    double waver = 0;  // change of `late` from block to block
    double moved = 0;  // distance that the song has advanced since the last jump
    bool isBelieved = false;
};
