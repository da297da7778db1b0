#pragma once

#include <cstddef>
#include <cstdint>
#include <utility>
#include <vector>

#include "foundation/texts/RString.h"
#include "platform/RLock.h"
#include "values/REnumNames.h"
#include "values/RStoreContext.h"

enum class REnvelopeCurveType : int32_t {
    Mode1,
    Mode2,
    Mode3,
    Free1,
    Double1,
    Smooth1,
    Smooth2,
    Stairs,
    Pulses,
    Saw,
    Triangles,
    Sines
};
template <>
inline constexpr REnumTable<REnvelopeCurveType::Sines> REnumNames<REnvelopeCurveType>{
    {"Mode 1", "Mode 2", "Mode 3", "Free 1", "Double 1", "Smooth 1", "Smooth 2", "Stairs", "Pulses", "Saw",
     "Triangles", "Sines"}};

enum class REnvelopeSmoothingType : int32_t { Mode1, Mode2 };
template <>
inline constexpr REnumTable<REnvelopeSmoothingType::Mode2> REnumNames<REnvelopeSmoothingType>{
    {"Mode 1", "Mode 2"}};

// A breakpoint of an envelope, with the curve to the next point and the rounding of its own corner.
struct REnvelopePoint {
    enum Flags : uint8_t {
        FixedPosition = 0x01,
        FixedValue = 0x02,
        LockSides = 0x04,     // the right side of the corner is rounded like the left one
        Proportional = 0x08,  // the nearer neighbour limits the rounding on both sides
        Selected = 0x10,
        Locked = 0x40,  // cannot be moved or changed
    };

    bool Has(Flags flag) const noexcept { return (flags & flag) != 0; }
    void Store(const RStoreContext& context);
    // Ignores whether the points are selected.
    friend bool operator==(const REnvelopePoint& a, const REnvelopePoint& b) noexcept;

    double x = 0;
    double y = 0;
    uint8_t flags = LockSides | Proportional;
    REnvelopeCurveType type = REnvelopeCurveType::Mode2;
    double c = 0;   // the curvature, -1 to 1; types that repeat a shape take their number of repeats from it
    double cx = 0;  // the curvature along the x axis, -1 to 1
    REnvelopeSmoothingType smoothingType = REnvelopeSmoothingType::Mode1;
    double smoothX1 = 0;  // how far the corner is rounded: 0 not at all, 1 half the way to the previous point
    double smoothX2 = 0;  // the same towards the next point
};

// A curve that the user draws, stored as its breakpoints from left to right. To get its values, build a
// REnvelopeComputer:
//
//     REnvelope envelope;
//     envelope.AppendEndPoints(0, 1);
//     REnvelopeComputer computer;
//     computer.BuildFromPoints(envelope);  // again after each change
//     computer.GetValue(0.25);
struct REnvelope {
    // Adds a point at each end of the x range, which can't be moved along the x axis. For empty envelopes.
    void AppendEndPoints(double yStart, double yEnd);

    // Call this after changes: it limits the points to the ranges and sorts them. Movable points make room
    // for their neighbours, and are removed if there is no room left for them.
    void ValidatePoints();
    void SortPoints();

    // Stretches the values to the whole y range. The first point keeps its value.
    void StretchValues();

    // Returns the x range in which the corner at a point can be rounded.
    std::pair<double, double> GetSmoothingRange(size_t index) const noexcept;

    void Store(const RStoreContext& context);
    // The same while editors on other threads may change the envelope. They hold this lock to change it, and
    // the caller has to hold it to load.
    void Store(const RStoreContext& context, RSynchronizer* lock);
    friend bool operator==(const REnvelope&, const REnvelope&) noexcept = default;

    std::vector<REnvelopePoint> points;
    double minX = 0;
    double maxX = 1;
    double minY = 0;
    double maxY = 1;
    bool drawingMode = false;  // the user draws the shape freehand
    bool snapToGridX = false;
    bool snapToGridY = false;
    int32_t overrideUnitsX = 0;  // 3 to 100: graphs label the x axis 1, 2, 3 ... up to this
    int32_t overrideUnitsY = 0;
    bool storeRanges = false;  // whether the ranges are stored, too
};

// What editors need to know about a type of curve.
struct REnvelopeCurveInfo {
    bool usesCx;
    bool usesC;
    bool hasHandleOnCurve;  // the handle for the curvature is in the middle of the curve, not at its control
                            // point
    const char* help;
};
const REnvelopeCurveInfo& RGetEnvelopeCurveInfo(REnvelopeCurveType type) noexcept;

// Returns how often a curve with this curvature repeats its shape.
int32_t RGetEnvelopeRepeats(double curvature) noexcept;

// Describes the curvature after a point, for example as "50%" or "4 stairs".
RString RDescribeEnvelopeSegment(const REnvelopePoint& point);
