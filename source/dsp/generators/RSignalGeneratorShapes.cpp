#include "dsp/generators/RSignalGeneratorShapes.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <numbers>

namespace {

using std::numbers::pi;
using Cycle = std::array<float, RSignalGeneratorShapes::cycleLength>;
constexpr int32_t quarter = RSignalGeneratorShapes::cycleLength / 4;

// A cycle that rises, falls, and does the same below zero. `value` gives the rise for 0 to 1.
template <class GetValue>
void FillSymmetric(Cycle& cycle, GetValue value) {
    for (int32_t i = 0; i <= quarter; ++i) {
        const auto rise = static_cast<float>(value(i / static_cast<double>(quarter)));
        cycle[i] = cycle[2 * quarter - i] = rise;
        cycle[2 * quarter + i] = cycle[(4 * quarter - i) % cycle.size()] = -rise;
    }
    cycle[0] = cycle[2 * quarter] = 0;
}

void FillSinePower(Cycle& cycle, double exponent) {
    FillSymmetric(cycle, [=](double x) { return std::pow(std::sin(x * pi / 2), exponent); });
}

// `value` gets the angle, 0 to 2 pi.
template <class GetValue>
void FillByAngle(Cycle& cycle, GetValue value) {
    for (size_t i = 0; i < cycle.size(); ++i)
        cycle[i] =
            static_cast<float>(value(2 * pi * static_cast<double>(i) / static_cast<double>(cycle.size())));
}

// Its partials do not end where they began, so the cycle is faded at both ends.
void FillDisharmonics(Cycle& cycle) {
    FillByAngle(cycle, [](double x) {
        return 0.3 * std::sin(x) + 0.2 * (std::sin(1.1 * x) + std::sin(1.2 * x) + std::sin(1.3 * x)) +
               0.1 * std::sin(1.4 * x);
    });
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

// The courses of a step. u runs from 0 to 1.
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
    return std::pow(0.5 + 0.5 * std::sin(pi * u), 8);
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
// Several rises in a row, each higher than the one before.
template <int32_t count, int32_t numerator, int32_t denominator>
double Wobble(double u) {
    return Power<numerator, denominator>(std::fmod(count * u, 1)) * (0.8 + 0.2 * u);
}

struct StepShape {
    const char* name;
    double (*value)(double u);
    bool mirrored = false;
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
    {"Wobble 2", Wobble<2, 8, 5>},
    {"Wobble 3", Wobble<3, 8, 5>},
    {"Wobble 4", Wobble<4, 8, 5>},
    {"Wobble 1", Power<5, 8>},
    {"Wobble 2", Wobble<2, 5, 8>},
    {"Wobble 3", Wobble<3, 5, 8>},
    {"Wobble 4", Wobble<4, 5, 8>},
    {"Wobble 1 mirror", Power<8, 5>, true},
    {"Wobble 2 mirror", Wobble<2, 8, 5>, true},
    {"Wobble 3 mirror", Wobble<3, 8, 5>, true},
    {"Wobble 4 mirror", Wobble<4, 8, 5>, true},
    {"Wobble 1 mirror", Power<5, 8>, true},
    {"Wobble 2 mirror", Wobble<2, 5, 8>, true},
    {"Wobble 3 mirror", Wobble<3, 5, 8>, true},
    {"Wobble 4 mirror", Wobble<4, 5, 8>, true},
};
static_assert(std::size(stepShapeList) == RSignalGeneratorShapes::stepShapeCount);

}  // namespace

RSignalGeneratorShapes::RSignalGeneratorShapes() {
    using enum RSignalGeneratorShape;
    const auto cycle = [this](RSignalGeneratorShape shape) -> Cycle& {
        return shapes[static_cast<size_t>(shape)];
    };
    FillSymmetric(cycle(Exponential), [](double x) { return std::pow(x, 4); });
    FillSymmetric(cycle(Triangle), [](double x) { return x; });
    FillSinePower(cycle(SinePower8), 8);
    FillSinePower(cycle(SinePower4), 4);
    FillSinePower(cycle(SineSquare), 2);
    FillSinePower(cycle(Sine), 1);
    const auto harmonics = [](double x) {
        return 0.5 * std::sin(x) + 0.3 * std::sin(2 * x) + 0.1 * std::sin(4 * x);
    };
    FillByAngle(cycle(Harmonics), harmonics);
    FillByAngle(cycle(MoreHarmonics),
                [&](double x) { return harmonics(x) + 0.05 * std::sin(8 * x) + 0.02 * std::sin(16 * x); });
    FillDisharmonics(cycle(Disharmonics));
    FillSinePower(cycle(SineSquareRoot), 0.5);
    FillSinePower(cycle(SineFourthRoot), 0.2);  // not quite a fourth root; settings rely on how it sounds
    FillRectangle(cycle(Rectangle));
    FillByAngle(cycle(Saw), [](double x) { return 1 - x / (2 * pi); });
    FillByAngle(cycle(FullSaw), [](double x) { return 1 - x / pi; });
    FillNoise(cycle(Noise));
    FillMess(cycle(Mess));

    for (size_t type = 0; type < stepShapes.size(); ++type) {
        const StepShape& shape = stepShapeList[type];
        for (int32_t i = 0; i < stepLength; ++i) {
            const int32_t point = shape.mirrored ? stepLength - 1 - i : i;
            stepShapes[type][i] = static_cast<float>(shape.value(point / (stepLength - 1.0)));
        }
    }
}

const RSignalGeneratorShapes& RSignalGeneratorShapes::Get() {
    static const RSignalGeneratorShapes made;
    return made;
}

RString RSignalGeneratorShapes::GetStepShapeName(int32_t type) noexcept {
    return type >= 0 && type < stepShapeCount ? RString::FromStaticText(stepShapeList[type].name) : RString();
}
