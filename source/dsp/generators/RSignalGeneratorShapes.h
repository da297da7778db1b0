#pragma once

#include <array>
#include <cstdint>

#include "foundation/texts/RString.h"
#include "values/RSignalGeneratorShape.h"

// The waveforms between which signal generators glide, and the courses that a step of a step sequence can
// take. They are made once, for all generators.
struct RSignalGeneratorShapes {
    static constexpr int32_t cycleLength = 8192;
    static constexpr int32_t stepLength = 1024;
    static constexpr int32_t stepShapeCount = 37;

    // The first call makes them, for which hosts wait.
    static const RSignalGeneratorShapes& Get();
    // Empty when there is no such shape.
    static RString GetStepShapeName(int32_t type) noexcept;

    std::array<std::array<float, cycleLength>, REnumCount<RSignalGeneratorShape>> shapes;
    // From the start of the step to its end, between 0 and 1.
    std::array<std::array<float, stepLength>, stepShapeCount> stepShapes;

private:
    RSignalGeneratorShapes();
    void MakeCycles();
    void MakeSteps();
};
