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
    explicit REnvelopeModel(REnvelope& editedEnvelope, RSynchronizer* lock = nullptr);

    const REnvelope& GetEnvelope() const noexcept { return copy.local; }
    REnvelopeComputer& GetComputer() noexcept { return computer; }
    bool HasCurvature(size_t index) const;
    RPointF GetCurvaturePosition(size_t index);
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
    // elsewhere (GetExternalChangeCount).
    using Indices = std::vector<size_t>;
    int32_t GetExternalChangeCount() const noexcept { return externalChangeCount; }

    struct MenuTarget {
        Indices points;
        bool isInsertable;  // there is no point at this position
    };
    // Returns the points that a menu at this position is for: the ones that belong to what is under the
    // pointer, or the whole selection if the pointer is over a selected point. If nothing is there, it is the
    // selection, or all points.
    MenuTarget FindMenuTarget(const RGraphPoint& mouse);

    // Changes locked points as well: these are only protected from the mouse.
    void ChangePoints(Indices& indices, const std::function<void(REnvelopePoint&)>& change);
    void Distribute(Indices& indices);  // puts them at equal distances
    void Randomize(Indices& indices);   // changes their values a little
    void Delete(Indices& indices);      // except those with a fixed position or value
    void Insert(const RGraphPoint& mouse) { Insert(mouse, 0); }
    void LoadSteps(const RStepSequence& steps);  // replaces all points; -1 to 1 spans the whole range

    // Changes the switches and units of the envelope.
    void ChangeSettings(const std::function<void(REnvelope&)>& change) { change(copy.local); }

    // --- For the graph -----------------------------------------------------------------------------------

    RGraphHandle Find(const RGraphPoint& mouse) override;
    RGraphHandle Press(const RGraphPoint& mouse) override;
    RGraphHandle Move(const RGraphHandle& handle, const RGraphPoint& from, const RGraphPoint& to) override;
    void End(const RGraphHandle& handle, bool isReleased) override;
    bool OnWheel(const RGraphPoint& mouse, int32_t wheelSteps) override;
    Change Synchronize() override;
    bool IsOutdated() const { return copy.IsOutdated(); }  // the envelope has been changed elsewhere

private:
    RGraphHandle FindShape(const RGraphPoint& mouse, bool includesLocked = false);
    RGraphHandle DoubleClick(const RGraphPoint& mouse);
    RPointF GetTarget(const RGraphPoint& mouse) const;
    bool MovesWith(size_t index, size_t other) const;  // selected points are changed together
    RPointF FollowPointer(bool isLine, const RGraphPoint& from, const RGraphPoint& to);
    RGraphHandle MovePoints(const RGraphHandle& handle, const RGraphPoint& from, const RGraphPoint& to);
    void Bend(size_t index, const RGraphPoint& from, const RGraphPoint& to);
    void Smooth(size_t index, bool isRight, double x);
    void Draw(bool isErasing, const RGraphPoint& from, const RGraphPoint& to);
    RGraphHandle Insert(const RGraphPoint& mouse, int32_t strokeDirection);
    void EraseIf(const std::function<bool(const REnvelopePoint&)>& condition);
    Indices GetSelected() const;
    void Validate(Indices& indices, bool mayReorder = false);
    RGraphHandle Validate(const RGraphHandle& handle);

    RGraphCopy<REnvelope> copy;
    std::vector<REnvelopePoint>& points = copy.local.points;
    REnvelopeComputer computer;
    int32_t externalChangeCount = 0;

    struct {
        std::vector<REnvelopePoint> points;  // at the time of the press; empty: nothing is dragged
        size_t index;                        // of the dragged point, or of the left end of the dragged line
        RPointF offset;                      // that it has moved since then
    } grabbed{};
};
