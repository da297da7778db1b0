#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "effect/REchoStages.h"
#include "effect/RGlide.h"

// The soft clipper of the feedback loops, for several signals at once. Sound below a threshold stays
// straight; from there on it bends, and inputs of 1 and more give 1. An echo runs through it again on each
// round.
//
// Its even harmonics have an offset, which would stay in a loop and grow there. So the clipped sound loses
// its slow mean.
class RSaturator {
public:
    static constexpr int32_t maximalSignalCount = 16;

    // The curves 0 to 6 bend in their own ways, any other stays straight up to 1. Gives the height of the
    // curve before it is scaled to 1.
    float Setup(int32_t newCurve, float newThreshold) noexcept;
    // For inputs of 0 and above.
    float Evaluate(float input) const noexcept;

    void Prepare(double sampleRate) noexcept;
    void Reset() noexcept;  // forgets the sound, and begins with the amount as it is
    void Reset(int32_t signal) noexcept { means[signal] = {}; }
    // Of the clipped sound, from 0 to 1.
    void SetAmount(float newAmount, int32_t glideLength) noexcept { amount.Move(newAmount, glideLength); }

    bool IsOff() const noexcept { return amount.IsOff(); }
    // So many frames go at once.
    int32_t GetRun(int32_t count) const noexcept { return amount.GetRun(count); }
    // In place. Null: not there, but keeps its place. The result has a limit, however loud the sound is.
    void Process(std::span<float* const> signals, int32_t count) noexcept;

    float evenHarmonics = 0;

private:
    template <class Shape>
    float Bend(const Shape& shape, float input) const noexcept;
    void Clip(const float* signal, float* clipped, int32_t count) const noexcept;

    int32_t curve = -1;
    float threshold = 0;
    float bendWidth = 1;    // scales the rest above the threshold to the width of the shape
    float bendHeight = 1;   // and back
    float outputScale = 1;  // makes the curve end at 1

    RGlide amount;
    float meanSpeed = 0;
    std::array<RSlowMean, maximalSignalCount> means;
};
