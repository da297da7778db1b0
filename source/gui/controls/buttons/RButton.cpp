#include "gui/controls/buttons/RButton.h"

#include <array>

#include "foundation/texts/RFormatter.h"
#include "foundation/texts/RTranslate.h"
#include "gui/controls/RWindow.h"
#include "gui/controls/stml/RSTML.h"
#include "gui/raster/RColorFunctions.h"
#include "streams/xml/RXMLItem.h"

namespace {

struct StandardButton {
    const char* caption;
    RStdIcon icon;
    RModalValue modalValue;
};
// In the order of RStdButton.
constexpr std::array<StandardButton, 6> standardButtons = {
    {{"Ok", RStdIcon::Ok, RModalValue::Ok},
     {"Cancel", RStdIcon::Cancel, RModalValue::Cancel},
     {"Close", RStdIcon::Cancel, RModalValue::Cancel},
     {"Yes", RStdIcon::Ok, RModalValue::Yes},
     {"No", RStdIcon::Cancel, RModalValue::No},
     {"Process", RStdIcon::Process, RModalValue::None}}};

RContentDataRef Align(RContentDataRef content, RAlignment alignment) {
    content.Change().alignment = alignment;
    return content;
}

void InvalidateButtons(RControl& control) {
    if (dynamic_cast<RButton*>(&control)) control.Invalidate();
    for (RControl* const child : control.GetChildren())
        InvalidateButtons(*child);
}

}  // namespace

RButton::RButton(RControl& newParent, const RString& newName, RContentDataRef newContent)
    : RControlContent(newParent, newName, Align(std::move(newContent), RAlignment::Center)) {
    SetControlType(RControlType::Button);
    highlightsHover = true;
}

RButton::RButton(RControl& newParent, const RString& newName, RStdButton kind) : RButton(newParent, newName) {
    const StandardButton& standard = standardButtons[static_cast<size_t>(kind)];
    SetContent(RContentDataRef({.text = RTranslate(RString::FromStaticText(standard.caption)),
                                .textFlags = RTextFlags::Middle | RTextFlags::SingleLine,
                                .image = standard.icon}));
    modalValue = standard.modalValue;
}

void RButton::SetContent(RContentDataRef newContent) {
    RControlContent::SetContent(Align(std::move(newContent), RAlignment::Center));
}

void RButton::SetSwitchedContent(RContentDataRef newContent) {
    switchedContent = Align(std::move(newContent), RAlignment::Center);
    Invalidate();
}

const RContentDataRef& RButton::GetContent() const {
    return flag.Get() && !switchedContent.IsEmpty() ? switchedContent : RControlContent::GetContent();
}

// --- Its state -------------------------------------------------------------------------------------------

bool RButton::IsSwitched() const noexcept {
    return group ? group->Get() == switchedValue : flag.Get();
}

void RButton::SetSwitched(bool shouldBeSwitched) {
    if (shouldBeSwitched == IsSwitched()) return;
    if (group) return Choose(shouldBeSwitched ? switchedValue : unswitchedValue);
    flag.Set(shouldBeSwitched);
    Invalidate();
}

// Repaints all buttons, because the one that comes up can be anywhere in the window.
void RButton::Choose(int32_t value) {
    group->Set(value);
    InvalidateButtons(GetWindow());
}

void RButton::Bind(RValueLink<bool> newFlag) {
    flag = newFlag;
    Invalidate();
}

void RButton::BindChoice(RValueLink<int32_t> chosenValue, int32_t buttonValue) {
    group = chosenValue;
    switchedValue = buttonValue;
    Invalidate();
}

bool RButton::SaveState(RXMLItem& item) const {
    const bool hasState = RControlContent::SaveState(item);
    if (!isSwitchable || group || flag.IsLinked()) return hasState;  // the value's owner saves it
    item.SetAttributeInt("switched", IsSwitched());
    return true;
}

void RButton::LoadState(const RXMLItem& item) {
    const RControlPointer self(this);
    RControlContent::LoadState(item);
    const RString* const state = item.FindAttribute("switched");
    if (!self || !state || !isSwitchable || group || flag.IsLinked()) return;
    SetSwitched(state->ToInteger() != 0);
}

// --- Clicks ----------------------------------------------------------------------------------------------

void RButton::Click(RPoint point) {
    if (isSwitchable) {
        if (!IsSwitched() || !group || canBeUnswitched) SetSwitched(!IsSwitched());
        PostChangeEvent();
    }
    RControlContent::Click(point);
    if (modalValue != RModalValue::None) GetWindow().CloseWithResult(modalValue);
}

bool RButton::OnEvent(const RSystemEvent& event) {
    if (event.type == RSystemEvent::LeftDown || event.type == RSystemEvent::LeftUp) return true;
    return (event.IsPressKey() && HandlePressKey(event)) || RControlContent::OnEvent(event);
}

bool RButton::HandleWindowEvent(const RSystemEvent& event) {
    return (event.keyCode == RKey::Enter && HandlePressKey(event)) ||
           RControlContent::HandleWindowEvent(event);
}

bool RButton::HandlePressKey(const RSystemEvent& event) {
    RWindowFocus& focus = GetWindow().focus;
    if (event.type == RSystemEvent::KeyDown) {
        if (focus.PressEnter(*this)) OnEnterDown(event.point);
        return true;
    }
    if (event.type != RSystemEvent::KeyUp || !focus.ReleaseEnter(*this)) return false;
    OnEnterUp(event.point);
    return true;
}

// --- Painting --------------------------------------------------------------------------------------------

uint8_t RButton::GetPaintState() const {
    const uint8_t state = RControlContent::GetPaintState();
    const bool isDown = IsSwitched() || GetWindow().focus.IsEnterPressed(*this);
    return isDown ? state | RPaintState::Pressed : state;
}

void RButton::Paint(RDrawer& drawer) {
    if (GetControlType() != RControlType::NoBackground) return RControlContent::Paint(drawer);
    const uint8_t state = GetPaintState();
    const bool isPressed = state & RPaintState::Pressed;
    isContentInverted = GetParent()->isContentInverted != isPressed;  // pressed: the opposite of the parent
    if (!(state & (RPaintState::Pressed | RPaintState::Highlighted))) return;
    const RColor plain = drawer.GetColor(highlightColor);
    const RColor color = isPressed ? RMultiplyAlpha(RInvertChannels(plain), 230) : RMultiplyAlpha(plain, 30);
    drawer.FillRectangle(RRect::FromCorner({}, GetSize()), RMultiplyAlpha(color, drawer.GetStateAlpha()),
                         RColorOp::Alphablend);
}

// --- RRepeaterButton -------------------------------------------------------------------------------------

RRepeaterButton::RRepeaterButton(RControl& newParent, const RString& newName, RContentDataRef newContent)
    : RButton(newParent, newName, std::move(newContent)) {
    clicksOnRelease = false;
}

bool RRepeaterButton::OnEvent(const RSystemEvent& event) {
    const RControlPointer self(this);
    if (event.type == RSystemEvent::LeftDown) Begin(event.point);
    if (event.type == RSystemEvent::LeftUp) StopTimer();
    return !self || RButton::OnEvent(event);
}

void RRepeaterButton::Begin(RPoint point) {
    constexpr int32_t initialMilliseconds = 200;
    // If the button is pressed by the mouse and by Enter at once, it is repeating already.
    if (IsPressed() && GetWindow().focus.IsEnterPressed(*this)) return;
    periodMilliseconds = initialMilliseconds;
    StartTimer(periodMilliseconds);
    Click(point);
}

void RRepeaterButton::OnTimer() {
    constexpr int32_t shortestMilliseconds = 40;
    if (!IsPressed() && !GetWindow().focus.IsEnterPressed(*this)) return StopTimer();
    periodMilliseconds = std::max(periodMilliseconds * 9 / 10, shortestMilliseconds);
    StartTimer(periodMilliseconds);
    Click(GetCursorPos() + GetWindowPosition());
}

// --- RButtonWithInfo -------------------------------------------------------------------------------------

RButtonWithInfo::RButtonWithInfo(RControl& newParent, const RString& newName, const RString& title,
                                 const RString& info, std::optional<RStdIcon> icon)
    : RButton(newParent, newName) {
    RString picture;
    if (icon) picture = RFormat("<img icon={0} align=center valign=center>", RGetEnumName(*icon));
    RControlContent::SetContent(
        Align(RSTML::MakeContent(RFormat("<tr padding=0 cellspaces=0 height=100%>"
                                         "<td valign=center width=MaxStdIconSizeX padding=3>{0}</td>"
                                         "<td valign=center autosize=1><p><b>{1}</b><p>{2}</td></tr>",
                                         picture, title, info)),
              RAlignment::LeftCenter));
}
