#pragma once

#include <array>
#include <cstdint>

#include "dsp/delay/RTape.h"
#include "dsp/delay/RVarispeed.h"

namespace RAudioFilters {

// A delay line for several channels. Its length can change while it plays. Then the sound that it holds is
// stretched to the new length, so that the echoes glide to their new time, at another pitch.
//
//     const int32_t run = line.GetRun(count);  // number of frames to process next
//     line.Begin(run);
//     for (int32_t i = 0; i < run; ++i)
//         line.GetInput(channel)[i] = sound[i] + 0.5f * line.GetOutputs()[channel][i];
//     line.End();
//
// The inputs are recorded on a tape (RTape), and played one turn later (RVarispeed). A turn is one cycle of
// the line. The sound is only stretched as it is played, so it is interpolated once in each turn, however
// often the length changes.
class Delay {
public:
    void Prepare(int32_t channelCount, double sampleRate);

    // --- On the audio thread -------------------------------------------------------------------------------
    void Reset() noexcept;  // erases the sound
    // Sets the length in frames, at least 1. Returns false if it is the same.
    bool Resize(int32_t newLength) noexcept;
    int32_t GetLength() const noexcept { return length; }

    // Returns the number of frames to process next, at most `count`, or 0 if there is no length or no
    // memory. Without feedback, all inputs must be written before the outputs are read. Then a run can be
    // longer than the line.
    int32_t GetRun(int32_t count, bool hasFeedback = true) noexcept;
    void Begin(int32_t newRun) noexcept;
    using Outputs = std::array<const float*, RTape::maximalChannelCount>;
    const Outputs& GetOutputs() const noexcept { return outputs; }
    float* GetInput(int32_t channel) noexcept { return tape.GetWritePointer(channel); }
    void End() noexcept;

    // Returns whether the line still has sound to play that is louder than -400 dB.
    bool HasSound() const noexcept;

private:
    RTape tape;
    RVarispeed varispeed;
    int32_t length = 0;
    int64_t now = 0;  // frames that were recorded
    int32_t run = 0;

    RTape::Sound readSound;  // outputs that cannot be read in place
    Outputs outputs{};
};

}  // namespace RAudioFilters
