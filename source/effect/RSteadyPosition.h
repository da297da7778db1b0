#pragma once

#include <algorithm>
#include <cmath>

// Where a song is, in quarter notes. Hosts round its position, tell the same one for many blocks, or always
// 0. So it goes on by itself, as the tempo says, and what the host tells corrects it by no more than its own
// waver leaves open. A jump counts at once if the told position has moved on with the sound until then, and
// else when it has done so for a while.
class RSteadyPosition {
public:
    // For each block, with what the host tells and how long the block is. Below 0 while the song stands, and
    // until it is known where it is.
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
        constexpr double smallestJump = 0.05;  // some hosts count 24 ticks in a quarter note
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
    double expected = -1;  // what the host should tell next
    double lastTold = -1;
    double late = 0;   // is what it told last, beside that
    double waver = 0;  // of this, from block to block
    double moved = 0;  // with the sound, since the last jump
    bool isBelieved = false;
};
