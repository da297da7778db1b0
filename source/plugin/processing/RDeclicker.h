#pragma once

#include <array>
#include <cstdint>

// Joins two unrelated sounds without a click: the old one fades out while the new one fades in. The old sound
// is continued by a prediction from its last samples.
class RDeclicker {
public:
    static constexpr int32_t maximalLength = 512;  // frames

    enum NewSound {
        FadesIn,
        BeginsSoftly  // the new sound needs no fade-in
    };
    // Returns true if the new sound continues the old one, which then predicts it better than silence does.
    static bool IsContinuation(const float* old, int32_t oldCount, const float* incoming,
                               int32_t count) noexcept;

    // Takes the last samples of the old sound. With a count of 0, the old sound was silent.
    void Begin(const float* old, int32_t count, int32_t fadeFrames, NewSound newSound = FadesIn) noexcept;
    void Skip() noexcept { next = length; }
    bool IsActive() const noexcept { return next < length; }

    void Process(float* samples, int32_t count) noexcept;

private:
    std::array<float, maximalLength> tail;  // continuation of the old sound, already faded out
    int32_t length = 0;
    int32_t next = 0;
    bool fadesIn = false;
};
