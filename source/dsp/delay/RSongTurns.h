#pragma once

#include <cmath>
#include <cstdint>

// Compares the playback position of a delay line with the one that it should have in the song. Both are in
// turns, that is cycles of the line. They are comparable only while these are equally long (IsAtSongRate).
class RSongTurns {
public:
    void Reset() noexcept { *this = {}; }

    // Call this for each block, with the turns that the line should have made by its first frame, and the
    // turns in each frame. Both are 0 if the line doesn't follow a song.
    void Follow(double newExpected, double newExpectedInFrame) noexcept {
        expected = newExpected;
        expectedInFrame = newExpectedInFrame;
    }
    void Advance(int32_t run, double turnsInFrame) noexcept {
        turns += run * turnsInFrame;
        expected += run * expectedInFrame;
    }
    // Call this when the read position jumps, with the distance in turns.
    void Jump(double distance) noexcept { turns += distance; }
    // Sets the playback position to that of the song, if the line follows one.
    void MatchSong() noexcept {
        if (expectedInFrame > 0) turns = expected;
    }

    double GetTurns() const noexcept { return turns; }
    // Returns the position that the line should have. Without a song it doesn't advance.
    double GetExpected() const noexcept { return expected; }
    // Returns whether a turn of the line is as long as the song says, or nearly. False without a song.
    bool IsAtSongRate(double turnsInFrame) const noexcept {
        return std::abs(expectedInFrame / turnsInFrame - 1) < 0.1;
    }
    // Returns the shortest distance to the position of the song, from -0.5 to 0.5 turns.
    double GetDistance() const noexcept { return std::remainder(expected - turns, 1); }

private:
    double turns = 0;
    double expected = 0;
    double expectedInFrame = 0;
};
