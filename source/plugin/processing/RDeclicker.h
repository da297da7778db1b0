#pragma once

#include <cstdint>

// Joins two sounds without a click: the jump between them fades away within some milliseconds.
class RDeclicker {
public:
    static constexpr int32_t fadeFrames = 256;

    // Call before the new sound, with the last sample of the old one.
    void Begin(float lastSample) noexcept {
        last = lastSample;
        framesLeft = fadeFrames;
    }
    void Skip() noexcept { framesLeft = 0; }
    bool IsActive() const noexcept { return framesLeft > 0; }

    void Process(float* samples, int32_t count) noexcept {
        if (framesLeft == fadeFrames) jump = last - samples[0];
        for (int32_t i = 0; i < count && framesLeft > 0; ++i, --framesLeft)
            samples[i] += jump * static_cast<float>(framesLeft) / fadeFrames;
    }

private:
    float last = 0;
    float jump = 0;
    int32_t framesLeft = 0;
};
