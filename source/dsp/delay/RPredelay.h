#pragma once

#include <array>
#include <cstdint>

#include "dsp/delay/RTape.h"

// Delays left and right, each by its own time. When a time changes, the read position glides to the new one.
// The playback rate is then between a half and one and a half.
class RPredelay {
public:
    // Allocates memory for short times if the predelay is used at once. Otherwise, memory is requested
    // later.
    void Prepare(double sampleRate, bool isUsed = true);

    // --- On the audio thread -------------------------------------------------------------------------------
    // Erases the sound and ends all glides. With `isInSound` the next inputs fade in, because they begin in
    // the middle of a sound.
    void Reset(bool isInSound = false) noexcept;
    // Sets the times in frames, at least 1. Memory for long times is requested only while sound is
    // processed.
    void Resize(int32_t left, int32_t right) noexcept;

    // Returns the number of frames to process next, at most `count`, or 0 if there is no memory.
    int32_t GetRun(int32_t count) noexcept;
    // The outputs are valid until the next call.
    using Outputs = std::array<const float*, 2>;
    const Outputs& Process(const float* left, const float* right, int32_t run) noexcept;

private:
    struct GlidingPosition {
        void Resize(int32_t frames, int32_t shortestGlide) noexcept;
        bool IsGliding() const noexcept { return framesLeft > 0; }

        int32_t target = 1;
        int32_t framesLeft = 0;  // until the target is reached
        double age = 1;          // in frames, as the target
        double step = 0;         // change of the age in each frame
    };

    void Read(int32_t side, int32_t run) noexcept;
    void ReadNewestFrames(int32_t side, int32_t run) noexcept;

    RTape tape;
    std::array<GlidingPosition, 2> positions;
    std::array<std::array<float, RTape::maximalRun>, 2> readSound;
    Outputs outputs{};
    int32_t shortestGlide = 1;  // also the length of the fade in
    int32_t framesToFade = 0;
    bool isEmpty = true;
};
