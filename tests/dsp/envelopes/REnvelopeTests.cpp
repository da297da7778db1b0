#include "dsp/envelopes/REnvelope.h"

#include <gtest/gtest.h>

#include <string>
#include <tuple>
#include <vector>

#include "dsp/filters/RPullPoint.h"

namespace {

constexpr int movable = 0x0C;
constexpr int fixed = 0x0D;
constexpr int locked = 0x4C;
constexpr int anchored = 0x0F;

struct Spot {
    double x;
    double y;
    int flags = movable;
    bool operator==(const Spot&) const = default;
};

std::ostream& operator<<(std::ostream& stream, const Spot& spot) {
    return stream << "(" << spot.x << ", " << spot.y << ", " << spot.flags << ")";
}

void SetPoints(REnvelope& envelope, const std::vector<Spot>& spots) {
    envelope.points.clear();
    for (const Spot& spot : spots) {
        REnvelopePoint& point = envelope.points.emplace_back();
        point.x = spot.x;
        point.y = spot.y;
        point.flags = static_cast<uint8_t>(spot.flags);
    }
}

std::vector<Spot> GetSpots(const REnvelope& envelope) {
    std::vector<Spot> spots;
    for (const REnvelopePoint& point : envelope.points)
        spots.push_back({point.x, point.y, point.flags});
    return spots;
}

REnvelopePoint LoadPoint(const std::vector<RAttribute>& attributes) {
    RXMLItem item;
    for (const RAttribute& attribute : attributes)
        item.SetAttribute(attribute.name, attribute.value);
    REnvelopePoint point;
    point.Store(RStoreContext::Load(item));
    return point;
}

std::string Describe(const RXMLItem& item) {
    std::string text;
    for (const RAttribute& attribute : item.GetAttributes())
        text += attribute.name.ConvertToUTF8() + "=" + attribute.value.ConvertToUTF8() + " ";
    for (const auto& subItem : item.GetSubItems())
        text += subItem->GetName().ConvertToUTF8() + "( " + Describe(*subItem) + ") ";
    return text;
}

}  // namespace

TEST(REnvelope, KeepsItsPointsInOrder) {
    const struct {
        std::vector<Spot> given;
        std::vector<Spot> expected;
    } cases[] = {
        {{}, {}},
        {{{0, 0, fixed}, {0.5, 2}, {1, -1, fixed}}, {{0, 0, fixed}, {0.5, 1}, {1, 0, fixed}}},
        // If two points share a position or are in the wrong order, the first one moves just before the
        // second one.
        {{{0, 0, fixed}, {0.5, 0}, {0.5, 1}, {1, 0, fixed}},
         {{0, 0, fixed}, {0.5 - 1e-10, 0}, {0.5, 1}, {1, 0, fixed}}},
        {{{0, 0, fixed}, {0.8, 0}, {0.3, 1}, {1, 0, fixed}},
         {{0, 0, fixed}, {0.3 - 1e-10, 0}, {0.3, 1}, {1, 0, fixed}}},
        // Points before the first fixed point or after the last one are removed.
        {{{0.2, 0}, {0, 0, fixed}, {1, 0, fixed}, {0.8, 1}, {0.9, 1}}, {{0, 0, fixed}, {1, 0, fixed}}},
        // Points that must not move are only sorted.
        {{{0.7, 0, locked}, {0.3, 1, locked}, {0.3, 0, anchored}, {0.3, 0.5, locked}},
         {{0.3, 0, anchored}, {0.3, 1, locked}, {0.3, 0.5, locked}, {0.7, 0, locked}}},
    };
    for (const auto& [given, expected] : cases) {
        REnvelope envelope;
        SetPoints(envelope, given);
        envelope.ValidatePoints();
        EXPECT_EQ(GetSpots(envelope), expected);
    }
}

TEST(REnvelope, StretchValuesFillsTheWholeRange) {
    REnvelope envelope;
    envelope.StretchValues();
    envelope.maxY = 3;
    SetPoints(envelope, {{0, 0.5}, {0.5, 0.25}, {1, 0.375}, {1, 0.5}});
    envelope.StretchValues();
    EXPECT_EQ(GetSpots(envelope), (std::vector<Spot>{{0, 0.5}, {0.5, 0}, {1, 1.5}, {1, 3}}));
    SetPoints(envelope, {{0, 0.5}, {1, 0.5}});
    envelope.StretchValues();
    EXPECT_EQ(envelope.points[1].y, 0.5);
}

TEST(REnvelope, DoesNotSaveDefaults) {
    REnvelope envelope;
    envelope.AppendEndPoints(0, 1);
    RXMLItem item;
    envelope.Store(RStoreContext::Save(item));
    EXPECT_EQ(Describe(item), "Point( Flags=13 ) Point( Flags=13 x=1 y=1 ) ");

    envelope.snapToGridX = true;
    envelope.overrideUnitsY = 12;
    envelope.storeRanges = true;
    envelope.minY = -1;
    REnvelopePoint& point = *envelope.points.emplace(envelope.points.begin() + 1);
    point.x = 0.25;
    point.y = -0.5;
    point.type = REnvelopeCurveType::Sines;
    point.c = 0.3;
    point.cx = -0.7;
    point.smoothX1 = 0.1;
    point.smoothX2 = 0.9;
    point.smoothingType = REnvelopeSmoothingType::Mode2;
    envelope.points[2].c = 1;  // a point with a curvature has another default type
    envelope.points[2].flags = REnvelopePoint::FixedPosition;
    envelope.points[2].smoothX2 = 0.5;
    envelope.Store(RStoreContext::Save(item));  // replaces the old points in the same item
    const std::string saved = Describe(item);
    EXPECT_EQ(saved,
              "MinY=-1 OverrideUnitsY=12 SnapToGridX=1 Point( Flags=13 ) "
              "Point( c=0.3 cx=-0.7 Flags=12 SmoothingType=Mode 2 SmoothX1=0.1 Type=Sines x=0.25 y=-0.5 ) "
              "Point( c=1 Flags=1 SmoothX2=0.5 Type=Mode 2 x=1 y=1 ) ");

    REnvelope loaded;
    loaded.drawingMode = true;
    loaded.storeRanges = true;
    loaded.points.resize(5);
    loaded.Store(RStoreContext::Load(item));
    EXPECT_FALSE(loaded.drawingMode);
    EXPECT_EQ(loaded.points[1].smoothX2, 0.1);
    RXMLItem again;
    loaded.Store(RStoreContext::Save(again));
    EXPECT_EQ(Describe(again), saved);
}

TEST(REnvelope, ReadsPointsOfOldAndDamagedFiles) {
    EXPECT_EQ(LoadPoint({}).type, REnvelopeCurveType::Mode2);
    EXPECT_EQ(LoadPoint({{"c", "0.3"}}).type, REnvelopeCurveType::Mode3);
    EXPECT_EQ(LoadPoint({{"Type", "sINES"}}).type, REnvelopeCurveType::Sines);
    EXPECT_EQ(LoadPoint({{"Type", "?"}, {"c", "0.3"}}).type, REnvelopeCurveType::Mode1);
    EXPECT_EQ(LoadPoint({}).flags, movable);
    EXPECT_EQ(LoadPoint({{"fixed", "1"}}).flags, fixed);
    EXPECT_EQ(LoadPoint({{"Flags", "0"}, {"fixed", "1"}}).flags, 0);
    EXPECT_EQ(LoadPoint({{"c", "2.5"}, {"cx", "-7"}}).c, 1);
    EXPECT_EQ(LoadPoint({{"c", "2.5"}, {"cx", "-7"}}).cx, -1);
    EXPECT_EQ(LoadPoint({{"SmoothX1", "5"}}).smoothX2, 1);
    EXPECT_EQ(LoadPoint({{"SmoothX2", "-3"}, {"Flags", "0"}}).smoothX2, 0);

    RXMLItem item;
    item.SetAttribute("MinX", "3");  // above the default maximum
    item.SetAttribute("MaxY", "1e300");
    item.AppendSubItem("point")->SetAttribute("x", "7");
    REnvelope envelope;
    envelope.storeRanges = true;
    envelope.Store(RStoreContext::Load(item));
    EXPECT_EQ(std::tuple(envelope.minX, envelope.maxX, envelope.minY, envelope.maxY), std::tuple(0, 1, 0, 1));
    EXPECT_EQ(GetSpots(envelope), (std::vector<Spot>{{1, 0}}));
}

TEST(REnvelope, DescribesItsCurves) {
    using enum REnvelopeCurveType;
    const struct {
        REnvelopeCurveType type;
        double c;
        double cx;
        const char* text;
    } cases[] = {
        {Mode1, -0.125, 0, "-12%"},
        {Mode1, 0.125, 0, "13%"},
        {Free1, -1, 0.5, "50% x -100%"},
        {Smooth1, 1, 0, ""},
        {Stairs, 0.25, 0, "4 stairs"},
        {Stairs, 0.1, 0, "1 stair"},
        {Saw, 1, 0, "64 teeth"},
        {Sines, 0, 0, "1 wave"},
        {static_cast<REnvelopeCurveType>(12), 1, 0, ""},
    };
    for (const auto& [type, c, cx, text] : cases) {
        REnvelopePoint point;
        point.type = type;
        point.c = c;
        point.cx = cx;
        EXPECT_EQ(RDescribeEnvelopeSegment(point), text);
    }
}

TEST(RPullPoint, IsEnabledUnlessItsFileSaysOtherwise) {
    RXMLItem item;
    RPullPoint point{0.25, -1e-5, false};
    point.Store(RStoreContext::Save(item));
    EXPECT_EQ(Describe(item), "enabled=0 x=0.25 y=-1e-05 ");
    item.RemoveAttribute("enabled");
    item.RemoveAttribute("x");
    point.x = 7;
    point.Store(RStoreContext::Load(item));
    EXPECT_EQ(point.x, 7);
    EXPECT_TRUE(point.enabled);
}
