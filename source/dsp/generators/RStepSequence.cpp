#include "dsp/generators/RStepSequence.h"

#include <algorithm>
#include <span>

#include "dsp/RStoreLimited.h"
#include "dsp/generators/RSignalGeneratorShapes.h"

void RStepSequence::RenderSteps(float* cycle, double depth) const noexcept {
    using Shapes = RSignalGeneratorShapes;
    const int32_t usedCount = count;  // the user may change it meanwhile
    int32_t start = 0;
    for (int32_t step = 0; step < usedCount; ++step) {
        const int32_t end = Shapes::cycleLength * (step + 1) / usedCount;
        const int32_t length = end - start;
        const double level = values[step] * depth;
        float* const points = cycle + start;
        start = end;
        if (types[step] == 0) {
            std::fill_n(points, length, static_cast<float>(level));
            continue;
        }
        const int32_t type = std::clamp<int32_t>(types[step], 0, Shapes::stepShapeCount - 1);
        const auto& shape = Shapes::Get().stepShapes[type];
        const double height = baseLowest ? level + 1 : level;
        const float base = baseLowest ? -1.0f : 0.0f;
        for (int32_t i = 0; i < length; ++i)
            points[i] = static_cast<float>(shape[Shapes::stepLength * i / length] * height) + base;
    }
}

void RStepSequence::Store(const RStoreContext& context) {
    RStoreLimited(context, "StepItemCount", count, 1, maximalCount);
    context.Store("StepBaseLowest", baseLowest, true);
    const int32_t storedCount = CountStoredSteps(context);
    StoreSteps(context, storedCount, storedCount);
}

void RStepSequence::StorePreset(const RStoreContext& context, bool withTypes) {
    RStoreLimited(context, "Count", count, 2, maximalCount);
    StoreSteps(context, maximalCount, withTypes ? count.Get() : 0);
}

// Returns how many steps a file contains. Hosts also see the steps that aren't in use, so these are stored as
// well, up to the last one that differs from the default.
int32_t RStepSequence::CountStoredSteps(const RStoreContext& context) const {
    const auto defaultValues = MakeValues();
    const auto isStored = [&](int32_t step) {
        if (!context.saving)
            return context.item->FindAttribute("Item" + RString::FromInteger(step)) != nullptr;
        return values[step] != defaultValues[step] || types[step] != 0;
    };
    int32_t end = maximalCount;
    while (end > count && !isStored(end - 1))
        --end;
    return end;
}

void RStepSequence::StoreSteps(const RStoreContext& context, int32_t valueCount, int32_t typeCount) {
    std::array<float, maximalCount> storedValues;
    std::ranges::copy(values, storedValues.begin());
    context.StoreFloatArray(std::span(storedValues).first(valueCount), "Item");
    std::array<int8_t, maximalCount> storedTypes;
    std::ranges::copy(types, storedTypes.begin());
    context.StoreByteArray(std::span(storedTypes).first(typeCount), "Types", 0, false);
    if (context.saving) return;
    for (int32_t i = 0; i < maximalCount; ++i) {
        values[i] = std::clamp(storedValues[i], -1.0f, 1.0f);
        types[i] = std::clamp<int8_t>(storedTypes[i], 0, RSignalGeneratorShapes::stepShapeCount);
    }
}
