#include "dsp/generators/RSignalGeneratorShapes.h"

#include <gtest/gtest.h>

#include "foundation/texts/RString.h"

using Shapes = RSignalGeneratorShapes;

TEST(RSignalGeneratorShapes, WaveformsHaveTheirShapes) {
    using enum RSignalGeneratorShape;
    const struct {
        RSignalGeneratorShape shape;
        int32_t point;
        double value;
    } cases[] = {
        {Sine, 0, 0},
        {Sine, 2'048, 1},
        {Sine, 5'120, -0.70710678},
        {Triangle, 1'024, 0.5},
        {Triangle, 7'168, -0.5},
        {Exponential, 3'072, 0.0625},
        {SinePower8, 1'024, 0.0625},
        {SinePower4, 3'072, 0.25},
        {SineSquare, 5'120, -0.5},
        {SineSquareRoot, 1'024, 0.84089642},
        {SineFourthRoot, 1'024, 0.93303299},
        {Harmonics, 1'024, 0.35355339 + 0.3},
        {MoreHarmonics, 256, 0.5 * 0.19509032 + 0.3 * 0.38268343 + 0.1 * 0.70710678 + 0.05},
        {Disharmonics, 0, 0},
        {Disharmonics, 4'096, 0.2 * (-0.30901699 - 0.58778525 - 0.80901699) - 0.1 * 0.95105652},
        {Rectangle, 2, 2.0 / 15},
        {Rectangle, 100, 1},
        {Rectangle, 4'095, 0},
        {Rectangle, 5'000, -1},
        {Saw, 8'191, 1.0 / 8'192},
        {FullSaw, 6'144, -0.5},
        {Noise, 0, 38 * 2.0 / 32'767 - 1},
        {Noise, 1, 7'719 * 2.0 / 32'767 - 1},
        {Mess, 0, -0.920188},
    };
    for (const auto& [shape, point, value] : cases)
        EXPECT_NEAR(value, Shapes::Get().shapes[static_cast<size_t>(shape)][point], 1e-6)
            << RGetEnumName(shape).ConvertToUTF8() << " " << point;
}

TEST(RSignalGeneratorShapes, StepsHaveTheirShapes) {
    const struct {
        const char* name;
        int32_t type;
        double start, quarter, end;
    } cases[] = {
        {"Default", 0, 1, 1, 1},
        {"Linear up", 1, 0, 0.25, 1},
        {"Linear down", 2, 1, 0.75, 0},
        {"Sqr up", 3, 0, 0.0625, 1},
        {"4th down", 6, 1, 0.31640625, 0},
        {"SqrRoot up", 7, 0, 0.5, 1},
        {"1/4th down", 10, 1, 0.93060486, 0},
        {"Sine up", 11, 0, 0.14644661, 1},
        {"Step right smooth", 14, 0.00390625, 0.28189117, 0.00390625},
        {"Step left", 15, 0, 0, 1},
        {"Step right", 16, 1, 1, 0},
        {"Saw", 17, 0, 0.5, 0},
        {"Saw down", 18, 1, 0.5, 1},
        {"Sine saw down", 20, 1, 0.5, 1},
        {"Wobble 1", 21, 0, 0.10881882, 1},
        {"Wobble 3", 23, 0, 0.53616, 0},
        {"Wobble 2", 26, 0, 0.55086, 0},
        {"Wobble 1 mirror", 33, 1, 0.83542, 0},
        {"Wobble 4 mirror", 36, 0, 0.95, 0},
        {"", 37, 0, 0, 0},
    };
    for (const auto& [name, type, start, quarter, end] : cases) {
        EXPECT_EQ(RString::FromStaticText(name), Shapes::GetStepShapeName(type));
        if (type == Shapes::stepShapeCount) continue;
        const auto& course = Shapes::Get().stepShapes[type];
        EXPECT_NEAR(start, course.front(), 1e-6) << name;
        EXPECT_NEAR(quarter, course[256], 0.006) << name;  // interpolated between two points
        EXPECT_NEAR(end, course.back(), 1e-6) << name;
    }
}
