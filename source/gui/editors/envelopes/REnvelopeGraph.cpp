#include "gui/editors/envelopes/REnvelopeGraph.h"

#include <algorithm>

#include "foundation/texts/RFormatter.h"
#include "gui/controls/RControlUsage.h"
#include "gui/controls/RStyle.h"
#include "gui/editors/envelopes/REnvelopeGraphMenu.h"
#include "gui/forms/RRows.h"
#include "gui/graphs/RGraphEditor.h"
#include "gui/graphs/RPaintCurve.h"
#include "gui/raster/RColorFunctions.h"

using Kind = REnvelopeModel::Kind;

namespace {

// Labels the axis in percent, or with the numbers 1, 2, 3 and so on if there are 3 to 100 units. Returns true
// if the axis has changed.
bool ShowRange(RGraphAxis& axis, double minimum, double maximum, int32_t units) {
    RGraphAxis next{.minimum = minimum, .maximum = maximum};
    if (units >= 3 && units <= 100) {
        next.parts = 1;
        next.AddMarks((maximum - minimum) / (units - 1), "{0}", (units - 1) / (maximum - minimum),
                      1 - minimum * (units - 1) / (maximum - minimum));
    } else {
        next.AddMarks(0.2, "{0}%", 100);
    }
    const auto isSame = [](const RGraphAxis::Mark& a, const RGraphAxis::Mark& b) {
        return a.value == b.value && a.text == b.text;
    };
    if (axis.minimum == minimum && axis.maximum == maximum &&
        std::equal(axis.marks.begin(), axis.marks.end(), next.marks.begin(), next.marks.end(), isSame))
        return false;
    axis.minimum = minimum;
    axis.maximum = maximum;
    axis.marks = std::move(next.marks);
    axis.parts = next.parts;
    return true;
}

// Returns the colour of a fill at its lower end.
RColor Darken(RColor color) {
    const int32_t brightest = color.Brightest();
    const auto darken = [&](uint8_t channel) {
        return static_cast<uint8_t>(brightest < 128 ? 0 : channel * (brightest - 128) / brightest);
    };
    return {darken(color.blue), darken(color.green), darken(color.red), color.alpha};
}

}  // namespace

REnvelopeGraph::REnvelopeGraph(RControl& newParent, const RString& newName, REnvelope& editedEnvelope,
                               RSynchronizer* lock)
    : RGraph(newParent, newName, &model), model(editedEnvelope, lock) {
    describesOnlyDragged = true;
    FollowRanges();
    onRightClick.Connect(this, &REnvelopeGraph::OpenMenu);
    RUpdateOnRefresh(*this, [this] {
        if (!model.IsOutdated()) return;
        menu.Close();
        Actualise();
    });
}

REnvelopeGraph::~REnvelopeGraph() = default;

const RControlUsage* REnvelopeGraph::GetUsage() const {
    static constexpr RControlUsage::Action actions[] = {
        {"<control>Left mouse button</control> can be used to select points. If there is a <i>point</i>, you "
         "can move it (or the entire selection) by dragging it. If there is a <i>curvature circle</i>, you "
         "can setup tension by dragging it. If there is a <i>line</i>, you can drag both edge points of it. "
         "If there is a <i>smoothing controller</i>, you can drag its size. Hold <control>Shift</control> to "
         "drag more accurately. Hold <control>Ctrl</control> to create a new point and remove any points "
         "above or below."},
        {"<control>Left mouse button double click</control> can be used to create a new point. If there is a "
         "<i>point</i>, it will be removed instead. If there is a <i>curvature circle</i>, zero tension will "
         "be set. If there is a <i>smoothing controller</i>, zero size will be set."},
        {"<control>Right mouse button</control> shows a context menu relevant to object under the cursor or "
         "the entire selection. Hold <control>Ctrl</control> to create or remove any points above or below."},
        {"<control>Middle mouse button</control> drag creates a new point and removes any points above or "
         "below. It is equal to holding Ctrl and dragging using left mouse button."},
        {"<control>Mouse wheel</control> over a point modifies its smoothing controller. If the point is "
         "selected, the entire selection is modified."},
        {"<control>Ctrl+A</control> selects all points. <control>Delete</control> deletes all selected "
         "points."}};
    static constexpr RControlUsage usage{.actions = actions};
    return &usage;
}

void REnvelopeGraph::FollowRanges() {
    const REnvelope& envelope = model.GetEnvelope();
    const bool isNewX = ShowRange(editor.x, envelope.minX, envelope.maxX, envelope.overrideUnitsX);
    const bool isNewY = ShowRange(editor.y, envelope.minY, envelope.maxY, envelope.overrideUnitsY);
    if (isNewX || isNewY) editor.Update();
}

void REnvelopeGraph::Actualise() {
    RGraph::Actualise();
    FollowRanges();
}

RStepSequence& REnvelopeGraph::GetSteps() {
    if (steps) return *steps;
    const REnvelope& envelope = model.GetEnvelope();
    const double level = (defaultValue - envelope.minY) / (envelope.maxY - envelope.minY);
    steps = std::make_unique<RStepSequence>();
    steps->values.fill(static_cast<float>(std::clamp(2 * level - 1, -1.0, 1.0)));
    return *steps;
}

void REnvelopeGraph::OpenMenu(const ROnClickParams& click) {
    if (IsPressed() || GetKeyState() & (RSystemEvent::Shift | RSystemEvent::Control)) return;
    Actualise();
    const RPoint position = RPoint{click.x, click.y} - GetWindowPosition();
    menu.Make(*this, GetPoint(position)).ShowModeless();
}

// --- Painting --------------------------------------------------------------------------------------------

// Returns parts for the view, each column of the curve, each point with its handles, and the selection frame.
std::vector<REnvelopeGraph::Part> REnvelopeGraph::GetLook() {
    const REnvelope& envelope = model.GetEnvelope();
    const RRect plot = editor.GetPlot();
    const RGraphAxis &x = editor.x, &y = editor.y;
    std::vector<Part> parts{
        {plot.left * 1.0,
         plot.right * 1.0,
         {x.ToValue(plot.left), x.ToValue(plot.right), y.ToValue(plot.top), y.ToValue(plot.bottom),
          defaultValue, envelope.drawingMode * 1.0, envelope.points.empty() * 1.0}}};
    parts.reserve(static_cast<size_t>(plot.Width()) + envelope.points.size() + 2);
    for (int32_t column = plot.left; column <= plot.right; ++column)
        parts.push_back({column * 1.0, column * 1.0, {model.GetComputer().GetValue(x.ToValue(column))}});
    for (size_t index = 0; index < envelope.points.size(); ++index) {
        const REnvelopePoint& point = envelope.points[index];
        const RPointF position{point.x, point.y};
        const RPointF ends =
            envelope.points.size() > 1 ? model.GetSmoothingEnds(index) : RPointF{point.x, point.x};
        const RPointF circle = model.HasCurvature(index) ? model.GetCurvaturePosition(index) : position;
        const auto [first, last] = std::minmax({position.x, ends.x, ends.y, circle.x});
        parts.push_back({x.ToPixel(first),
                         x.ToPixel(last),
                         {position.x, position.y, ends.x, ends.y, circle.x, circle.y, point.flags * 1.0}});
    }
    if (!model.frame) return parts;
    const auto& [from, to] = *model.frame;
    const auto [first, last] = std::minmax({x.ToPixel(from.x), x.ToPixel(to.x)});
    parts.push_back({first, last, {from.x, from.y, to.x, to.y}});
    return parts;
}

// Comparing all parts takes much less time than painting a large graph.
void REnvelopeGraph::InvalidateChanges() {
    const std::vector<Part> before = std::exchange(look, GetLook());
    const RRect plot = editor.GetPlot();
    double first = plot.right, last = plot.left;
    const auto add = [&](const std::vector<Part>& parts, size_t index) {
        if (index >= parts.size()) return;
        first = std::min(first, parts[index].first);
        last = std::max(last, parts[index].last);
    };
    const size_t common = std::min(before.size(), look.size());
    bool isChanged = false;
    for (size_t index = 0; index < std::max(before.size(), look.size()); ++index) {
        if (index < common && before[index] == look[index]) continue;
        isChanged = true;
        add(before, index);
        add(look, index);
    }
    if (!isChanged) return;
    const int32_t border = GetStyle().ScaleX(12);  // room for the handles at points
    InvalidateInEditor({static_cast<int32_t>(std::max<double>(first, plot.left)) - border, plot.top - border,
                        static_cast<int32_t>(std::min<double>(last, plot.right)) + border,
                        plot.bottom + border});
}

RPoint REnvelopeGraph::ToPixel(RPointF position) const {
    return {editor.x.ToWholePixel(position.x), editor.y.ToWholePixel(position.y)};
}

void REnvelopeGraph::PaintGraph(RDrawer& drawer) {
    const REnvelope& envelope = model.GetEnvelope();
    if (envelope.points.empty()) return;
    const RColor shape = GetGraphColor(drawer), ink = RMultiplyAlpha(shape, 200),
                 fill = RMultiplyAlpha(shape, 100);
    RCurve curve{.lineWidth = RGetLineWidth(GetStyle()),
                 .area = editor.GetPlot(),
                 .baseline = editor.y.ToWholePixel(defaultValue),
                 .getRow = [&](double column) {
                     return editor.y.ToPixel(model.GetComputer().GetValue(editor.x.ToValue(column)));
                 }};
    for (const REnvelopePoint& point : envelope.points)
        curve.corners.push_back(editor.x.ToPixel(point.x));
    RPaintCurve(drawer, curve, {ink, fill, Darken(fill)});
    const bool showsPoints = isMouseTarget && IsEnabled() && !envelope.drawingMode;
    for (size_t index = 0; showsPoints && index < envelope.points.size(); ++index)
        PaintPoint(drawer, index, ink);
    if (!model.frame) return;
    const RPoint a = ToPixel(model.frame->first), b = ToPixel(model.frame->second);
    drawer.FillRectangle({std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)},
                         RMultiplyAlpha(drawer.GetColor(RStdColor::Green), 50), RColorOp::Alphablend);
}

void REnvelopeGraph::PaintPoint(RDrawer& drawer, size_t index, RColor ink) {
    const REnvelopePoint& point = model.GetEnvelope().points[index];
    const RPoint at = ToPixel({point.x, point.y});
    const int32_t unit = drawer.ScaleX(1), arm = drawer.ScaleX(8), half = drawer.ScaleY(5);
    if (model.GetEnvelope().points.size() > 1) {
        const RPointF ends = model.GetSmoothingEnds(index);
        const int32_t left = std::min(ToPixel({ends.x, 0}).x, at.x - arm);
        const int32_t right = std::max(ToPixel({ends.y, 0}).x, at.x + arm);
        const RRect parts[] = {{left, at.y - unit, right, at.y + unit},
                               {left - unit, at.y - half, left + unit, at.y + half},
                               {right - unit, at.y - half, right + unit, at.y + half}};
        for (const RRect& part : parts)
            drawer.FillRectangle(part, ink, RColorOp::Alphablend);
    }
    const bool isSelected = point.Has(REnvelopePoint::Selected) || model.IsFramed(point);
    const RColor dot = isSelected                          ? RColor{0, 255, 0, 255}
                       : point.Has(REnvelopePoint::Locked) ? RColor{0, 0, 255, 255}
                                                           : ink;
    drawer.FillCircle(at, drawer.ScaleX(2), dot, RColorOp::Alphablend);
    if (!model.HasCurvature(index)) return;
    const RPoint circle = ToPixel(model.GetCurvaturePosition(index));
    drawer.FillCircle(circle, drawer.ScaleX(3), RInvertBrightness(ink), RColorOp::Alphablend);
    drawer.Circle(circle, drawer.ScaleX(3), ink, RColorOp::Alphablend);
}

RString REnvelopeGraph::GetHandleText(const RGraphHandle& handle) const {
    if (handle.kind == Kind::Frame && model.frame) {
        const auto& [from, to] = *model.frame;
        return RFormat("{0}, {1}\n{2}, {3}", editor.x.toText(from.x), editor.y.toText(from.y),
                       editor.x.toText(to.x), editor.y.toText(to.y));
    }
    if (handle.kind > Kind::Line) return {};
    const REnvelopePoint* const point = &model.GetEnvelope().points[static_cast<size_t>(handle.index)];
    const auto describe = [&](const REnvelopePoint& described) {
        return RFormat("{0}\n{1}", editor.x.toText(described.x), editor.y.toText(described.y));
    };
    if (handle.kind == Kind::Curvature) return RDescribeEnvelopeSegment(*point);
    if (handle.kind == Kind::Corner) return RPercentToText(handle.part ? point->smoothX2 : point->smoothX1);
    if (handle.kind == Kind::Line) return RFormat("A = {0}\nB = {1}", describe(point[0]), describe(point[1]));
    return describe(*point);
}

RStdCursor REnvelopeGraph::GetHandleCursor(const RGraphHandle& handle) const {
    using enum RStdCursor;
    constexpr RStdCursor cursors[] = {Arrow, Move, Link,   ArrowLeftRight, ArrowUpDown,
                                      Arrow, Pen,  Eraser, Arrow};
    return cursors[handle.kind];
}

bool REnvelopeGraph::OnKey(const RSystemEvent& event) {
    if (event.type != RSystemEvent::KeyDown) return false;
    const bool isAll = event.keyCode == 'A' && (event.modifiers & RSystemEvent::Control);
    if (!isAll && (event.keyCode != RKey::Delete || !model.HasSelection())) return false;
    isAll ? model.Select(true) : model.DeleteSelected();
    Actualise();
    return true;
}
