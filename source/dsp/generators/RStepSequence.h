#pragma once

#include <array>
#include <cstdint>

#include "values/RStoreContext.h"

// The steps of a step sequencer, each with its level and its shape.
struct RStepSequence {
    static constexpr int32_t maximalCount = 32;

    // Renders all steps into one cycle of RSignalGeneratorShapes::cycleLength points.
    void RenderSteps(float* cycle, double depth) const noexcept;

    // Stores the steps as a part of the settings of a signal generator.
    void Store(const RStoreContext& context);
    // Stores the steps as a preset of the step sequencer. `withTypes` is false if they aren't those of a
    // signal generator.
    void StorePreset(const RStoreContext& context, bool withTypes);

    RAtomicValue<int32_t> count = 8;                                      // of the steps that are used
    std::array<RAtomicValue<float>, maximalCount> values = MakeValues();  // -1 to 1
    // Indexes into RSignalGeneratorShapes::stepShapes. Hosts can set one more, which plays the last shape.
    std::array<RAtomicValue<int8_t>, maximalCount> types{};
    RAtomicValue<bool> baseLowest = true;  // steps with a shape rise from -1 instead of from 0

private:
    static std::array<RAtomicValue<float>, maximalCount> MakeValues() noexcept {
        std::array<RAtomicValue<float>, maximalCount> alternating;
        for (size_t i = 0; i < alternating.size(); ++i)
            alternating[i] = i % 2 == 0 ? 1.0f : -1.0f;
        return alternating;
    }
    int32_t CountStoredSteps(const RStoreContext& context) const;
    void StoreSteps(const RStoreContext& context, int32_t valueCount, int32_t typeCount);
};
