#include <gtest/gtest.h>

#include "dsp/generators/RStepSequence.h"
#include "gui/editors/envelopes/REnvelopeModel.h"

namespace {

using Point = REnvelopePoint;
using Indices = REnvelopeModel::Indices;

REnvelope MakeEnvelope(std::initializer_list<RPointF> positions) {
    REnvelope envelope;
    for (const RPointF position : positions)
        envelope.points.push_back({.x = position.x, .y = position.y});
    return envelope;
}

std::vector<double> GetPositions(const REnvelope& envelope) {
    std::vector<double> positions;
    for (const Point& point : envelope.points)
        positions.push_back(point.x);
    return positions;
}

double GetValue(const REnvelope& envelope, double x) {
    REnvelopeComputer computer;
    computer.BuildFromPoints(envelope);
    return computer.GetValue(x);
}

}  // namespace

TEST(REnvelopeCommandsTests, CommandsChangeOnlyTheirPoints) {
    using Command = std::function<void(REnvelopeModel&, Indices&)>;
    struct Case {
        const char* name;
        Indices indices;
        Command command;
        std::vector<double> positions;
        Indices after;
    };
    const Case cases[] = {
        {"all", {0, 1, 2, 3}, &REnvelopeModel::Distribute, {0, 1.0 / 3, 2.0 / 3, 1}, {0, 1, 2, 3}},
        // The second point moves beyond the third one.
        {"apart", {0, 1, 3}, &REnvelopeModel::Distribute, {0, 0.2, 0.5, 1}, {0, 2, 3}},
        {"two", {0, 3}, &REnvelopeModel::Distribute, {0, 0.1, 0.2, 1}, {0, 3}},
        {"deleted", {1, 2}, &REnvelopeModel::Delete, {0, 1}, {}},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.name);
        REnvelope envelope = MakeEnvelope({{0, 0}, {0.1, 0.5}, {0.2, 0.7}, {1, 1}});
        REnvelopeModel model(envelope);
        Indices indices = test.indices;
        test.command(model, indices);
        EXPECT_EQ(model.Synchronize() != RGraphModel::Change::None, indices.size() != 2);
        const std::vector<double> positions = GetPositions(envelope);
        ASSERT_EQ(positions.size(), test.positions.size());
        for (size_t index = 0; index < positions.size(); ++index)
            EXPECT_NEAR(positions[index], test.positions[index], 1e-9);
        EXPECT_EQ(indices, test.after);
    }
}

TEST(REnvelopeCommandsTests, RandomValuesStayInTheRange) {
    REnvelope envelope = MakeEnvelope({{0, 0}, {0.5, 1}, {1, 0.5}});
    REnvelopeModel model(envelope);
    Indices indices{0, 1, 2};
    for (int32_t round = 0; round < 200; ++round) {
        const double before = envelope.points[2].y;
        model.Randomize(indices);
        model.Synchronize();
        EXPECT_LE(std::abs(envelope.points[2].y - before), 0.1);
        for (const Point& point : envelope.points)
            ASSERT_TRUE(0 <= point.y && point.y <= 1);
    }
}

TEST(REnvelopeCommandsTests, StepsReplaceTheCurve) {
    REnvelope envelope = MakeEnvelope({{0, 0}, {1, 1}});
    envelope.minX = 10;
    envelope.maxX = 20;
    envelope.minY = 1;
    envelope.maxY = 3;
    REnvelopeModel model(envelope);
    RStepSequence steps;
    steps.count = 4;
    steps.values = {-1, 1, 0, -0.5f};
    model.LoadSteps(steps);
    model.Synchronize();
    EXPECT_EQ(GetPositions(envelope), (std::vector<double>{10, 12.5, 15, 17.5}));
    constexpr double levels[] = {1, 3, 2, 1.5};
    for (int32_t step = 0; step < 4; ++step)
        EXPECT_NEAR(GetValue(envelope, 10 + 2.5 * step + 1), levels[step], 1e-9);
}

// Finds the points to which a right click applies, in a graph of 400 by 200 pixels.
TEST(REnvelopeCommandsTests, AMenuAppliesToThePointsUnderTheMouse) {
    REnvelope envelope = MakeEnvelope({{0, 0}, {0.25, 0.5}, {0.5, 0.5}, {1, 1}});
    for (const size_t selected : {1, 2})
        envelope.points[selected].flags |= Point::Selected;
    envelope.points[3].flags |= Point::Locked;
    REnvelopeModel model(envelope);
    const auto find = [&](double x, double y) {
        RGraphPoint at{.x = x, .y = y};
        at.pixel = {1 / 400.0, 1 / 200.0};
        const auto [points, isInsertable] = model.FindMenuTarget(at);
        return std::pair(points, isInsertable);
    };
    EXPECT_EQ(find(0, 0), std::pair(Indices{0}, false));
    EXPECT_EQ(find(0.25, 0.5), std::pair(Indices({1, 2}), false));
    EXPECT_EQ(find(1, 1), std::pair(Indices{3}, false));  // otherwise nobody could unlock this point
    EXPECT_EQ(find(0.75, 0.75), std::pair(Indices{2}, true));
    EXPECT_EQ(find(0.65, 0.65), std::pair(Indices({2, 3}), true));
    EXPECT_EQ(find(0.5, 0.1), std::pair(Indices({1, 2}), true));
    model.Select(false);
    EXPECT_EQ(find(0.5, 0.1), std::pair(Indices({0, 1, 2, 3}), true));
}
