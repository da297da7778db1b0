#pragma once

#include <array>
#include <cstdint>

#include "dsp/delay/RTape.h"

// Keeps left and right back, each by its own time. A new time is reached by gliding: until then the pitch is
// off, by a half at most.
class RPredelay {
public:
    // When it will be heard at once, with memory for short times. Allocates.
    void Prepare(double sampleRate, bool isUsed = true);

    // --- On the audio thread -------------------------------------------------------------------------------
    // Forgets the sound, and begins with the times as they are. In the middle of a sound, what follows fades
    // in.
    void Reset(bool isInSound = false) noexcept;
    // At least 1 frame each. The memory for long ones is fetched while sound runs, and only then.
    void Resize(int32_t left, int32_t right) noexcept;

    int32_t GetRun(int32_t count) noexcept;  // so many frames go at once; 0 without any memory
    // What comes out on the left and on the right stays until the next call.
    using Outputs = std::array<const float*, 2>;
    const Outputs& Process(const float* left, const float* right, int32_t run) noexcept;

private:
    struct Head {
        void Resize(int32_t frames, int32_t shortestGlide) noexcept;
        bool IsGliding() const noexcept { return framesLeft > 0; }

        int32_t target = 1;
        int32_t framesLeft = 0;  // until it is reached
        double age = 1;
        double step = 0;
    };

    void Glide(int32_t side, int32_t run) noexcept;
    void GlideCloseBy(int32_t side, int32_t run) noexcept;

    RTape tape;
    std::array<Head, 2> heads;
    std::array<std::array<float, RTape::maximalRun>, 2> glided;
    Outputs outputs{};
    int32_t shortestGlide = 1;  // a fade takes as long
    int32_t framesToFade = 0;
    bool isBlank = true;
};
