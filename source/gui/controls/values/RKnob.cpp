#include "gui/controls/values/RKnob.h"

#include "gui/controls/RDrawerUsingStyle.h"

RRotator::RRotator(RControl& newParent, const RString& newName, std::shared_ptr<RValue> newValue)
    : RControlValue(newParent, newName, std::move(newValue)) {
    SetControlType(RControlType::Rotator);
    layoutRatio = {0, 0};
}

void RRotator::Paint(RDrawer& drawer) {
    const RValue* const shown = GetValue();
    GetStyle().PaintDial(*this, drawer, shown ? shown->GetZero() : 0, shown ? GetShownPosition(*shown) : 0);
}

bool RRotator::OnEvent(const RSystemEvent& event) {
    switch (event.type) {
        case RSystemEvent::LeftDown:
        case RSystemEvent::LeftDoubleClick:
            if (!BeginTyping(GetValue(), event)) BeginDrag(Drag::Relative, GetValue(), event);
            return true;
        case RSystemEvent::MiddleDown:
            BeginDrag(Drag::Relative, GetValue(), event);
            return true;
        case RSystemEvent::RightDown:
            ResetValue();
            return true;
        default:
            return RControlValue::OnEvent(event);
    }
}

RStdCursor RRotator::GetCursor(RPoint point) {
    if (GetDrag() != Drag::None) return RStdCursor::Hollow;
    return CanTypeAt(point, GetKeyState()) ? RStdCursor::Link : RStdCursor::ArrowUpDown;
}

// --- RKnob -----------------------------------------------------------------------------------------------

RKnob::RKnob(RControl& newParent, const RString& newName, std::shared_ptr<RValue> newValue)
    : RRotator(newParent, newName, std::move(newValue)) {
    SetControlType(RControlType::Knob);
    layoutRatio = {100, 0};
}

void RKnob::SetTitle(RContentDataRef newTitle) {
    title = std::move(newTitle);
    title.Change().textFlags = RTextFlags::Center | RTextFlags::Middle | RTextFlags::SingleLine;
    Invalidate();
}

// The title is bold, unless the knob has a font of its own.
RContentDataRef RKnob::MakeTitle() const {
    RContentDataRef shown = title;
    if (!shown->font && GetFont() == RStdFont::Normal) shown.Change().font = RStdFont::Bold;
    return shown;
}

RSize RKnob::GetMinimalContentSize() {
    Actualise();
    RDrawerUsingStyle drawer(*this);
    const RSize text = RRotator::GetMinimalContentSize();
    const RSize titleSize = MakeTitle()->ComputeSize(drawer);
    return text.Union(titleSize);
}

void RKnob::PaintContent(RDrawer& drawer) {
    RRect upper = GetContentRect();
    GetStyle().AdjustContentRect(*this, upper);
    RRect lower = upper;
    upper.bottom = lower.top = (upper.top + upper.bottom) / 2;
    MakeTitle()->Draw(drawer, upper);
    GetContent()->Draw(drawer, lower);
}

// The dial is a square at the left.
bool RKnob::IsOnText(RPoint point) const {
    return point.x > GetSize().height && GetClientRect().Contains(point);
}
