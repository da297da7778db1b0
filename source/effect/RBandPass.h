#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>

#include "effect/REchoStages.h"
#include "effect/RGlide.h"

// The band-pass of the delay, for several signals at once. A new design fades in while the old one fades out.
class RBandPass {
public:
    static constexpr int32_t maximalSignalCount = 16;
    using Signals = std::span<float* const>;  // null: not there, but keeps its place

    struct Design {
        bool operator==(const Design&) const = default;
        double GetHighestGain(double q) const noexcept;  // at any frequency, and at least 1

        std::optional<RAudioFilters::Filter> highPass, lowPass;
    };

    void Reset() noexcept;  // forgets the sound
    void Reset(int32_t signal) noexcept;
    // With a length of 0 it does not fade.
    void SetDesign(const Design& design, int32_t fadeLength) noexcept;

    bool IsOff() const noexcept { return !filters.IsOn() && !wanted && !fade.IsMoving(); }
    int32_t GetRun(int32_t count) noexcept;  // so many frames go at once
    // In place. What comes out stays within the limit: in a feedback loop it could grow for ever.
    void Process(Signals signals, float limit, int32_t count) noexcept;

private:
    struct Filters {
        bool IsOn() const noexcept { return design.highPass || design.lowPass; }
        void SetDesign(const Design& newDesign) noexcept;
        void Process(Signals signals, float limit, int32_t count) noexcept;

        using Rows = std::array<RFilterRow, maximalSignalCount / 4>;
        Design design;
        Rows highPasses, lowPasses;
    };

    Filters filters, oldFilters;
    RGlide fade;                   // from the old ones
    std::optional<Design> wanted;  // after it
    int32_t wantedFadeLength = 0;
};
