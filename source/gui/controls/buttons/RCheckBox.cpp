#include "gui/controls/buttons/RCheckBox.h"

#include <algorithm>

#include "foundation/texts/RFormatter.h"
#include "gui/controls/RStyle.h"
#include "gui/controls/RWindow.h"
#include "gui/controls/stml/RSTML.h"
#include "streams/xml/RXMLItem.h"

RCheckBox::RCheckBox(RControl& newParent, const RString& newName, RContentDataRef newContent,
                     RCheckBoxState initialState)
    : RControlContent(newParent, newName, std::move(newContent)), state(initialState) {
    SetControlType(RControlType::CheckBox);
    highlightsHover = true;
    layoutRatio.y = 0;
}

RCheckBox::~RCheckBox() {
    if (group) std::erase(group->boxes, this);
}

// --- Its state -------------------------------------------------------------------------------------------

RCheckBoxState RCheckBox::GetState() const noexcept {
    if (!flag.IsLinked()) return state;
    return flag.Get() ? RCheckBoxState::On : RCheckBoxState::Off;
}

void RCheckBox::Store(RCheckBoxState newState) {
    if (newState == GetState()) return;
    if (flag.IsLinked())
        flag.Set(newState != RCheckBoxState::Off);
    else
        state = newState;
    Invalidate();
}

void RCheckBox::SetState(RCheckBoxState newState) {
    if (!group)
        Store(newState);
    else if (newState != RCheckBoxState::Off)
        group->Select(*this);
}

void RCheckBox::Bind(RValueLink<bool> newFlag) {
    const RCheckBoxState old = GetState();
    flag = newFlag;
    if (!flag.IsLinked()) state = flag.Get() ? RCheckBoxState::On : RCheckBoxState::Off;
    if (GetState() == old) return;
    Invalidate();
    if (group && GetState() != RCheckBoxState::Off) group->Select(*this);
}

bool RCheckBox::SaveState(RXMLItem& item) const {
    const bool hasState = RControlContent::SaveState(item);
    if (flag.IsLinked()) return hasState;  // the owner of the flag saves it
    item.SetAttributeInt("check", static_cast<int32_t>(state));
    return true;
}

void RCheckBox::LoadState(const RXMLItem& item) {
    const RControlPointer self(this);
    RControlContent::LoadState(item);
    const RString* const text = item.FindAttribute("check");
    if (!self || !text || flag.IsLinked()) return;
    const int64_t number = text->ToInteger();
    if (number >= 0 && number < static_cast<int64_t>(pictures.size()))
        SetState(static_cast<RCheckBoxState>(number));
}

void RCheckBox::Toggle() {
    const RCheckBoxState old = GetState();
    if (hasThreeStates && !flag.IsLinked() && old == RCheckBoxState::On)
        SetState(RCheckBoxState::Grayed);
    else
        SetState(old == RCheckBoxState::Off ? RCheckBoxState::On : RCheckBoxState::Off);
    PostChangeEvent();
}

bool RCheckBox::OnEvent(const RSystemEvent& event) {
    if (event.type == RSystemEvent::LeftDown) {
        Toggle();
        return true;
    }
    if (!event.IsPressKey()) return RControlContent::OnEvent(event);
    RWindowFocus& focus = GetWindow().focus;
    if (event.type == RSystemEvent::KeyUp) return focus.ReleaseEnter(*this);
    if (event.type != RSystemEvent::KeyDown) return false;
    if (focus.PressEnter(*this)) Toggle();
    return true;
}

// --- Looks -----------------------------------------------------------------------------------------------

int32_t RCheckBox::GetMarkWidth() const {
    return GetStyle().GetStdSpace(RStdSpace::CheckBoxIconSize);
}

RSize RCheckBox::GetMinimalContentSize() {
    const RSize size = RControlContent::GetMinimalContentSize();
    return {size.width + GetMarkWidth(), size.height};
}

int32_t RCheckBox::ComputePlasticSize(RAxis axis, int32_t crossSize) {
    const int32_t mark = GetMarkWidth();
    return axis == RAxis::Horizontal ? RControlContent::ComputePlasticSize(axis, crossSize) + mark
                                     : RControlContent::ComputePlasticSize(axis, crossSize - mark);
}

void RCheckBox::AdjustRects(RRect& frame, RRect& client) {
    frame.left += GetMarkWidth();
    client.left += GetMarkWidth();
}

void RCheckBox::SetPicture(RCheckBoxState shownState, std::shared_ptr<const RBitmap> picture, uint8_t alpha) {
    pictures[static_cast<size_t>(shownState)] = {std::move(picture), alpha};
    Invalidate();
}

void RCheckBox::Paint(RDrawer& drawer) {
    const Picture& picture = pictures[static_cast<size_t>(GetState())];
    GetStyle().PaintCheckBox(*this, drawer,
                             {GetState(), group != nullptr, picture.bitmap.get(), picture.alpha});
}

// --- RCheckBoxGroup --------------------------------------------------------------------------------------

RCheckBoxGroup::~RCheckBoxGroup() {
    for (RCheckBox* const box : boxes)
        box->group = nullptr;
}

void RCheckBoxGroup::Add(RCheckBox& box) {
    if (box.group) std::erase(box.group->boxes, &box);
    if (GetSelected()) box.Store(RCheckBoxState::Off);
    box.group = this;
    boxes.push_back(&box);
    box.Invalidate();
}

RCheckBox* RCheckBoxGroup::GetSelected() const noexcept {
    const auto found = std::find_if(boxes.begin(), boxes.end(), [](const RCheckBox* box) {
        return box->GetState() != RCheckBoxState::Off;
    });
    return found == boxes.end() ? nullptr : *found;
}

int32_t RCheckBoxGroup::GetSelectedIndex() const noexcept {
    const RCheckBox* const selected = GetSelected();
    return selected ? static_cast<int32_t>(std::find(boxes.begin(), boxes.end(), selected) - boxes.begin())
                    : -1;
}

void RCheckBoxGroup::Select(RCheckBox& selected) {
    for (RCheckBox* const box : boxes)
        box->Store(box == &selected ? RCheckBoxState::On : RCheckBoxState::Off);
}

void RCheckBoxGroup::SelectNone() {
    for (RCheckBox* const box : boxes)
        box->Store(RCheckBoxState::Off);
}

// --- RCheckBoxWithInfo -----------------------------------------------------------------------------------

RCheckBoxWithInfo::RCheckBoxWithInfo(RControl& newParent, const RString& newName, const RString& title,
                                     const RString& info, RCheckBoxState initialState)
    : RCheckBox(newParent, newName, RSTML::MakeContent(RFormat("<left><b>{0}</b><left>{1}", title, info)),
                initialState) {
    RContentDataRef centered = GetContent();
    centered.Change().alignment = RAlignment::LeftCenter;
    SetContent(std::move(centered));
    isPlastic = true;
    minimalClientSize.width = 260;
}
