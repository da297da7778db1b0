#include "gui/editors/envelopes/REnvelopeModel.h"

#include <gtest/gtest.h>

#include <thread>

#include "foundation/RRandom.h"

namespace {

using Kind = REnvelopeModel::Kind;

// Returns a point in a graph of 400 by 200 pixels, whose grid has a line at each tenth.
RGraphPoint At(double x, double y, uint8_t modifiers = RSystemEvent::LeftButton) {
    RGraphPoint at{.x = x, .y = y, .modifiers = modifiers};
    at.pixel = {1 / 400.0, 1 / 200.0};
    at.grid = {std::round(x * 10) / 10, std::round(y * 10) / 10};
    return at;
}

REnvelope MakeEnvelope(std::initializer_list<RPointF> places) {
    REnvelope envelope;
    for (const RPointF place : places)
        envelope.points.push_back({.x = place.x, .y = place.y});
    return envelope;
}

// Grabs what is at `from`, and drags it to `to`.
RGraphHandle Drag(REnvelopeModel& model, const RGraphPoint& from, const RGraphPoint& to) {
    RGraphHandle held = model.Press(from);
    model.Synchronize();
    held = model.Move(held, from, to);
    model.End(held, true);
    model.Synchronize();
    return held;
}

}  // namespace

// The user does random things in random order.
TEST(REnvelopeModelTests, AlwaysLeavesAValidEnvelope) {
    RRandom::SetState(1);
    const auto place = [&] {
        return At(1.2 * RRandom::GetUniform() - 0.1, 1.2 * RRandom::GetUniform() - 0.1);
    };
    for (int32_t round = 0; round < 300; ++round) {
        REnvelope envelope = MakeEnvelope({{0, 0.2}, {0.3, 0.9}, {0.5, 0.5}, {0.5, 0.1}, {1, 0.7}});
        envelope.points.front().flags |= REnvelopePoint::FixedPosition;
        envelope.points.back().flags |= REnvelopePoint::FixedPosition | REnvelopePoint::FixedValue;
        envelope.points[1].flags |= REnvelopePoint::Locked;
        envelope.points[2].type = static_cast<REnvelopeCurveType>(round % 12);
        envelope.snapToGridX = RRandom::GetIndex(3) == 0;
        envelope.drawingMode = RRandom::GetIndex(5) == 0;
        REnvelopeModel model(envelope);
        model.minimalPointCount = 3;
        model.maximalPointCount = 12;
        for (int32_t gesture = 0; gesture < 20; ++gesture) {
            constexpr uint8_t buttons[] = {RSystemEvent::LeftButton, RSystemEvent::MiddleButton,
                                           RSystemEvent::RightButton};
            constexpr uint8_t keys[] = {0, 0, RSystemEvent::Shift, RSystemEvent::Control};
            const auto modifiers =
                static_cast<uint8_t>(buttons[RRandom::GetIndex(3)] | keys[RRandom::GetIndex(4)]);
            RGraphPoint at = place();
            if (RRandom::GetIndex(2) == 0) {
                const auto& target = model.GetEnvelope().points[static_cast<size_t>(RRandom::GetIndex(3))];
                at = At(target.x, target.y);
            }
            at.isDoubleClick = RRandom::GetIndex(4) == 0;
            at.modifiers = modifiers;
            RGraphHandle held = model.Press(at);
            model.Synchronize();
            for (int32_t step = 0; held && step < 5; ++step) {
                RGraphPoint to = place();
                to.modifiers = modifiers;
                held = model.Move(held, at, to);
                at = to;
                model.Synchronize();
            }
            model.End(held, RRandom::GetIndex(2) == 0);
            model.OnWheel(at, RRandom::GetIndex(5) - 2);
            model.Synchronize();

            double previous = 0;
            for (const REnvelopePoint& point : envelope.points) {
                ASSERT_TRUE(previous <= point.x && point.x <= 1) << round << " " << gesture;
                ASSERT_TRUE(0 <= point.y && point.y <= 1);
                for (const double amount :
                     {point.c + 1, point.cx + 1, 2 * point.smoothX1, 2 * point.smoothX2})
                    ASSERT_TRUE(0 <= amount && amount <= 2);
                previous = point.x;
            }
            ASSERT_LE(envelope.points.size(), 12u);
            ASSERT_GE(envelope.points.size(), 3u);
            const auto isLocked = [](const REnvelopePoint& point) {
                return point.Has(REnvelopePoint::Locked) && point.x == 0.3 && point.y == 0.9;
            };
            ASSERT_TRUE(std::any_of(envelope.points.begin(), envelope.points.end(), isLocked));
            ASSERT_EQ(envelope.points.back().y, 0.7);
        }
    }
}

// Even points that were deleted, because there was no room for all of them at the edge, must come back.
TEST(REnvelopeModelTests, PointsThatADragHasPushedTogetherReturnWithIt) {
    const REnvelope before = MakeEnvelope({{0.1, 0.1}, {0.3, 0.3}, {0.5, 0.5}, {0.7, 0.7}});
    for (const double grip : {0.3, 0.4}) {  // on a point, and on a line
        REnvelope envelope = before;
        REnvelopeModel model(envelope);
        model.Select(true);
        RGraphPoint from = At(grip, grip);
        RGraphHandle held = model.Press(from);
        for (const RPointF place : {RPointF{0, 0}, {0.4, 1}, {1, 0.2}, {grip, grip}, {grip, grip}}) {
            const RGraphPoint to = At(place.x, place.y);
            held = model.Move(held, from, to);
            from = to;
            model.Synchronize();
            ASSERT_TRUE(held);
            if (held.kind == Kind::Breakpoint) {
                EXPECT_NEAR(envelope.points[static_cast<size_t>(held.index)].x, place.x, 1e-9);
            }
        }
        ASSERT_EQ(envelope.points.size(), 4u);
        for (size_t point = 0; point < 4; ++point) {
            EXPECT_NEAR(envelope.points[point].x, before.points[point].x, 1e-9) << point;
            EXPECT_NEAR(envelope.points[point].y, before.points[point].y, 1e-9) << point;
        }
    }
}

TEST(REnvelopeModelTests, ChangesByOthersAreKept) {
    REnvelope envelope = MakeEnvelope({{0, 0}, {0.5, 0.5}, {1, 1}});
    RLock lock;
    REnvelopeModel model(envelope, &lock);
    RGraphHandle held = model.Press(At(0.5, 0.5));
    held = model.Move(held, At(0.5, 0.5), At(0.6, 0.8));
    EXPECT_EQ(model.Synchronize(), RGraphModel::Change::Own);
    EXPECT_EQ(envelope.points[1].y, 0.8);

    envelope = MakeEnvelope({{0, 0.25}});  // loaded by a preset, for instance
    const REnvelope loaded = envelope;
    model.Move(held, At(0.6, 0.8), At(0.7, 0.9));
    EXPECT_EQ(model.Synchronize(), RGraphModel::Change::External);
    EXPECT_EQ(envelope, loaded);
    EXPECT_EQ(model.GetEnvelope(), loaded);
    EXPECT_EQ(model.Synchronize(), RGraphModel::Change::None);
}

TEST(REnvelopeModelTests, TwoThreadsChangeAnEnvelope) {
    constexpr int32_t count = 2000;
    REnvelope envelope = MakeEnvelope({{0, 0}, {0.5, 0.5}, {1, 1}});
    RLock lock;
    REnvelopeModel model(envelope, &lock);
    std::thread other([&] {
        for (int32_t change = 0; change < count; ++change) {
            const RSynchronizerLock guard(lock);
            ++envelope.overrideUnitsX;
        }
    });
    for (int32_t own = 0; own < count;) {
        const RGraphPoint at = At(0.5, model.GetEnvelope().points[1].y);
        model.Move(model.Press(at), at, At(0.5, own % 2 ? 0.25 : 0.75));
        own += model.Synchronize() == RGraphModel::Change::Own;
    }
    other.join();
    model.Synchronize();
    EXPECT_EQ(envelope.overrideUnitsX, count);
    EXPECT_EQ(envelope, model.GetEnvelope());
}

// The handle of a curve must be where the user has dragged it, or at least move in the same direction.
TEST(REnvelopeModelTests, CurvesFollowTheirHandles) {
    for (const REnvelopeCurveType type :
         {REnvelopeCurveType::Mode1, REnvelopeCurveType::Mode2, REnvelopeCurveType::Mode3,
          REnvelopeCurveType::Free1, REnvelopeCurveType::Stairs, REnvelopeCurveType::Sines})
        for (const double end : {0.9, 0.1, 0.5}) {
            SCOPED_TRACE(testing::Message() << static_cast<int32_t>(type) << " to " << end);
            REnvelope envelope = MakeEnvelope({{0, 0.5}, {1, end}});
            envelope.points[0].type = type;
            REnvelopeModel model(envelope);
            const RPointF before = model.GetCurvaturePosition(0);
            const double up = end == 0.5 ? 0 : 0.05;  // a level line has no curvature
            const RGraphPoint from = At(before.x, before.y), to = At(before.x + 0.05, before.y + up);
            ASSERT_EQ(model.Find(from).kind, Kind::Curvature);
            Drag(model, from, to);
            const RPointF after = model.GetCurvaturePosition(0);
            if (end == 0.5)
                EXPECT_TRUE(std::isfinite(envelope.points[0].c));
            else if (!RGetEnvelopeCurveInfo(type).hasHandleOnCurve)
                EXPECT_NEAR(after.y, to.y, 1e-9);
            else
                EXPECT_GT(after.y, before.y);
            EXPECT_NEAR(after.x, type == REnvelopeCurveType::Free1 ? to.x : before.x, 1e-9);
        }
}

TEST(REnvelopeModelTests, ADrawnStrokeBecomesTheCurve) {
    const auto hand = [](double x) { return x < 0.5 ? 0.2 + x : 0.5 + 0.3 * std::sin(20 * x); };
    for (const bool isBackwards : {false, true}) {
        REnvelope envelope = MakeEnvelope({{0, 0}, {0.33, 1}, {0.4, 0}, {0.77, 1}, {1, 0}});
        REnvelopeModel model(envelope);
        const auto get = [&](int32_t step) {
            const double x = (isBackwards ? 400 - step : step) / 400.0;
            return At(x, hand(x), RSystemEvent::MiddleButton);
        };
        RGraphHandle pen = model.Press(get(0));
        for (int32_t step = 4; step <= 400; step += 4)
            pen = model.Move(pen, get(step - 4), get(step));
        model.Synchronize();
        for (double x = 0.02; x < 0.98; x += 0.001)
            if (std::abs(x - 0.5) > 0.02) {
                EXPECT_NEAR(model.GetComputer().GetValue(x), hand(x), 0.01) << x;
            }
        // The straight half needs no points between its ends.
        EXPECT_LE(std::count_if(envelope.points.begin(), envelope.points.end(),
                                [](const REnvelopePoint& point) { return point.x > 0.05 && point.x < 0.45; }),
                  2);
    }
}

TEST(REnvelopeModelTests, FindsTheNearestPointOrLine) {
    REnvelope envelope = MakeEnvelope({{0.2, 0.5}, {0.25, 0.5}, {0.8, 0.5}});
    REnvelopeModel model(envelope);
    const auto find = [&](double x, double y) {
        const RGraphHandle found = model.Find(At(x, y));
        return std::pair(found.kind, found.index);
    };
    using Found = std::pair<int32_t, int32_t>;
    EXPECT_EQ(find(0.2 + 4 / 400.0, 0.5), Found(Kind::Breakpoint, 0));
    EXPECT_EQ(find(0.8 + 7 / 400.0, 0.5), Found(Kind::Corner, 2));
    EXPECT_EQ(find(0.8 + 10 / 400.0, 0.5), Found(Kind::Frame, 0));
    EXPECT_EQ(find(0.24, 0.51), Found(Kind::Breakpoint, 1));
    EXPECT_EQ(find(0.6, 0.505), Found(Kind::Line, 1));
}
