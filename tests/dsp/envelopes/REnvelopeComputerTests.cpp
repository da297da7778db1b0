#include "dsp/envelopes/REnvelopeComputer.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <numbers>
#include <random>
#include <vector>

#include "AllocationCount.h"
#include "foundation/RException.h"

using enum REnvelopeCurveType;

namespace {

REnvelopePoint MakePoint(double x, double y, REnvelopeCurveType type = Mode2, double c = 0, double cx = 0) {
    REnvelopePoint point;
    point.x = x;
    point.y = y;
    point.type = type;
    point.c = c;
    point.cx = cx;
    return point;
}

REnvelopeComputer Build(const std::vector<REnvelopePoint>& points) {
    REnvelope envelope;
    envelope.points = points;
    REnvelopeComputer computer;
    computer.BuildFromPoints(envelope);
    return computer;
}

double GetSlopeAt(REnvelopeComputer& computer, double x, double distance) {
    return (computer.GetValue(x + distance) - computer.GetValue(x)) / distance;
}

// Points with every type of curve, with jumps, flat parts and rounded corners.
std::vector<REnvelopePoint> MakeRandomPoints(std::mt19937& random) {
    const auto pick = [&](double low, double high) {
        return std::uniform_real_distribution(low, high)(random);
    };
    std::vector<REnvelopePoint> points;
    double x = pick(-1, 1);
    for (int count = static_cast<int>(pick(1, 12)); count > 0; --count) {
        REnvelopePoint point = MakePoint(x, pick(-1, 1), static_cast<REnvelopeCurveType>(random() % 12),
                                         pick(-1, 1), pick(-1, 1));
        if (random() % 4 == 0 && !points.empty()) point.y = points.back().y;
        if (random() % 2 == 0) point.smoothX1 = pick(0, 1);
        if (random() % 2 == 0) point.smoothX2 = pick(0, 1);
        point.flags = static_cast<uint8_t>(random() & 0x0C);
        point.smoothingType = static_cast<REnvelopeSmoothingType>(random() % 2);
        points.push_back(point);
        if (random() % 5 != 0) x += pick(0, 1);
    }
    return points;
}

}  // namespace

TEST(REnvelopeComputer, GivesEveryCurveItsShape) {
    const double roundness = std::exp(2.7);
    const struct {
        REnvelopeCurveType type;
        double c;
        double cx;
        double (*shape)(double t, double roundness);
    } cases[] = {
        {Mode1, 0, 0, [](double t, double) { return t; }},
        {Mode1, 1, 0, [](double t, double) { return t * t; }},
        {Mode1, -1, 0, [](double t, double) { return 1 - (1 - t) * (1 - t); }},
        {Mode2, 0, 0, [](double t, double) { return t; }},
        {Mode2, 1, 0, [](double t, double) { return std::pow(t, 4); }},
        {Mode2, -1, 0, [](double t, double) { return 1 - std::pow(1 - t, 4); }},
        {Mode2, 0.5, 1, [](double t, double) { return (t + std::pow(t, 4)) / 2; }},
        {Mode3, 0, 0, [](double t, double) { return t; }},
        {Mode3, 0.9, 0, [](double t, double r) { return 1 - std::pow(1 - std::pow(t, r), 1 / r); }},
        {Free1, 0, 0, [](double t, double) { return t; }},
        {Free1, 0.5, 0, [](double t, double) { return 1.5 * t - 0.5 * t * t; }},
        {Free1, 0.2, 1,
         [](double t, double) {
             return 1.2 * (1 - std::sqrt(1 - t)) - 0.2 * std::pow(1 - std::sqrt(1 - t), 2);
         }},
        {Free1, 0.2, -1, [](double t, double) { return 1.2 * std::sqrt(t) - 0.2 * t; }},
        {Double1, 0, 0, [](double t, double) { return t; }},
        {Double1, 1, 0,
         [](double t, double) { return t < 0.5 ? std::pow(2 * t, 4) / 2 : 1 - std::pow(2 - 2 * t, 4) / 2; }},
        {Stairs, 0.1, 0, [](double, double) { return 0.0; }},
        {Stairs, 0.25, 0, [](double t, double) { return std::floor(4 * t) / 4; }},
        {Pulses, 0.25, 0, [](double t, double) { return std::fmod(4 * t, 1) < 0.5 ? 1.0 : 0.0; }},
        {Pulses, -0.25, 0, [](double t, double) { return std::fmod(4 * t, 1) < 0.5 ? 0.0 : 1.0; }},
        {Saw, 0.25, 0, [](double t, double) { return std::fmod(4 * t, 1); }},
        {Saw, -0.25, 0, [](double t, double) { return 1 - std::fmod(4 * t, 1); }},
        {Triangles, 0.2, 0, [](double t, double) { return 1 - std::abs(std::fmod(5 * t, 2) - 1); }},
        {Triangles, 0, 0, [](double t, double) { return t; }},
        {Sines, 0.2, 0, [](double t, double) { return 0.5 - 0.5 * std::cos(5 * std::numbers::pi * t); }},
        {Sines, -0.125, 0, [](double t, double) { return 0.5 + 0.5 * std::cos(std::numbers::pi * t); }},
    };
    // The last pair of points lies where a long note has them, whose envelope counts in samples.
    for (const auto& [start, end] :
         {std::pair(MakePoint(0, 0), MakePoint(1, 1)), std::pair(MakePoint(-3, 2), MakePoint(0.5, -1)),
          std::pair(MakePoint(4e6, 1), MakePoint(4e6 + 200, 0.5))}) {
        for (const auto& [type, c, cx, shape] : cases) {
            REnvelopeComputer computer = Build({MakePoint(start.x, start.y, type, c, cx), end});
            for (double t = 0.0037; t < 1; t += 0.0141)
                ASSERT_NEAR(computer.GetValue(start.x + t * (end.x - start.x)),
                            start.y + shape(t, roundness) * (end.y - start.y), 1e-7)
                    << RGetEnumName(type).ConvertToUTF8() << " " << c << " " << cx << " at " << t;
            EXPECT_EQ(computer.GetValue(start.x - 1), start.y);
            EXPECT_EQ(computer.GetValue(end.x), end.y);
        }
    }
}

TEST(REnvelopeComputer, HandlesMissingPointsEdgesAndUnknownTypes) {
    REnvelope empty;
    empty.minY = -1;
    empty.maxY = 2;
    REnvelopeComputer computer;
    EXPECT_EQ(computer.GetValue(3), 0);
    computer.BuildFromPoints(empty);
    EXPECT_EQ(computer.GetValue(3), 0.5);
    EXPECT_EQ(Build({MakePoint(3, 0.7)}).GetValue(-9), 0.7);

    // At an edge, the value jumps to where the next curve begins, here at 0.5.
    computer = Build({MakePoint(0, 0), MakePoint(0.5, 0), MakePoint(0.5, 1), MakePoint(1, 1)});
    EXPECT_EQ(computer.GetValue(std::nextafter(0.5, 0)), 0);
    EXPECT_EQ(computer.GetValue(0.5), 1);

    // If a curve cannot be built, the old one stays.
    REnvelope unknown;
    unknown.points = {MakePoint(0, 0, static_cast<REnvelopeCurveType>(12)), MakePoint(1, 1)};
    EXPECT_THROW(computer.BuildFromPoints(unknown), RException);
    EXPECT_EQ(computer.GetValue(0.5), 1);
}

TEST(REnvelopeComputer, AllWaysToReadValuesAgree) {
    std::mt19937 random(1);
    for (int round = 0; round < 300; ++round) {
        const std::vector<REnvelopePoint> points = MakeRandomPoints(random);
        REnvelopeComputer computer = Build(points);
        constexpr double start = -1.23456789;
        constexpr double step = 0.01234567;
        std::vector<double> values(1000);
        std::vector<float> floats(values.size());
        computer.RenderRange(values.data(), start, step, 1000);
        for (int32_t first = 0, count; first < 1000; first += count) {
            count = std::min(1000 - first, static_cast<int32_t>(random() % 200));
            computer.RenderFloatBlock(floats.data() + first, start + first * step, step, count);
        }
        for (int probe = 0; probe < 200; ++probe) {
            const size_t index = random() % values.size();
            const double x = start + static_cast<double>(index) * step;
            const double value = computer.GetValue(x);
            ASSERT_NEAR(value, Build(points).GetValueForward(x), 1e-12) << round;
            ASSERT_NEAR(value, values[index], 1e-6) << round;
            ASSERT_NEAR(value, floats[index], 1e-6 * std::max(1.0, std::abs(value))) << round;
        }
    }
}

TEST(REnvelopeComputer, SmoothCurvesJoinTheirNeighborsWithoutACorner) {
    for (const auto& [before, after] :
         {std::pair(MakePoint(0, 0, Mode1, 0.5), MakePoint(2, 0.2, Double1, -0.7)),
          std::pair(MakePoint(0, 0, Mode2, -1), MakePoint(2, 0.2, Free1, 0.3, 0.4)),
          std::pair(MakePoint(0, 0, Triangles, 0.2), MakePoint(2, 0.2, Sines, 0.2)),
          std::pair(MakePoint(0, 0, Saw, 0.2), MakePoint(2, 0.2, Saw, 0.2))}) {
        REnvelopeComputer computer = Build({before, MakePoint(1, 1, Smooth1), after, MakePoint(3, 1)});
        const double start = before.type == Saw ? 1 - 1e-6 : 1;  // the saw has no slope where it jumps
        EXPECT_NEAR(GetSlopeAt(computer, start, -1e-6), GetSlopeAt(computer, 1, 1e-6), 1e-3);
        EXPECT_NEAR(GetSlopeAt(computer, 2, -1e-6), GetSlopeAt(computer, 2, 1e-6), 1e-3);
        EXPECT_NEAR(computer.GetValue(1), 1, 1e-12);
        EXPECT_NEAR(computer.GetValue(2 - 1e-12), 0.2, 1e-9);
    }

    // The other smooth type has the mean slope of both sides at its points, and a slope of 0 in valleys and
    // at edges.
    REnvelopeComputer computer =
        Build({MakePoint(0, 0, Smooth2), MakePoint(1, 1, Smooth2), MakePoint(2, 3, Smooth2),
               MakePoint(3, 0, Smooth2), MakePoint(4, 1, Smooth2), MakePoint(4 + 1e-10, 0.5, Smooth2),
               MakePoint(5, 0)});
    const double slopes[] = {0, 1.5, -0.5, 0, 0, 0};
    for (int x = 0; x < 5; ++x)
        EXPECT_NEAR(GetSlopeAt(computer, x + (x == 4 ? 1e-9 : 0), 1e-6), slopes[x], 1e-4) << x;
}

TEST(REnvelopeComputer, ASmoothCurveBesideAVerticalOneStaysInBounds) {
    for (const REnvelopePoint& before : {MakePoint(0, 0, Mode3, 0.5), MakePoint(0, 0, Mode3, 1),
                                         MakePoint(0, 0, Free1, -1, 1), MakePoint(0, 0, Saw, 1)}) {
        REnvelopeComputer computer = Build({before, MakePoint(1, 1, Smooth1), MakePoint(2, 0)});
        for (double x = 1; x < 2; x += 0.01)
            ASSERT_LT(std::abs(computer.GetValue(x)), 11) << RGetEnumName(before.type).ConvertToUTF8();
    }
}

TEST(REnvelopeComputer, RoundsCorners) {
    std::vector<REnvelopePoint> points = {MakePoint(0, 0), MakePoint(1, 1), MakePoint(2, 0)};
    points[1].smoothX1 = 1;
    REnvelopeComputer computer = Build(points);
    for (double t = 0; t < 1; t += 0.1)  // a parabola from (0.5, 0.5) by (1, 1) to (1.5, 0.5)
        EXPECT_NEAR(computer.GetValue(0.5 + t), 0.5 + t - t * t, 1e-9);
    EXPECT_NEAR(computer.GetValue(0.4), 0.4, 1e-12);
    EXPECT_NEAR(computer.GetValue(1.6), 0.4, 1e-12);

    // Both kinds of rounding join the curve without a corner, at the positions that their amounts say.
    points = {MakePoint(0, 0, Mode2, 0.5), MakePoint(1, 1, Mode1, 0.8), MakePoint(4, 0.3, Mode1),
              MakePoint(5, 1)};
    for (const auto type : {REnvelopeSmoothingType::Mode1, REnvelopeSmoothingType::Mode2}) {
        for (const int flags : {0, 4, 8, 12}) {
            points[1].flags = static_cast<uint8_t>(flags);
            points[1].smoothX1 = 0.4;
            points[1].smoothX2 = 0.8;
            points[1].smoothingType = type;
            computer = Build(points);
            const double start = 1 - 0.4 * 0.5;
            const double end = 1 + ((flags & 4) ? 0.4 : 0.8) * ((flags & 8) ? 0.5 : 1.5);
            for (const double x : {start, end})
                EXPECT_NEAR(GetSlopeAt(computer, x, -1e-6), GetSlopeAt(computer, x, 1e-6), 1e-4) << flags;
            REnvelopeComputer sharp = Build({points[0], MakePoint(1, 1, Mode1, 0.8), points[2], points[3]});
            EXPECT_EQ(computer.GetValue(start - 1e-9), sharp.GetValue(start - 1e-9));
            EXPECT_NE(computer.GetValue(start + 1e-3), sharp.GetValue(start + 1e-3));
            EXPECT_NE(computer.GetValue(end - 1e-3), sharp.GetValue(end - 1e-3));
            EXPECT_EQ(computer.GetValue(end), sharp.GetValue(end));
        }
    }
}

TEST(REnvelopeComputer, StaysFiniteWhateverItIsGiven) {
    constexpr double infinity = std::numeric_limits<double>::infinity();
    std::mt19937 random(2);
    for (int round = 0; round < 300; ++round) {
        std::vector<REnvelopePoint> points = MakeRandomPoints(random);
        for (REnvelopePoint& point : points) {  // these are not validated
            if (random() % 3 == 0) point.x = -point.x;
            if (random() % 3 == 0) point.smoothX1 = 1e6 * point.c;
            if (random() % 3 == 0) point.c *= 1e9;
        }
        REnvelopeComputer computer = Build(points);
        for (const double x : {-infinity, std::numeric_limits<double>::quiet_NaN(), infinity, 1e50, -1e308})
            ASSERT_TRUE(std::isfinite(computer.GetValue(x))) << x;
        for (const double step : {0.01, 0.0, -0.01, 1e300}) {
            std::vector<float> values(300);
            computer.RenderFloatBlock(values.data(), -1, step, 300);
            for (const float value : values)
                ASSERT_TRUE(std::isfinite(value));
        }
    }
}

// Automation moves the points while sound plays, so that must not allocate.
TEST(REnvelopeComputer, AllocatesOnlyForMorePointsThanBefore) {
    std::mt19937 random;
    REnvelope envelope;
    envelope.points = MakeRandomPoints(random);
    REnvelopeComputer computer;
    computer.BuildFromPoints(envelope);
    const int64_t allocations = allocationCount;
    computer.BuildFromPoints(envelope);
    EXPECT_EQ(allocationCount, allocations);
}

TEST(REnvelopeComputer, FindsWhereItsFinalZerosBegin) {
    EXPECT_EQ(Build({MakePoint(0, 1), MakePoint(1, 0), MakePoint(2, 0)}).GetZeroTailStart(), 1);
    EXPECT_EQ(Build({MakePoint(0, 0), MakePoint(2, 0)}).GetZeroTailStart(), 0);
    EXPECT_GT(Build({MakePoint(0, 1), MakePoint(1, 0), MakePoint(2, 0.5)}).GetZeroTailStart(), 1e300);
}
