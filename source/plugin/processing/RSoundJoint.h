#pragma once

#include <array>
#include <cstdint>

// Joins two sounds that do not belong together, such that nothing clicks: the old one fades out while the new
// one fades in. How the old one would have gone on is told from its last samples.
class RSoundJoint {
public:
    static constexpr int32_t maximalLength = 512;  // frames

    enum New {
        FadesIn,
        BeginsSoftly  // by itself
    };
    // Whether a new sound goes on from the old one, which tells it better then than silence would.
    static bool GoesOn(const float* old, int32_t oldCount, const float* now, int32_t count) noexcept;

    // With the last samples of the old sound. Without any it was silent.
    void Begin(const float* old, int32_t count, int32_t fadeFrames, New newSound = FadesIn) noexcept;
    void Skip() noexcept { next = length; }
    bool IsActive() const noexcept { return next < length; }

    void Process(float* samples, int32_t count) noexcept;

private:
    std::array<float, maximalLength> tail;  // of the old sound, faded already
    int32_t length = 0;
    int32_t next = 0;
    bool isNewFading = false;
};
