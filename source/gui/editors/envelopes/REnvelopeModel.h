#pragma once

#include <functional>
#include <optional>
#include <utility>
#include <vector>

#include "dsp/envelopes/REnvelope.h"
#include "dsp/envelopes/REnvelopeComputer.h"
#include "gui/graphs/RGraphModel.h"

struct RStepSequence;

// Edits an envelope while others use it: it shows and changes a copy (RGraphCopy). Whoever changes something
// here calls Exchange then, as the graph does.
class REnvelopeModel final : public RGraphModel {
public:
    // The first four have the index of a point; of a corner, part 1 is the right side.
    enum Kind : int32_t { Breakpoint = 1, Curvature, Corner, Line, Frame, Pen, Eraser, Done };

    // Whoever else uses the envelope holds the lock; null: nobody does.
    explicit REnvelopeModel(REnvelope& edited, RSynchronizer* lock = nullptr);

    const REnvelope& GetEnvelope() const noexcept { return copy.own; }
    REnvelopeComputer& GetComputer() noexcept { return computer; }
    bool HasCurvature(size_t index) const;
    RPointF GetCurvaturePlace(size_t index);
    RPointF GetSmoothingEnds(size_t index) const;      // the left one and the right one
    std::optional<std::pair<RPointF, RPointF>> frame;  // that selects what is inside
    bool IsFramed(const REnvelopePoint& point) const;

    int32_t leastCount = 0;  // of points
    int32_t mostCount = INT32_MAX;

    void Select(bool isSelected);  // all points
    bool HasSelection() const;
    void DeleteSelected();

    // --- For a menu --------------------------------------------------------------------------------------

    // Points by their places in the list, which commands keep up to date. They are worth nothing any more
    // when somebody else has changed the envelope.
    using Places = std::vector<size_t>;
    int32_t GetForeignChanges() const noexcept { return foreignChanges; }

    struct MenuTarget {
        Places points;
        bool isInsertable;  // there is no point here yet
    };
    // What lies here, together with the selection that it belongs to. Otherwise the selection, or all points.
    MenuTarget FindMenuTarget(const RGraphPoint& at);

    // Also points that are locked against the mouse.
    void ChangePoints(Places& places, const std::function<void(REnvelopePoint&)>& change);
    void Distribute(Places& places);  // at equal distances
    void Randomize(Places& places);   // their values, a little
    void Mirror(Places& places);      // all from the first to the last one, from left to right
    void Delete(Places& places);      // those that nothing holds at their place or value
    void Insert(const RGraphPoint& at) { Insert(at, 0); }
    void TakeSteps(const RStepSequence& steps);  // in place of all points; -1 to 1 are the whole range

    // Its switches and units.
    void ChangeSettings(const std::function<void(REnvelope&)>& change) { change(copy.own); }

    // --- For the graph -----------------------------------------------------------------------------------

    RGraphHandle Find(const RGraphPoint& at) override;
    RGraphHandle Press(const RGraphPoint& at) override;
    RPointF Grab(const RGraphHandle& held, const RGraphPoint& at) override;
    RGraphHandle Move(const RGraphHandle& held, const RGraphPoint& from, const RGraphPoint& to) override;
    void End(const RGraphHandle& held, bool isReleased) override;
    bool Turn(const RGraphPoint& at, int32_t wheelSteps) override;
    Change Exchange() override;
    bool IsOutdated() const { return copy.IsOutdated(); }  // somebody else has changed the envelope

private:
    RGraphHandle FindShape(const RGraphPoint& at, bool findsLocked = false);
    RGraphHandle DoubleClick(const RGraphPoint& at);
    RPointF GetTarget(const RGraphPoint& at) const;
    bool MovesWith(size_t held, size_t other) const;  // selected points do everything together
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
    int32_t foreignChanges = 0;

    struct {
        std::vector<REnvelopePoint> points;  // when one took hold of something; none: nothing is held
        size_t index;                        // of that point, or of the first end of that line
        RPointF way;                         // that it has gone since then
    } grabbed{};
};
