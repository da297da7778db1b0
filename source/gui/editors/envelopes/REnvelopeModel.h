#pragma once

#include <functional>
#include <optional>
#include <utility>
#include <vector>

#include "dsp/envelopes/REnvelope.h"
#include "dsp/envelopes/REnvelopeComputer.h"
#include "gui/graphs/RGraphModel.h"

struct RStepSequence;

// Edits an envelope that other threads use at the same time, by changing a copy (RGraphCopy). Call
// Synchronize after each change that you make here, as the graph does.
class REnvelopeModel final : public RGraphModel {
public:
    // The index of the first four is that of a point; for a line, it is the point at its left end. For a
    // corner, part 1 is the right side.
    enum Kind : int32_t { Breakpoint = 1, Curvature, Corner, Line, Frame, Pen, Eraser, Done };

    // Other threads have to hold the lock while they use the envelope; null: no other thread uses it.
    explicit REnvelopeModel(REnvelope& edited, RSynchronizer* lock = nullptr);

    const REnvelope& GetEnvelope() const noexcept { return copy.own; }
    REnvelopeComputer& GetComputer() noexcept { return computer; }
    bool HasCurvature(size_t index) const;
    RPointF GetCurvaturePlace(size_t index);
    RPointF GetSmoothingEnds(size_t index) const;      // x positions of the left end and the right end
    std::optional<std::pair<RPointF, RPointF>> frame;  // being drawn by the user to select the points in it
    bool IsFramed(const REnvelopePoint& point) const;

    int32_t minimalPointCount = 0;
    int32_t maximalPointCount = INT32_MAX;

    void Select(bool isSelected);  // all points
    bool HasSelection() const;
    void DeleteSelected();

    // --- For a menu --------------------------------------------------------------------------------------

    // Indices of points. Commands keep them up to date, but they become invalid when the envelope is changed
    // elsewhere (GetForeignChangeCount).
    using Places = std::vector<size_t>;
    int32_t GetForeignChangeCount() const noexcept { return foreignChangeCount; }

    struct MenuTarget {
        Places points;
        bool isInsertable;  // there is no point at this position
    };
    // Returns the points that a menu at this position is for: the ones that belong to what is under the
    // pointer, or the whole selection if the pointer is over a selected point. If nothing is there, it is the
    // selection, or all points.
    MenuTarget FindMenuTarget(const RGraphPoint& at);

    // Changes locked points as well: these are only protected from the mouse.
    void ChangePoints(Places& places, const std::function<void(REnvelopePoint&)>& change);
    void Distribute(Places& places);  // puts them at equal distances
    void Randomize(Places& places);   // changes their values a little
    void Mirror(Places& places);      // reverses the order of all points from the first to the last one
    void Delete(Places& places);      // except those with a fixed position or value
    void Insert(const RGraphPoint& at) { Insert(at, 0); }
    void TakeSteps(const RStepSequence& steps);  // replaces all points; -1 to 1 spans the whole range

    // Changes the switches and units of the envelope.
    void ChangeSettings(const std::function<void(REnvelope&)>& change) { change(copy.own); }

    // --- For the graph -----------------------------------------------------------------------------------

    RGraphHandle Find(const RGraphPoint& at) override;
    RGraphHandle Press(const RGraphPoint& at) override;
    RPointF Grab(const RGraphHandle& held, const RGraphPoint& at) override;
    RGraphHandle Move(const RGraphHandle& held, const RGraphPoint& from, const RGraphPoint& to) override;
    void End(const RGraphHandle& held, bool isReleased) override;
    bool OnWheel(const RGraphPoint& at, int32_t wheelSteps) override;
    Change Synchronize() override;
    bool IsOutdated() const { return copy.IsOutdated(); }  // the envelope has been changed elsewhere

private:
    RGraphHandle FindShape(const RGraphPoint& at, bool findsLocked = false);
    RGraphHandle DoubleClick(const RGraphPoint& at);
    RPointF GetTarget(const RGraphPoint& at) const;
    bool MovesWith(size_t held, size_t other) const;  // selected points are changed together
    RPointF FollowPointer(bool isLine, const RGraphPoint& from, const RGraphPoint& to);
    RGraphHandle MovePoints(const RGraphHandle& held, const RGraphPoint& from, const RGraphPoint& to);
    void Bend(size_t index, const RGraphPoint& from, const RGraphPoint& to);
    void Smooth(size_t index, bool isRight, double x);
    void Draw(bool isErasing, const RGraphPoint& from, const RGraphPoint& to);
    RGraphHandle Insert(const RGraphPoint& at, int32_t strokeDirection);
    void EraseIf(const std::function<bool(const REnvelopePoint&)>& condition);
    Places GetSelected() const;
    void Validate(Places& places, bool mayPassOthers = false);
    RGraphHandle Validate(const RGraphHandle& held);

    RGraphCopy<REnvelope> copy;
    std::vector<REnvelopePoint>& points = copy.own.points;
    REnvelopeComputer computer;
    int32_t foreignChangeCount = 0;

    struct {
        std::vector<REnvelopePoint> points;  // at the time of the last Grab; empty: nothing is dragged
        size_t index;                        // of the dragged point, or of the left end of the dragged line
        RPointF way;                         // that it has moved since then
    } grabbed{};
};
