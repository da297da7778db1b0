#pragma once

#include <array>
#include <cstdint>

#include "dsp/delay/RFrozenLoop.h"
#include "dsp/delay/RReadPosition.h"
#include "dsp/delay/RRingOut.h"
#include "dsp/delay/RSongTurns.h"
#include "dsp/delay/RTape.h"
#include "dsp/delay/RVarispeed.h"

namespace RAudioFilters {

// A delay line for several channels. Its length can change while it plays, and it can be frozen to a loop.
// One turn is one cycle of the line, as long as its length.
//
//     const int32_t run = line.GetRun(count);  // number of frames to process next
//     line.Begin(run);
//     for (int32_t i = 0; i < run; ++i)
//         line.GetInput(channel)[i] = sound[i] + 0.5f * line.GetOutputs()[channel][i];
//     line.End();
//
// The inputs are recorded on a tape (RTape), and the outputs are read from it. When the length changes:
// - If the new length is less than two octaves away, the playback rate glides (RVarispeed).
// - If it is much shorter, the read position jumps to newer sound, with a crossfade (RReadCrossfade).
// - If it is much longer, there is no sound for it yet. Until there is, the old echoes ring out (RRingOut).
//
// To freeze the line, the caller fades its inputs over to its outputs and then calls Hold(true). The line
// stops recording and repeats its last turn as a loop (RFrozenLoop), in time with the song (RSongTurns).
// When the length of a loop changes:
// - If it is within two octaves of the recorded or the current length, the playback rate glides.
// - If it is much shorter, only a part of the loop is repeated.
// - If it is the recorded length again, the loop returns to its place in the song, with a crossfade.
// - If it is much longer, or jumps below 20 ms, the loop ends, and the line forms a new one.
class Delay {
public:
    // Allocates memory for lengths up to `longest`, or none for 0. Memory for greater lengths is allocated
    // by another thread while sound is processed.
    void Prepare(int32_t channelCount, int32_t longest, double sampleRate);

    // --- On the audio thread -------------------------------------------------------------------------------
    // Erases the sound and the length.
    void Reset() noexcept;
    // Sets the length in frames, at least 1. It can change at any time. Returns false if it is the same.
    bool Resize(int32_t newLength) noexcept;
    int32_t GetLength() const noexcept { return length; }
    // Returns the current length, which can still be on its way to the one that was set.
    int32_t GetCurrentLength() const noexcept { return currentLength; }
    // Tells the line how much of its outputs the caller feeds back into the inputs.
    void SetFeedback(float newFeedback) noexcept { feedback = newFeedback; }

    // While the line is held, the caller must record nothing but the outputs. At a constant length they
    // repeat bit for bit, and again after a roll, unless the loop had to end (see above).
    void Hold(bool isOn) noexcept { isHeld = isOn; }
    // Returns whether the line ignores its inputs. After Hold(false) it can do so for some more frames, to
    // avoid a click.
    bool IgnoresInputs() const noexcept { return tape.IsLoop() || IsAhead(); }
    // Returns the playback position in turns. It also changes when the read position of a loop jumps.
    double GetTurns() const noexcept { return turns.GetTurns(); }
    // Call this for each block, with the turns that the line should have made by its first frame, and the
    // turns in each frame. Both are 0 if the line does not follow a song.
    void Follow(double songTurns, double turnsInFrame) noexcept { turns.Follow(songTurns, turnsInFrame); }
    // Restarts a loop at the position of the song, or at the beginning of a turn if there is no song.
    void Restart() noexcept { loop.Restart(); }

    // Returns the number of frames to process next, at most `count`, or 0 if there is no length or no
    // memory.
    int32_t GetRun(int32_t count) noexcept;
    void Begin(int32_t newRun) noexcept;
    using Outputs = std::array<const float*, RTape::maximalChannelCount>;
    const Outputs& GetOutputs() const noexcept { return outputs; }
    float* GetInput(int32_t channel) noexcept {
        return IgnoresInputs() ? ignoredInput[channel].data() : tape.GetWritePointer(channel);
    }
    void End() noexcept;

    // Returns whether the line still has sound to play that is louder than -400 dB.
    bool HasSound() const noexcept;

private:
    static constexpr int64_t longAgo = INT64_MIN / 2;

    bool CanReadInPlace() const noexcept;
    int32_t ReadInPlace(int32_t age, int32_t count) noexcept;
    int32_t GetRecordedRun() noexcept;
    void Record() noexcept;
    void NoteSound() noexcept;

    bool CanGlide() noexcept;
    void SetCurrentLength(int32_t newLength) noexcept;
    // Each of these returns how many frames can be played before the next call.
    int32_t UpdateLength() noexcept;
    int32_t Glide() noexcept;
    int32_t Jump() noexcept;
    int32_t JumpTo(int32_t newLength) noexcept;
    int32_t RingOut() noexcept;
    float GetRingOutFeedback() const noexcept;

    bool IsToBeLoop() noexcept;
    bool CanPlayWholeLoop() const noexcept;
    int32_t GetOwnLength() const noexcept;
    int32_t UpdateLoopLength() noexcept;
    int32_t JumpLoopTo(int32_t newLength) noexcept;
    void BeginOrEndLoop() noexcept;
    void BeginLoop() noexcept;
    void RecordAhead() noexcept;
    int32_t GetRunToNextPortion() const noexcept;
    bool IsAhead() const noexcept { return framesAhead > 0; }
    void EndLoop() noexcept;

    RTape tape;
    RVarispeed varispeed;  // reads the tape while it is not a loop
    RReadCrossfade crossfade;
    RRingOut ringOut{varispeed, crossfade};
    float feedback = 1;
    RSongTurns turns;
    RFrozenLoop loop{tape, crossfade, turns};
    bool isHeld = false;
    int32_t framesAhead = 0;  // recorded but not played yet, see BeginLoop

    int64_t now = 0;  // frames that were recorded or played as a loop since the beginning
    int32_t run = 0;
    int64_t lastSound = longAgo;

    int32_t length = 0;
    int32_t currentLength = 0;
    int64_t currentSince = 0;
    // The read position must not jump to sound from before this frame. After a roll has been released, that
    // sound has another pitch than the roll, or is outside the part that was repeated.
    int64_t usableSince = longAgo;

    RTape::Sound readSound;  // outputs that cannot be read in place
    RTape::Sound ignoredInput;
    Outputs outputs{};
};

}  // namespace RAudioFilters
