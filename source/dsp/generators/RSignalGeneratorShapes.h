#pragma once

#include <array>
#include <cstdint>

#include "foundation/texts/RString.h"
#include "values/RSignalGeneratorShape.h"

// The waveforms between which signal generators morph, and the shapes that a step of a step sequence can
// have. They are computed once, for all generators.
struct RSignalGeneratorShapes {
    static constexpr int32_t cycleLength = 8192;
    static constexpr int32_t stepLength = 1024;
    static constexpr int32_t stepShapeCount = 37;

    // The first call computes the shapes, and hosts have to wait for it.
    static const RSignalGeneratorShapes& Get();
    // Returns an empty text if there is no such shape.
    static RString GetStepShapeName(int32_t type) noexcept;

    std::array<std::array<float, cycleLength>, REnumCount<RSignalGeneratorShape>> shapes;
    // From the start of a step to its end. The values are between 0 and 1.
    std::array<std::array<float, stepLength>, stepShapeCount> stepShapes;

private:
    RSignalGeneratorShapes();
    void MakeCycles();
    void MakeSteps();
};
