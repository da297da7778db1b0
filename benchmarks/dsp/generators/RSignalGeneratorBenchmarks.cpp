// Computes the table of a signal generator in each mode and with each operation. Automation does this while
// audio is running. The rival computes as many sines with the C library as the table has points.
#include "dsp/generators/RSignalGenerator.h"

#include <cmath>
#include <vector>

#include "Compare.h"
#include "vector/dispatch/RVecDispatch.h"

namespace {

using Generator = RSignalGenerator;

// Registers a benchmark for each way to set up a signal generator. A Mode pairs the name of a
// benchmark with a function that changes a fresh generator, and ComputeTable applies it before it
// times the generator against plain sines. The tables of modes are registered while static
// variables are initialized, so they are known before main starts.
struct Mode {
    const char* name;
    void (*set)(Generator& generator);
};

// The lambdas capture nothing, so they convert to plain function pointers and the table can be
// constexpr.
constexpr Mode layers[] = {
    {"shape", [](Generator& generator) { generator.shapePosition = 5.5; }},
    {"curve", [](Generator& generator) { generator.envelopeDepth = 0.9; }},
    {"steps",
     [](Generator& generator) {
         generator.stepDepth = 0.9;
         generator.steps.types.fill(11);
     }},
    {"sample",
     [](Generator& generator) {
         generator.customSample.assign(Generator::tableLength, 0.5f);
         generator.customSampleDepth = 0.5;
     }},
};
constexpr Mode operations[] = {
    {"phase", [](Generator& generator) { generator.operations.phase = 0.3; }},
    {"skew", [](Generator& generator) { generator.operations.skew = 0.3; }},
    {"full skew", [](Generator& generator) { generator.operations.fullSkew = 0.3; }},
    {"halve", [](Generator& generator) { generator.operations.halve = 0.3; }},
    {"added harmonics",
     [](Generator& generator) {
         generator.operations.harmonics.fill(0.3);
         generator.operations.harmonicPhases.fill(0.1);
     }},
    {"curve in time", [](Generator& generator) { generator.operations.transformEnable = true; }},
    {"curve of values", [](Generator& generator) { generator.operations.amplitudeTransformEnable = true; }},
    {"smoothness 11 %", [](Generator& generator) { generator.smoothness = 0.11; }},
    {"smoothness 100 %", [](Generator& generator) { generator.smoothness = 1; }},
};
constexpr Mode whole[] = {
    {"all of these",
     [](Generator& generator) {
         // Goes through the tables above, so a new entry there is included here too. Where two
         // entries set the same value, the later one wins: the smoothness ends at 1, not 0.11.
         for (const Mode& layer : layers)
             layer.set(generator);
         for (const Mode& operation : operations)
             operation.set(generator);
     }},
    {"sum of 256 harmonics",
     [](Generator& generator) {
         generator.mode = RSignalGeneratorMode::Harmonics;
         generator.harmonics.count = 256;
     }},
};

void ComputeTable(benchmark::State& run, const Mode& mode) {
    // A new generator for each benchmark, so that the modes don't add up.
    Generator generator;
    mode.set(generator);
    std::vector<float> sines(Generator::tableLength);
    // No number of units is given, so the counters are nanoseconds for a whole table, not for a
    // point.
    Compare(
        run, "sines", [&] { generator.ComputeTable(); },
        [&] {
            for (size_t i = 0; i < sines.size(); ++i)
                sines[i] = static_cast<float>(std::sin(static_cast<double>(i) * 0.00077));
        });
}

// The length is deduced from the array, so new entries need no change here. The result is always
// true, so that calls can be chained in an initializer.
template <size_t count>
bool Register(const Mode (&modes)[count]) {
    for (const Mode& mode : modes)
        benchmark::RegisterBenchmark(mode.name, ComputeTable, mode);
    return true;
}

// The comma makes the choice of vector functions come first. As each call returns true, && goes on
// to the next table.
const bool registered = (RVecDispatchInitAuto(), Register(layers) && Register(operations) && Register(whole));

}  // namespace
