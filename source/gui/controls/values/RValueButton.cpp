#include "gui/controls/values/RValueButton.h"

RValueButton::RValueButton(RControl& newParent, const RString& newName, std::shared_ptr<RValue> newValue)
    : RControlValue(newParent, newName, std::move(newValue)) {
    SetControlType(RControlType::Edit);
    valueBarAlpha = 50;
    highlightsHover = true;
    layoutRatio.y = 0;
}

void RValueButton::Click(RPoint point) {
    const RControlPointer self(this);
    const bool isPlain = !(GetKeyState() & RSystemEvent::Control);
    if (HandlesClicks() && cyclesChoices && isPlain)
        CycleChoice(1);
    else if (HandlesClicks())
        ShowValueMenu();
    if (self) RControlValue::Click(point);
}

bool RValueButton::OnEvent(const RSystemEvent& event) {
    switch (event.type) {
        case RSystemEvent::LeftDown:
            if (!HandlesClicks() && !BeginTyping(GetValue(), event))
                BeginDrag(Drag::Relative, GetValue(), event);
            return true;
        case RSystemEvent::LeftDoubleClick:
            return !HandlesClicks() && TypeOnRelease(GetValue(), event);
        case RSystemEvent::MiddleDown:
            BeginDrag(Drag::Relative, GetValue(), event);
            return true;
        case RSystemEvent::RightDown:
            if (cyclesChoices && !(event.modifiers & RSystemEvent::Control))
                CycleChoice(-1);
            else
                ResetValue();
            return true;
        default:
            return RControlValue::OnEvent(event);
    }
}

RStdCursor RValueButton::GetCursor(RPoint point) {
    if (GetDrag() != Drag::None) return RStdCursor::Hollow;
    return HandlesClicks() || CanTypeAt(point, GetKeyState()) ? RStdCursor::Link : RStdCursor::ArrowUpDown;
}
