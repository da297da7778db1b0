// Setting a parameter, compared with storing a number that other threads may read. Modulators do this up to
// 500,000 times per second. The counters are the nanoseconds for each.

#include <array>
#include <atomic>
#include <memory>
#include <vector>

#include "Compare.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "plugin/RAudioPlugin.h"
#include "plugin/effects/RPlugin.h"
#include "plugin/parameters/RModulationParameters.h"

namespace {

// Has as many parameters as the product, nearly all of them those of an effect.
class Effect final : public RPlugin {
public:
    Effect() {
        for (RPluginParameter& gain : gains) {
            gain = {.name = "Gain", .value = RParameterValue::MakeFloat(0, 1, 0, &RUnit::SqrtVolume)};
            list.push_back(&gain);
        }
        description.parameters = list;
    }

private:
    std::array<RPluginParameter, 1071> gains;
    std::vector<RPluginParameter*> list;
};

class Carrier final : public RAudioPlugin {
public:
    Carrier() {
        parameters.AddEffect(effect, dataLock, "Band 1");
        parameters.Add(RMakeShapeParameters(generator, dataLock, "Shape"));
        InitProcessing();
    }

    void Process(const float* const*, float* const*, int32_t) override {}

    using RAudioPlugin::dataLock;

private:
    Effect effect;
    RSignalGenerator generator;
};

constexpr int32_t targetCount = 16;

template <class Set>
void CompareSet(benchmark::State& run, int32_t first, int32_t step, const Set& set) {
    const auto plugin = std::make_unique<Carrier>();
    std::array<std::atomic<double>, targetCount> numbers{};
    double value = 0;
    const RSynchronizerLock guard(plugin->dataLock);  // as the audio thread does
    Compare(
        run, "store",
        [&] {
            value = value < 1 ? value + 0.001 : 0;
            for (int32_t target = 0; target < targetCount; ++target)
                set(*plugin, first + target * step, value);
        },
        [&] {
            value = value < 1 ? value + 0.001 : 0;
            for (std::atomic<double>& number : numbers)
                number.store(value, std::memory_order_relaxed);
        },
        targetCount);
}

void ModulateParameter(benchmark::State& run) {
    CompareSet(run, 0, 67,
               [](Carrier& plugin, int32_t index, double value) { plugin.ModulateParameter(index, value); });
}
BENCHMARK(ModulateParameter);

void SetParameter(benchmark::State& run) {
    CompareSet(run, 0, 67,
               [](Carrier& plugin, int32_t index, double value) { plugin.SetParameter(index, value); });
}
BENCHMARK(SetParameter);

void ModulateAnotherShape(benchmark::State& run) {
    CompareSet(run, 1071, 0,
               [](Carrier& plugin, int32_t index, double value) { plugin.ModulateParameter(index, value); });
}
BENCHMARK(ModulateAnotherShape);

}  // namespace
