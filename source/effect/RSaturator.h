#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "effect/REchoStages.h"
#include "effect/RGlide.h"

// The soft clipper of the feedback loops, for several signals at once. Its curve is straight up to a
// threshold and bends above it; inputs of 1 and more give 1. Each echo passes it again with every repetition.
//
// The even harmonics come with a DC offset, which would accumulate in a feedback loop. So the slow mean of
// the clipped sound is removed.
class RSaturator {
public:
    static constexpr int32_t maximalSignalCount = 16;

    // Selects one of the curves 0 to 6. Any other number gives a straight line up to 1. Returns the height of
    // the curve before it is scaled to 1.
    float Setup(int32_t newCurve, float newThreshold) noexcept;
    // Returns the value of the curve for an input of at least 0.
    float Evaluate(float input) const noexcept;

    void Prepare(double sampleRate) noexcept;
    void Reset() noexcept;  // clears the sound, and ends glides of the amount
    void Reset(int32_t signal) noexcept { means[signal] = {}; }
    // The share of the clipped sound, 0 to 1.
    void SetAmount(float newAmount, int32_t glideLength) noexcept { amount.Move(newAmount, glideLength); }

    bool IsOff() const noexcept { return amount.IsOff(); }
    // Returns how many frames can be processed at once.
    int32_t GetRun(int32_t count) const noexcept { return amount.GetRun(count); }
    // In place. Null pointers are skipped, but keep their index. With an amount below 1, the output has no
    // limit, because it still contains some of the unclipped sound.
    void Process(std::span<float* const> signals, int32_t count) noexcept;

    float evenHarmonics = 0;

private:
    template <class Shape>
    float Bend(const Shape& shape, float input) const noexcept;
    void Clip(const float* signal, float* clipped, int32_t count) const noexcept;

    int32_t curve = -1;
    float threshold = 0;
    float bendWidth = 1;    // scales the range above the threshold to the width of the shape
    float bendHeight = 1;   // and back
    float outputScale = 1;  // makes the curve end at 1

    RGlide amount;
    float meanSpeed = 0;
    std::array<RDCBlockerState, maximalSignalCount> means;
};
