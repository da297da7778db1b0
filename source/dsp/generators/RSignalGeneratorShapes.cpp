#include "dsp/generators/RSignalGeneratorShapes.h"

#include <algorithm>
#include <cmath>
#include <complex>
#include <iterator>
#include <numbers>

namespace {

using std::numbers::pi;
using Cycle = std::array<float, RSignalGeneratorShapes::cycleLength>;
constexpr int32_t quarter = RSignalGeneratorShapes::cycleLength / 4;

// Fills a cycle that rises and falls, and then does the same below zero. `value` returns the height at a
// point of the first quarter.
template <class GetValue>
void FillSymmetric(Cycle& cycle, GetValue value) {
    for (int32_t i = 0; i <= quarter; ++i) {
        const auto rise = static_cast<float>(value(i));
        cycle[i] = cycle[2 * quarter - i] = rise;
        cycle[2 * quarter + i] = cycle[(4 * quarter - i) % cycle.size()] = -rise;
    }
    cycle[0] = cycle[2 * quarter] = 0;
}

// Hosts wait for this, and the C library for Windows is slow at sines and powers. So each partial is a
// complex number that is rotated from point to point.
struct Partial {
    double harmonic;
    double level;
};
template <size_t count>
void FillPartials(Cycle& cycle, const Partial (&partials)[count]) {
    std::complex<double> phasors[count], rotations[count];
    for (size_t i = 0; i < count; ++i) {
        phasors[i] = partials[i].level;
        rotations[i] = std::polar(1.0, 2 * pi * partials[i].harmonic / RSignalGeneratorShapes::cycleLength);
    }
    for (float& point : cycle) {
        double sum = 0;
        for (size_t i = 0; i < count; ++i) {
            sum += phasors[i].imag();
            phasors[i] *= rotations[i];
        }
        point = static_cast<float>(sum);
    }
}

// Fades out the ends of a cycle, for partials that don't end where they started.
void FadeEnds(Cycle& cycle) {
    constexpr int32_t fade = 1024;
    for (int32_t i = 0; i < fade; ++i) {
        const float gain = static_cast<float>(i) / (fade - 1);
        cycle[i] *= gain;
        cycle[cycle.size() - 1 - i] *= gain;
    }
}

// A square wave whose edges are a little slanted.
void FillRectangle(Cycle& cycle) {
    constexpr int32_t edge = 15;
    constexpr int32_t half = 2 * quarter;
    for (int32_t i = 0; i < half; ++i) {
        const int32_t distance = std::min({i, half - 1 - i, edge});
        cycle[i] = static_cast<float>(distance) / edge;
        cycle[half + i] = -cycle[i];
    }
}

void FillNoise(Cycle& cycle) {
    uint32_t state = 0;
    for (float& point : cycle) {
        state = state * 214'013 + 2'531'011;
        point = static_cast<float>((state >> 16 & 32'767) * 2.0 / 32'767 - 1);
    }
}

void FillMess(Cycle& cycle) {
    for (uint32_t i = 0; i < cycle.size(); ++i)
        cycle[i] = static_cast<float>((i * 1'111'917'978 ^ 0xccdd1122) % 1'000'000 * 2e-6 - 1);
}

void FillSaw(Cycle& cycle, double height) {
    for (size_t i = 0; i < cycle.size(); ++i)
        cycle[i] =
            static_cast<float>(1 - height * static_cast<double>(i) / static_cast<double>(cycle.size()));
}

double Square(double x) {
    return x * x;
}

// The shapes of a step, as functions of u, which runs from 0 to 1.
double Flat(double) {
    return 1;
}
template <int32_t numerator, int32_t denominator = 1>
double Power(double u) {
    return std::pow(u, static_cast<double>(numerator) / denominator);
}
double Sine(double u) {
    return 0.5 - 0.5 * std::cos(pi * u);
}
double Hump(double u) {
    return Square(Square(Square(0.5 + 0.5 * std::sin(pi * u))));
}
double Jump(double u) {
    return u < 0.5 ? 0 : 1;
}
double Saw(double u) {
    return 1 - std::abs(2 * u - 1);
}
double SawDown(double u) {
    return 1 - Saw(u);
}
double SineSaw(double u) {
    return 0.5 - 0.5 * std::cos(2 * pi * u);
}
double SineSawDown(double u) {
    return 1 - SineSaw(u);
}

struct StepShape {
    const char* name;
    double (*value)(double u);
    bool isMirrored = false;
    int32_t riseCount = 1;  // number of rises in a row, each higher than the one before
};

constexpr StepShape stepShapeList[] = {
    {"Default", Flat},
    {"Linear up", Power<1>},
    {"Linear down", Power<1>, true},
    {"Sqr up", Power<2>},
    {"Sqr down", Power<2>, true},
    {"4th up", Power<4>},
    {"4th down", Power<4>, true},
    {"SqrRoot up", Power<1, 2>},
    {"SqrRoot down", Power<1, 2>, true},
    {"1/4th up", Power<1, 4>},
    {"1/4th down", Power<1, 4>, true},
    {"Sine up", Sine},
    {"Sine down", Sine, true},
    {"Step left smooth", Hump},
    {"Step right smooth", Hump, true},
    {"Step left", Jump},
    {"Step right", Jump, true},
    {"Saw", Saw},
    {"Saw down", SawDown},
    {"Sine saw", SineSaw},
    {"Sine saw down", SineSawDown},
    {"Wobble 1", Power<8, 5>},
    {"Wobble 2", Power<8, 5>, false, 2},
    {"Wobble 3", Power<8, 5>, false, 3},
    {"Wobble 4", Power<8, 5>, false, 4},
    {"Wobble 1", Power<5, 8>},
    {"Wobble 2", Power<5, 8>, false, 2},
    {"Wobble 3", Power<5, 8>, false, 3},
    {"Wobble 4", Power<5, 8>, false, 4},
    {"Wobble 1 mirror", Power<8, 5>, true},
    {"Wobble 2 mirror", Power<8, 5>, true, 2},
    {"Wobble 3 mirror", Power<8, 5>, true, 3},
    {"Wobble 4 mirror", Power<8, 5>, true, 4},
    {"Wobble 1 mirror", Power<5, 8>, true},
    {"Wobble 2 mirror", Power<5, 8>, true, 2},
    {"Wobble 3 mirror", Power<5, 8>, true, 3},
    {"Wobble 4 mirror", Power<5, 8>, true, 4},
};
static_assert(std::size(stepShapeList) == RSignalGeneratorShapes::stepShapeCount);

}  // namespace

RSignalGeneratorShapes::RSignalGeneratorShapes() {
    MakeCycles();
    MakeSteps();
}

void RSignalGeneratorShapes::MakeCycles() {
    using enum RSignalGeneratorShape;
    const auto cycle = [this](RSignalGeneratorShape shape) -> Cycle& {
        return shapes[static_cast<size_t>(shape)];
    };
    const auto line = [](int32_t i) { return i / static_cast<double>(quarter); };
    std::array<double, quarter + 1> sine;
    for (int32_t i = 0; i <= quarter; ++i)
        sine[i] = std::sin(line(i) * pi / 2);

    FillSymmetric(cycle(Exponential), [&](int32_t i) { return Square(Square(line(i))); });
    FillSymmetric(cycle(Triangle), line);
    FillSymmetric(cycle(SinePower8), [&](int32_t i) { return Square(Square(Square(sine[i]))); });
    FillSymmetric(cycle(SinePower4), [&](int32_t i) { return Square(Square(sine[i])); });
    FillSymmetric(cycle(SineSquare), [&](int32_t i) { return Square(sine[i]); });
    FillSymmetric(cycle(Sine), [&](int32_t i) { return sine[i]; });
    FillPartials(cycle(Harmonics), {{1, 0.5}, {2, 0.3}, {4, 0.1}});
    FillPartials(cycle(MoreHarmonics), {{1, 0.5}, {2, 0.3}, {4, 0.1}, {8, 0.05}, {16, 0.02}});
    FillPartials(cycle(Disharmonics), {{1, 0.3}, {1.1, 0.2}, {1.2, 0.2}, {1.3, 0.2}, {1.4, 0.1}});
    FadeEnds(cycle(Disharmonics));
    FillSymmetric(cycle(SineSquareRoot), [&](int32_t i) { return std::sqrt(sine[i]); });
    // Not exactly a fourth root, but stored settings rely on how it sounds.
    FillSymmetric(cycle(SineFourthRoot), [&](int32_t i) { return std::pow(sine[i], 0.2); });
    FillRectangle(cycle(Rectangle));
    FillSaw(cycle(Saw), 1);
    FillSaw(cycle(FullSaw), 2);
    FillNoise(cycle(Noise));
    FillMess(cycle(Mess));
}

void RSignalGeneratorShapes::MakeSteps() {
    constexpr int32_t last = stepLength - 1;
    for (size_t type = 0; type < stepShapes.size(); ++type) {
        const StepShape& shape = stepShapeList[type];
        const StepShape* const original = std::find_if(
            stepShapeList, &shape, [&](const StepShape& other) { return other.value == shape.value; });
        if (original == &shape) {
            for (int32_t i = 0; i < stepLength; ++i)
                stepShapes[type][i] = static_cast<float>(shape.value(i / static_cast<double>(last)));
            continue;
        }
        // Powers are slow, too. So shapes with the same function read the first one backwards or repeatedly.
        const auto& curve = stepShapes[static_cast<size_t>(original - stepShapeList)];
        for (int32_t i = 0; i < stepLength; ++i) {
            const int32_t point = shape.isMirrored ? last - i : i;
            stepShapes[type][i] = shape.riseCount == 1 ? curve[point]
                                                       : curve[shape.riseCount * point % last] *
                                                             (0.8f + 0.2f * static_cast<float>(point) / last);
        }
    }
}

const RSignalGeneratorShapes& RSignalGeneratorShapes::Get() {
    static const RSignalGeneratorShapes instance;
    return instance;
}

RString RSignalGeneratorShapes::GetStepShapeName(int32_t type) noexcept {
    return type >= 0 && type < stepShapeCount ? RString::FromStaticText(stepShapeList[type].name) : RString();
}
