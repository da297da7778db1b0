#include "gui/controls/displays/RProgressBar.h"

#include <algorithm>

#include "gui/controls/RStyle.h"
#include "values/RRounding.h"

RProgressBar::RProgressBar(RControl& newParent, const RString& newName, double newMinimum, double newMaximum)
    : RControl(newParent, newName), minimum(newMinimum), maximum(newMaximum) {
    SetControlType(RControlType::ProgressBar);
    isTabStop = false;
    isPassive = true;
    layoutRatio.y = 0;
}

double RProgressBar::GetFraction(double position) const noexcept {
    return maximum == minimum ? 1 : (position - minimum) / (maximum - minimum);
}

int32_t RProgressBar::GetPercentage() const noexcept {
    return RNarrow<int32_t>(RRoundHalfUp(GetFraction(value) * 100));
}

// Called often, and mostly for a change of a few pixels, so only these are repainted.
void RProgressBar::SetValue(double newValue) {
    if (!std::isfinite(newValue) || newValue == value) return;
    const int32_t oldPercentage = GetPercentage();
    const double oldEnd = GetFraction(value);
    value = newValue;
    if (GetPercentage() != oldPercentage) return Invalidate();

    const auto [begin, end] = std::minmax({oldEnd, GetFraction(value)});
    const RSize size = GetSize();
    const int32_t frame = size.height / 2;  // no style has a thicker frame, and the bar begins after it
    const auto toX = [&](double fraction) { return RNarrow<int32_t>((size.width - 1) * fraction); };
    const RRect changed = {toX(std::clamp(begin, 0.0, 1.0)) - frame, 0,
                           toX(std::clamp(end, 0.0, 1.0)) + frame, size.height - 1};
    InvalidateRect(changed.Intersection(GetVisibleRect()));
}

void RProgressBar::Paint(RDrawer& drawer) {
    GetStyle().PaintTracker(*this, drawer, 0, GetFraction(value), false);
}

void RProgressBar::PaintContent(RDrawer& drawer) {
    RContentDataRef::FromText(RString::FromInteger(GetPercentage()) + RString("%"),
                              RTextFlags::Center | RTextFlags::Middle | RTextFlags::SingleLine)
        ->Draw(drawer, GetRect());
}
