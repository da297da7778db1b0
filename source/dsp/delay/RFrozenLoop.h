#pragma once

#include <cstdint>

#include "dsp/delay/RReadPosition.h"
#include "dsp/delay/RSongTurns.h"

// Plays the loop of a tape (RTape::BeginLoop): all of it, faster or slower if its length changes, or only a
// part. At the recorded length it repeats bit for bit. It also stays in time with the song: its length is
// rounded to whole frames, so it would drift away from the beat.
class RFrozenLoop {
public:
    // The crossfade is used when the read position jumps.
    RFrozenLoop(RTape& newTape, RReadCrossfade& newCrossfade, RSongTurns& newTurns)
        : tape(newTape), crossfade(newCrossfade), turns(newTurns) {}

    // Makes a loop of the latest `length` frames of the tape. Playback starts this many frames before the
    // end of the loop, or at its beginning for 0. Returns false if the tape does not have that many frames
    // yet.
    bool Begin(int32_t length, int32_t framesBeforeEnd = 0) noexcept;
    // Sets the time of one turn in frames, and with it the playback rate.
    void SetLength(int32_t length) noexcept;
    // Does the same with a crossfade, and moves to the position of the song.
    void JumpTo(int32_t length) noexcept;
    // Repeats the latest part of the loop, which lasts this many frames, at the recorded pitch. JumpTo ends
    // this and continues as if the whole loop had played on. SetLength ends it and continues from the current
    // position.
    void RepeatPart(int32_t length) noexcept;
    // Changes the length of the part a little, as the tempo does. The part stays on the same beat.
    void SetPartLength(int32_t length) noexcept { partLength = length; }
    bool IsPart() const noexcept { return partLength > 0; }
    int32_t GetPartPosition() const noexcept { return partPosition; }
    // Moves to the position of the song, or to the beginning of a turn without a song. There is no
    // crossfade.
    void Restart() noexcept;

    // Returns how many frames can be read before the next call. While the crossfade is on, no call is
    // needed. Set `isEnding` before the loop ends: this moves the read position to a whole frame of the
    // tape.
    int32_t GetRun(int64_t now, bool isEnding) noexcept;
    bool IsOnFrame() const noexcept;
    // Returns whether the loop can be read in place, from the write position of the tape on.
    bool IsExact() const noexcept { return position.rate == 1 && IsOnFrame(); }
    void Read(RTape::Sound& sound, int32_t run) noexcept { position.Read(tape, sound, 0, run); }
    void Advance(int32_t run) noexcept;

private:
    double GetTurnsInFrame() const noexcept { return position.rate / tape.GetRecordedLength(); }
    double GetDistanceFromSong() const noexcept;
    bool HasSongJumped() const noexcept;
    void UpdateRate() noexcept;
    void FollowSong() noexcept;
    void BeginPart() noexcept;
    void Jump(double distance) noexcept;
    void Move(double distance) noexcept;
    void MoveWritePosition(int32_t run) noexcept;

    RTape& tape;
    RReadCrossfade& crossfade;
    RSongTurns& turns;
    RReadPosition position;
    int32_t playedLength = 1;
    double correction = 0;  // relative change of the playback rate that leads back to the beat
    bool hasRestarted = false;

    int32_t partLength = 0;     // 0: the whole loop is played
    int32_t partPosition = 0;   // frames of the part that have been played
    double partStartTurns = 0;  // the turns of the song (RSongTurns::GetExpected) at which the part began
    double movedBack = 0;       // frames of the tape by which the repetitions have moved back
};
