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
    using Signals = std::span<float* const>;  // null pointers are skipped, but keep their index

    struct Design {
        bool operator==(const Design&) const = default;

        std::optional<RAudioFilters::Filter> highPass, lowPass;
    };

    // Clears the filter memory, and ends a fade to another design.
    void Reset() noexcept;
    void Reset(int32_t signal) noexcept;  // only clears the memory of one signal
    // Fades to another design within `fadeLength` frames. With 0, the design takes over at once, and the
    // filter memory is cleared.
    void SetDesign(const Design& design, int32_t fadeLength) noexcept;

    bool IsOff() const noexcept { return !filters.IsOn() && !nextDesign && !fade.IsMoving(); }
    // Returns how many frames the next Process can take, at most `count`. Also starts the fade to the next
    // design, once the previous fade has ended.
    int32_t GetRun(int32_t count) noexcept;
    // In place. The output is clipped to the limit, because it could grow endlessly in a feedback loop.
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
    RGlide fade;                       // from `oldFilters` to `filters`
    std::optional<Design> nextDesign;  // the design that comes after the current fade
    int32_t nextFadeLength = 0;
};
