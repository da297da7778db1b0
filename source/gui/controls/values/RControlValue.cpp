#include "gui/controls/values/RControlValue.h"

#include <algorithm>
#include <array>
#include <utility>

#include "foundation/RTranslate.h"
#include "gui/controls/RFade.h"
#include "gui/controls/dialogs/REditTextDialog.h"
#include "gui/controls/values/RChoiceWindow.h"
#include "gui/controls/values/RNearestChoice.h"

namespace {

// Of a press, a double click or a release.
uint8_t GetButton(const RSystemEvent& event) {
    constexpr std::array<uint8_t, 3> buttons = {RSystemEvent::LeftButton, RSystemEvent::RightButton,
                                                RSystemEvent::MiddleButton};
    return buttons[static_cast<size_t>(event.type) % buttons.size()];
}

}  // namespace

RControlValue::RControlValue(RControl& newParent, const RString& newName, std::shared_ptr<RValue> newValue,
                             std::shared_ptr<RValue> newMaximum)
    : RControlContent(newParent, newName), value(std::move(newValue)), maximum(std::move(newMaximum)) {
    RControlValue::Actualise();
}

void RControlValue::SetValue(std::shared_ptr<RValue> newValue, std::shared_ptr<RValue> newMaximum) {
    RControlValue::OnPressCancelled();
    value = std::move(newValue);
    maximum = std::move(newMaximum);
    Actualise();
}

// --- What it shows ---------------------------------------------------------------------------------------

// The user may drag one end of an interval over the other one: he goes on with that one.
void RControlValue::OrderLimits() {
    const double low = value->GetRelative();
    const double high = maximum->GetRelative();
    if (low <= high) return;
    value->SetRelative(high);
    maximum->SetRelative(low);
    if (dragged) dragged = dragged == value.get() ? maximum.get() : value.get();
}

void RControlValue::Actualise() {
    RString text;
    if (value && maximum) {
        OrderLimits();
        text = value->GetText() + RString(" .. ") + maximum->GetText();
    } else if (value) {
        text = value->GetText();
    }
    SetContent(
        RContentDataRef::FromText(text, RTextFlags::Center | RTextFlags::Middle | RTextFlags::SingleLine));
}

void RControlValue::UpdateGeometry() {
    RControlContent::UpdateGeometry();
    Actualise();
}

void RControlValue::PaintContent(RDrawer& drawer) {
    if (valueBarAlpha != 0 && value) {
        RRect bar = GetClientRect();
        const auto length = RNarrow<int32_t>(RRoundHalfUp(value->GetRelative() * bar.Width()));
        bar.right = std::clamp(bar.left + length, bar.left, std::max(bar.left, bar.right));
        drawer.FillRectangle(bar, RFade(drawer.GetColor(RStdColor::Shape), valueBarAlpha),
                             RColorOp::Alphablend);
    }
    RControlContent::PaintContent(drawer);
}

// --- Changes ---------------------------------------------------------------------------------------------

void RControlValue::Report() {
    Actualise();
    PostChangeEvent();
}

void RControlValue::Step(RValue* target, int32_t count) {
    if (target && count != 0 && target->StepFine(count)) Report();
}

void RControlValue::Move(RValue* target, double position) {
    if (target && target->SetRelative(std::clamp(position, 0.0, 1.0))) Report();
}

void RControlValue::ResetValue() {
    const bool isValueChanged = value && value->SetDefault();
    const bool isMaximumChanged = maximum && maximum->SetDefault();
    if (isValueChanged || isMaximumChanged) Report();
}

void RControlValue::EnterText(RValue& target, const RString& text) {
    if (target.SetText(text)) Report();
}

void RControlValue::AskForText(RValue& target) {
    const std::shared_ptr<RValue> asked = &target == maximum.get() ? maximum : value;
    const RString info =
        RTranslate(asked == maximum ? RString("Enter new maximum value") : RString("Enter new value"));
    auto* const dialog = new REditTextDialog(
        *this, {.info = info, .text = target.GetText(), .filter = target.GetCharFilter()});
    prompt.reset(dialog);
    dialog->onText.Connect(this, [asked](RControlValue& self, const ROnStringParams& answer) {
        // It may show other values by now.
        if (asked == self.value || asked == self.maximum) self.EnterText(*asked, answer.text);
    });
    dialog->ShowModeless();
}

void RControlValue::CycleChoice(int32_t step) {
    if (!HasChoices()) return;
    const int64_t count = value->GetCount();
    const int64_t next = (int64_t{RGetNearestChoice(*value)} + step) % count;
    if (value->SetIndex(static_cast<int32_t>(next < 0 ? next + count : next))) Report();
}

void RControlValue::ShowValueMenu() {
    if (!HasChoices()) return;
    const RControlPointer self(this);
    const std::shared_ptr<RValue> asked = value;
    const std::optional<int32_t> chosen = RChoiceWindow::Ask(*this, *asked);
    if (chosen && self && value == asked && asked->SetIndex(*chosen)) Report();
}

// --- Drags -----------------------------------------------------------------------------------------------

bool RControlValue::IsFine(const RSystemEvent& event) const noexcept {
    return (event.modifiers & RSystemEvent::Control) || IsPressed(RSystemEvent::MiddleButton);
}

bool RControlValue::Hold(const RSystemEvent& press) {
    if (heldButton != 0 && heldButton != GetButton(press)) return false;
    RControlValue::OnPressCancelled();
    heldButton = GetButton(press);
    return true;
}

void RControlValue::BeginDrag(Drag kind, RValue* target, const RSystemEvent& event) {
    if (!target || !Hold(event)) return;
    drag = kind;
    dragged = target;
    dragOrigin = target->GetRelative();
    anchor = event.point;
    if (kind == Drag::Absolute) ContinueDrag(event, 0);
}

void RControlValue::ContinueDrag(const RSystemEvent& event, int32_t stepsPerPixel) {
    if (drag == Drag::None) return;
    if (drag == Drag::Absolute) return Move(dragged, GetPositionAt(ToControl(event)));

    Step(dragged, (anchor.y - event.point.y) * stepsPerPixel);
    if (event.point != anchor && !SetCursorPos(anchor - GetWindowPosition())) anchor = event.point;
}

bool RControlValue::IsTyping(uint8_t modifiers, RPoint point) const {
    return value && canBeTyped && ((modifiers & RSystemEvent::Shift) || IsOnText(point));
}

bool RControlValue::TypeOnRelease(RValue* target, const RSystemEvent& press) {
    if (!target || !canBeTyped || !Hold(press)) return false;
    typed = target;
    return true;
}

void RControlValue::EndPress(const RSystemEvent& release) {
    if (heldButton != GetButton(release)) return;
    RValue* const target = typed;
    RControlValue::OnPressCancelled();
    if (target && RRect::FromCorner({}, GetSize()).Contains(GetCursorPos())) AskForText(*target);
}

void RControlValue::OnPressCancelled() {
    drag = Drag::None;
    dragged = nullptr;
    typed = nullptr;
    heldButton = 0;
}

// --- The wheel and keys ----------------------------------------------------------------------------------

bool RControlValue::OnEvent(const RSystemEvent& event) {
    if (!value) return RControlContent::OnEvent(event);
    if (event.type == RSystemEvent::MouseWheel) {
        Step(GetTarget(event), event.GetWheelSteps() * GetStepsPerNotch());
        return true;
    }
    const bool isKey = event.type == RSystemEvent::KeyDown || event.type == RSystemEvent::KeyUp;
    return (isKey && HandleKey(event)) || RControlContent::OnEvent(event);
}

bool RControlValue::HandleKey(const RSystemEvent& event) {
    const bool isDown = event.type == RSystemEvent::KeyDown;
    switch (event.keyCode) {
        case RKey::Escape:
        case RKey::Backspace:
            if (drag == Drag::None) return false;
            if (isDown && dragged->SetRelative(dragOrigin)) Report();
            return true;
        case RKey::Home:
        case RKey::End:
            if (isDown) Move(GetTarget(event), event.keyCode == RKey::End);
            return true;
        case RKey::Left:
        case RKey::Down:
            if (isDown) Step(GetTarget(event), -1);
            return true;
        case RKey::Right:
        case RKey::Up:
            if (isDown) Step(GetTarget(event), 1);
            return true;
        default:
            return false;
    }
}
