#include "gui/controls/values/RControlValue.h"

#include <algorithm>
#include <utility>

#include "foundation/texts/RFormatter.h"
#include "foundation/texts/RTranslate.h"
#include "gui/controls/RDrawerUsingStyle.h"
#include "gui/controls/RHoldWindow.h"
#include "gui/controls/RStaleAnswerGuard.h"
#include "gui/controls/dialogs/REditTextDialog.h"
#include "gui/controls/values/RChoiceWindow.h"
#include "gui/raster/RColorFunctions.h"
#include "gui/system/RWindows.h"
#include "streams/xml/RXMLItem.h"
#include "values/RRounding.h"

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

// --- Display ---------------------------------------------------------------------------------------------

// If the user drags one end of an interval over the other one, the drag continues with the other end.
void RControlValue::OrderLimits() {
    const double low = value->GetRelative();
    const double high = maximum->GetRelative();
    if (low <= high) return;
    value->SetRelative(high);
    maximum->SetRelative(low);
    if (dragged) dragged = dragged == value.get() ? maximum.get() : value.get();
}

void RControlValue::Actualise() {
    const auto getText = [this](const RValue& shown) {
        return drag == Drag::None ? shown.GetShownText() : shown.GetText();
    };
    RString text;
    if (value && maximum) {
        OrderLimits();
        text = getText(*value) + RString(" .. ") + getText(*maximum);
    } else if (value) {
        text = getText(*value);
    }
    SetContent(RContentDataRef::FromText(
        text, RTextFlags::Center | RTextFlags::Middle | RTextFlags::SingleLine | RTextFlags::Dots));
}

void RControlValue::UpdateGeometry() {
    RControlContent::UpdateGeometry();
    Actualise();
}

// Has room for the longest text, so that the size stays the same when the value changes.
RSize RControlValue::GetMinimalContentSize() {
    constexpr int32_t maximalChoices = 50;  // up to this many are all measured; of others, only a few are
    constexpr int32_t sampleCount = 9;
    RDrawerUsingStyle drawer(*this);
    RSize size = GetContent()->ComputeSize(drawer);
    if (!value || maximum) return size;
    const bool hasFewChoices = HasChoices() && value->GetCount() <= maximalChoices;
    const int32_t textCount = hasFewChoices ? value->GetCount() : sampleCount;
    for (int32_t index = 0; index < textCount; ++index) {
        const RString text = hasFewChoices ? value->GetTextAtIndex(index)
                                           : value->GetTextAt(static_cast<double>(index) / (textCount - 1));
        size.width = std::max(size.width, RContentDataRef::FromText(text)->ComputeSize(drawer).width);
    }
    return size;
}

void RControlValue::PaintContent(RDrawer& drawer) {
    if (valueBarAlpha != 0 && value) {
        const RRect& area = GetClientRect();
        const auto length = RNarrow<int32_t>(RRoundHalfUp(GetShownPosition(*value) * area.Width()));
        drawer.FillRectangle({area.left, area.top, std::min(area.left + length, area.right), area.bottom},
                             RMultiplyAlpha(drawer.GetColor(RStdColor::Shape), valueBarAlpha),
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

bool RControlValue::EnterText(RValue& target, const RString& text) {
    if (text == target.GetText()) return true;
    if (!target.SetText(text)) return false;
    Report();
    return true;
}

void RControlValue::AskForText(RValue& target) {
    const std::shared_ptr<RValue> editedValue = &target == maximum.get() ? maximum : value;
    const RString info =
        RTranslate(editedValue == maximum ? RString("Enter new maximum value") : RString("Enter new value"));
    const auto accept = [this, editedValue](const RString& text) {
        const bool isShown =
            editedValue == value || editedValue == maximum;  // it may show other values by now
        if (!isShown || EnterText(*editedValue, text)) return RString();
        return RFormat(RTranslate("Enter a value like {0}"), editedValue->GetText());
    };
    RHoldWindow<REditTextDialog>(*this)
        .Make(*this,
              REditTextDialog::Question{
                  .info = info, .text = target.GetText(), .filter = target.GetCharFilter(), .accept = accept})
        .ShowModeless();
    // The second press of a double click must not hit the prompt, which can be under the pointer by then.
    RWindows::Get().IgnoreClicksFor(400);
}

void RControlValue::CycleChoice(int32_t step) {
    if (!HasChoices()) return;
    const int64_t count = value->GetCount();
    const int64_t next = (int64_t{value->GetIndex()} + step) % count;
    if (value->SetIndex(static_cast<int32_t>(next < 0 ? next + count : next))) Report();
}

void RControlValue::ShowValueMenu() {
    if (!HasChoices()) return;
    const RStaleAnswerGuard guard(*this);
    const std::shared_ptr<RValue> editedValue = value;
    const std::optional<int32_t> chosen = RChoiceWindow::Ask(*this, *editedValue);
    if (chosen && guard.IsValid() && value == editedValue && editedValue->SetIndex(*chosen)) Report();
}

// --- Saved state -----------------------------------------------------------------------------------------

namespace {

// A value saves itself under its name, which need not be a valid name in XML.
void SaveValue(const RValue& value, RXMLItem& item) {
    RXMLItem saved;
    value.Save(saved);
    item.SetAttribute(RControl::MakeStateName(value.GetName()), saved.GetAttribute(value.GetName()));
}

void LoadValue(RValue& value, const RXMLItem& item) {
    RXMLItem saved;
    if (const RString* const text = item.FindAttribute(RControl::MakeStateName(value.GetName())))
        saved.SetAttribute(value.GetName(), *text);
    value.Load(saved);
    value.Validate();
}

}  // namespace

bool RControlValue::SaveState(RXMLItem& item) const {
    const bool hasState = RControlContent::SaveState(item);
    if (!value || value->IsLinked()) return hasState;  // the owner of the number saves it
    SaveValue(*value, item);
    if (maximum) SaveValue(*maximum, *item.AppendSubItem("MaxValue"));
    return true;
}

void RControlValue::LoadState(const RXMLItem& item) {
    const RControlPointer self(this);
    RControlContent::LoadState(item);
    if (!self || !value || value->IsLinked()) return;
    LoadValue(*value, item);
    const RXMLItem* const last = item.FindSubItem("MaxValue");
    if (maximum) LoadValue(*maximum, last ? *last : RXMLItem());
    Actualise();
}

// --- Drags -----------------------------------------------------------------------------------------------

bool RControlValue::IsFine(const RSystemEvent& event) const noexcept {
    return (event.modifiers & RSystemEvent::Control) || IsPressed(RSystemEvent::MiddleButton);
}

bool RControlValue::Hold(const RSystemEvent& press) {
    if (heldButton != 0 && heldButton != press.GetButton()) return false;
    RControlValue::OnPressCancelled();
    heldButton = press.GetButton();
    return true;
}

void RControlValue::BeginDrag(Drag kind, RValue* target, const RSystemEvent& event) {
    if (!target || !Hold(event)) return;
    drag = kind;
    dragged = target;
    dragOrigin = target->GetRelative();
    anchor = event.point;
    if (kind == Drag::Absolute) ContinueDrag(event);
}

void RControlValue::ContinueDrag(const RSystemEvent& move) {
    if (drag == Drag::None) return;
    if (drag == Drag::Absolute) return Move(dragged, GetPositionAt(ToControl(move)));

    Step(dragged, (anchor.y - move.point.y) * GetStepsPerPixel(move));
    if (move.point != anchor && !SetCursorPos(anchor - GetWindowPosition())) anchor = move.point;
}

bool RControlValue::CanTypeAt(RPoint point, uint8_t modifiers) const {
    return value && canBeTyped && ((modifiers & RSystemEvent::Shift) || IsOnText(point));
}

bool RControlValue::TypeOnRelease(RValue* target, const RSystemEvent& press) {
    if (!target || !canBeTyped || !Hold(press)) return false;
    typedValue = target;
    return true;
}

// Only the button that began the drag ends it. Others may be pressed and released meanwhile, to get fine
// steps, for instance.
void RControlValue::EndPress(const RSystemEvent& release) {
    if (heldButton != release.GetButton()) return;
    RValue* const target = typedValue;
    RControlValue::OnPressCancelled();
    Actualise();
    if (target && RRect::FromCorner({}, GetSize()).Contains(GetCursorPos())) AskForText(*target);
}

void RControlValue::OnPressCancelled() {
    drag = Drag::None;
    dragged = nullptr;
    typedValue = nullptr;
    heldButton = 0;
}

// --- Events ----------------------------------------------------------------------------------------------

// Derived classes handle presses.
bool RControlValue::OnEvent(const RSystemEvent& event) {
    if (!value) return RControlContent::OnEvent(event);
    switch (event.type) {
        case RSystemEvent::LeftUp:
        case RSystemEvent::RightUp:
        case RSystemEvent::MiddleUp:
            EndPress(event);
            return true;
        case RSystemEvent::MouseMove:
            ContinueDrag(event);
            return drag != Drag::None;
        case RSystemEvent::MouseWheel:
            // If the wheel scrolls a view, it must not change the values that pass under the pointer.
            if (!IsFocused() && IsInScrollingView()) return false;
            Step(GetTarget(event), event.GetWheelSteps() * GetStepsPerNotch());
            return true;
        case RSystemEvent::KeyDown:
        case RSystemEvent::KeyUp:
            return HandleKey(event) || RControlContent::OnEvent(event);
        default:
            return RControlContent::OnEvent(event);
    }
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
