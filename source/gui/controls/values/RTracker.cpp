#include "gui/controls/values/RTracker.h"

#include <algorithm>

#include "gui/controls/RStyle.h"
#include "gui/raster/RColorFunctions.h"

RTracker::RTracker(RControl& newParent, const RString& newName, std::shared_ptr<RValue> newValue,
                   std::shared_ptr<RValue> newMaximum)
    : RControlValue(newParent, newName, std::move(newValue), std::move(newMaximum)),
      hasValueBox(!GetMaximum()) {
    SetControlType(RControlType::Tracker);
    highlightsHover = true;
    layoutRatio.y = 0;
}

void RTracker::AdjustRects(RRect& frame, RRect& client) {
    const RRect box = hasValueBox ? GetStyle().GetTrackerRect(*this) : RRect();
    if (!box.IsEmpty()) frame = client = box;
}

void RTracker::Paint(RDrawer& drawer) {
    const RValue* const shown = GetValue();
    const double position = shown ? GetShownPosition(*shown) : 0;
    const auto [start, end] = std::minmax({position, GetMaximum() ? GetShownPosition(*GetMaximum()) : 0.0});
    GetStyle().PaintTracker(*this, drawer, start, end, hasValueBox);
}

// The text of an interval is on the track, and needs a background to be readable on any colour.
void RTracker::PaintContent(RDrawer& drawer) {
    if (GetMaximum()) {
        const RRect& area = GetRect();
        const RSize text = GetContent()->ComputeSize(drawer);
        const RRect background = RRect::FromCorner({(area.left + area.right - text.width) / 2, area.top},
                                                   {text.width, area.Height()});
        drawer.FillRoundRectangle(background, drawer.ScaleX(3),
                                  RMultiplyAlpha(drawer.GetColor(RStdColor::Dark), 200),
                                  RColorOp::Alphablend);
    }
    RControlValue::PaintContent(drawer);
}

double RTracker::GetPositionAt(RPoint point) const {
    return GetStyle().GetTrackerValueAt(*this, hasValueBox, point.x);
}

bool RTracker::IsOnText(RPoint point) const {
    return hasValueBox && GetStyle().GetTrackerRect(*this).Contains(point);
}

RValue* RTracker::GetTarget(const RSystemEvent& event) const {
    return GetMaximum() && (event.modifiers & RSystemEvent::Alt) ? GetMaximum() : GetValue();
}

bool RTracker::OnEvent(const RSystemEvent& event) {
    const bool isFine = event.modifiers & RSystemEvent::Control;
    switch (event.type) {
        case RSystemEvent::LeftDown:
        case RSystemEvent::LeftDoubleClick:
            if (isFine)
                BeginDrag(Drag::Relative, GetTarget(event), event);
            else if (!BeginTyping(GetValue(), event))
                BeginDrag(Drag::Absolute, GetValue(), event);
            return true;
        case RSystemEvent::RightDown:
            if (isFine)
                BeginDrag(Drag::Relative, GetTarget(event), event);
            else if (BeginTyping(GetMaximum(), event))
                return true;
            else if (GetMaximum())
                BeginDrag(Drag::Absolute, GetMaximum(), event);
            else
                ResetValue();
            return true;
        case RSystemEvent::MiddleDown:
            BeginDrag(Drag::Relative, GetTarget(event), event);
            return true;
        default:
            return RControlValue::OnEvent(event);
    }
}

RStdCursor RTracker::GetCursor(RPoint point) {
    if (GetDrag() == Drag::Relative) return RStdCursor::Hollow;
    if (GetDrag() == Drag::None && CanTypeAt(point, GetKeyState())) return RStdCursor::Link;
    return RControlValue::GetCursor(point);
}
