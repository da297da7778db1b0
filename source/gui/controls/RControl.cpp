#include "gui/controls/RControl.h"

#include <algorithm>

#include "gui/controls/RDrawerUsingStyle.h"
#include "gui/controls/RStyle.h"
#include "gui/controls/RWindow.h"
#include "gui/controls/buttons/RCaptionBar.h"
#include "gui/raster/drawing/RDrawerToRBitmap.h"
#include "gui/system/RWindows.h"

namespace {

RString MakeName(const RString& name) {
    static int32_t nextNumber = 0;
    return name.IsEmpty() ? RString::FromInteger(nextNumber++) : name;
}

}  // namespace

// --- The tree --------------------------------------------------------------------------------------------

RControl::RControl(RControl& newParent, const RString& newName)
    : rootWindow(newParent.rootWindow), parentControl(&newParent), controlName(MakeName(newName)) {
    newParent.children.insert(newParent.GetEndOfChildren(), this);
}

RControl::RControl(RWindow& self, const RString& newName)
    : rootWindow(self), parentControl(nullptr), controlName(MakeName(newName)) {}

RControl::~RControl() {
    if (selfAnchor) *selfAnchor = nullptr;
    if (collapseGroup) std::erase(*collapseGroup, this);
    if (!parentControl) return;  // RWindow's destructor has done all of this

    StopTimer();
    DeleteContents();
    rootWindow.Forget(*this);
    if (parentLayout) parentLayout->RemoveControl(*this);
    if (parentControl->clientControl == this) parentControl->clientControl = nullptr;
    std::erase(parentControl->children, this);
}

void RControl::DeleteContents() {
    heldWindows.clear();  // first, because they may use the controls below
    captionBar.reset();
    DeleteChildren();
    tags.Clear();  // last, because children may use them
}

void RControl::DeleteChildren(size_t first) {
    DeleteLayouts();
    SetClientControl(nullptr);
    // Deleting a child may delete others, too, so the search starts again each time.
    while (true) {
        const auto begin = children.begin() + static_cast<ptrdiff_t>(std::min(first, children.size()));
        const auto owned =
            std::find_if(begin, children.end(), [](const RControl* child) { return child->belongsToParent; });
        if (owned == children.end()) break;
        delete *owned;
    }
    scrollOffset = {};
}

void RControl::MoveLastChildTo(size_t index) {
    const auto end = GetEndOfChildren();
    const auto position = children.begin() + static_cast<ptrdiff_t>(index);
    if (position < end) std::rotate(position, end - 1, end);
}

// Returns the end of the regular children. The caption bar always comes after them.
std::vector<RControl*>::iterator RControl::GetEndOfChildren() noexcept {
    return children.end() - (captionBar ? 1 : 0);
}

const std::shared_ptr<RControl*>& RControl::GetAnchor() {
    if (!selfAnchor) selfAnchor = std::make_shared<RControl*>(this);
    return selfAnchor;
}

// For loops in which a call may delete any of the children.
std::vector<RControlPointer<>> RControl::GetChildPointers() const {
    return {children.begin(), children.end()};
}

bool RControl::Contains(const RControl* other) const noexcept {
    while (other && other != this)
        other = other->parentControl;
    return other;
}

RControl* RControl::ChildAt(RPoint point) const {
    const RStyle& style = GetStyle();
    const auto found = std::find_if(children.rbegin(), children.rend(), [&](const RControl* child) {
        const RPoint childPoint = point - child->geometry.windowPosition;
        return child->isVisible && style.IsPointInControl(*child, childPoint) &&
               child->IsMouseTargetAt(childPoint);
    });
    return found == children.rend() ? nullptr : *found;
}

RControl& RControl::DescendantAt(RPoint point) {
    RControl* found = this;
    while (RControl* const child = found->ChildAt(point))
        found = child;
    return *found;
}

// --- Looks -----------------------------------------------------------------------------------------------

RStyle& RControl::GetStyle() const {
    return rootWindow.GetStyleInUse();
}

void RControl::SetControlType(RControlType type) {
    controlType = type;
    Invalidate();
}

void RControl::SetFont(RStdFont newFont) {
    controlFont = newFont;
    Invalidate();
}

void RControl::SetCaption(const RString& text, RCaptionType type) {
    if (captionContent.IsEmpty() && captionText == text && captionType == type) return;
    captionContent = {};
    captionText = text;
    captionType = type;
    if (!parentControl) rootWindow.ShowCaption();
    Update();
}

void RControl::SetCaptionType(RCaptionType type) {
    captionType = type;
    Update();
}

void RControl::SetCaptionContent(RContentDataRef content) {
    captionContent = std::move(content);
    Update();
}

RCaptionBar& RControl::GetCaptionBar() {
    if (!captionBar) captionBar = std::make_unique<RCaptionBar>(*this);
    return *captionBar;
}

RButton& RControl::AddCaptionButton(const RString& name, RContentDataRef content) {
    RButton& button = GetCaptionBar().AddButton(name, std::move(content));
    Update();
    return button;
}

std::vector<RButton*> RControl::GetCaptionButtons() const {
    return captionBar ? captionBar->GetButtons() : std::vector<RButton*>();
}

bool RControl::HasHelpButton() const {
    return !usesParentHelp && (!helpText.IsEmpty() || GetUsage() || HasHelpInside());
}

bool RControl::HasHelpInside() const {
    return std::any_of(children.begin(), children.end(), [](const RControl* child) {
        return child->isVisible && (!child->helpText.IsEmpty() || child->HasHelpInside());
    });
}

void RControl::ShowHelp(HelpRequest request) {
    if (showHelp) showHelp(*this, request);
}

// --- States ----------------------------------------------------------------------------------------------

bool RControl::IsShown() const noexcept {
    if (GetSize().IsEmpty()) return false;
    for (const RControl* control = this; control; control = control->parentControl) {
        if (!control->isVisible) return false;
        // Overlays of a collapsed control, such as its caption bar, remain visible.
        if (control->parentControl && control->parentControl->isCollapsed && !control->isOverlay)
            return false;
    }
    return true;
}

bool RControl::IsEnabled() const noexcept {
    if (!isEnabled) return false;
    for (const RControl* control = this; control->parentControl; control = control->parentControl) {
        if (!control->parentControl->isEnabled) return false;
        if (!control->parentControl->areContentsEnabled && !control->isClickThrough) return false;
    }
    return true;
}

void RControl::SetVisible(bool shouldBeVisible) {
    if (isVisible == shouldBeVisible) return;
    if (!parentControl) return shouldBeVisible ? rootWindow.ShowWindow() : rootWindow.HideWindow();
    const RControlPointer self(this);
    const bool wasShown = IsShown();
    isVisible = shouldBeVisible;
    if (wasShown) LoseInput();
    if (!self) return;
    if (wasShown) NotifyHidden();
    if (!self) return;
    if (linkedControl) linkedControl->SetVisible(shouldBeVisible);
    if (!self) return;

    if (geometry.isLaidOut)
        parentControl->Update();
    else
        parentControl->InvalidateRect(GetRectInParent());
}

void RControl::NotifyHidden() {
    const RControlPointer self(this);
    ReleaseImage();
    rootWindow.Deliver(*this, {.type = RSystemEvent::WindowHidden});
    if (!self) return;
    for (const RControlPointer<>& child : GetChildPointers())
        if (child && child->isVisible) child->NotifyHidden();
}

// Takes mouse and keyboard away from a control that has been hidden or disabled.
void RControl::LoseInput() {
    const RControlPointer self(this);
    rootWindow.mouse.CancelPressIn(*this);
    if (self) rootWindow.focus.CancelEnterIn(*this);
    if (self && ContainsFocus()) rootWindow.focus.MoveFrom(*this, false);
}

void RControl::SetEnabled(bool shouldBeEnabled) {
    if (isEnabled == shouldBeEnabled) return;
    const RControlPointer self(this);
    isEnabled = shouldBeEnabled;
    Invalidate();
    if (!isEnabled) LoseInput();
    if (self && linkedControl) linkedControl->SetEnabled(shouldBeEnabled);
}

void RControl::SetContentsEnabled(bool shouldBeEnabled) {
    if (areContentsEnabled == shouldBeEnabled) return;
    areContentsEnabled = shouldBeEnabled;
    Invalidate();
    for (const RControlPointer<>& child : GetChildPointers())
        if (child && !child->IsEnabled()) child->LoseInput();
}

void RControl::SetLinkedControl(RControl* control) {
    const RControlPointer self(this);
    linkedControl = control;
    if (linkedControl) linkedControl->labeledControl = this;
    if (linkedControl) linkedControl->SetVisible(isVisible);
    if (self && linkedControl) linkedControl->SetEnabled(isEnabled);
}

void RControl::SetCollapsed(bool shouldBeCollapsed) {
    if (isCollapsed == shouldBeCollapsed) return;
    const RControlPointer self(this);
    if (collapseGroup)
        for (RControl* const control : *collapseGroup)
            control->isCollapsed = shouldBeCollapsed;
    isCollapsed = shouldBeCollapsed;
    if (isCollapsed)
        for (const RControlPointer<>& child : GetChildPointers())
            if (child && !child->IsShown()) child->LoseInput();
    if (self) OnCollapsedChanged();
    if (self && rootWindow.CanUpdate()) rootWindow.Deliver(*this, {.type = RSystemEvent::CollapseChanged});
    if (!self) return;
    if (parentControl)
        parentControl->LayOut();
    else
        Update();
}

void RControl::CollapseWith(RControl& other) {
    if (!other.collapseGroup) other.collapseGroup = std::make_shared<std::vector<RControl*>>(1, &other);
    if (collapseGroup) std::erase(*collapseGroup, this);
    collapseGroup = other.collapseGroup;
    collapseGroup->push_back(this);
    isCollapsed = other.isCollapsed;
}

// --- Painting --------------------------------------------------------------------------------------------

RWindowPart* RControl::GetPart(size_t index) const noexcept {
    return index < children.size() ? children[index] : nullptr;
}

uint8_t RControl::GetPaintState() const {
    uint8_t state = 0;
    if (IsEnabled()) state |= RPaintState::Enabled;
    if (IsFocused()) state |= RPaintState::Focused;
    if (isHovered && highlightsHover) state |= RPaintState::Highlighted;
    if (IsPressed() && looksPressed) state |= RPaintState::Pressed;
    return state;
}

void RControl::PaintImage(RBitmap& background) {
    RDrawerUsingStyle style(*this);
    RDrawerToRBitmap drawer(background, &style);
    drawer.SetTextShadowAlpha(hasTextShadow ? GetStyle().GetTextShadowAlpha(*this) : 0);
    Paint(drawer);
    if (!isCollapsed) PaintContent(drawer);
}

void RControl::Paint(RDrawer& drawer) {
    GetStyle().PaintControl(*this, drawer);
}

void RControl::Invalidate() {
    InvalidateRect(geometry.visible);
}

void RControl::InvalidateRect(const RRect& area) {
    if (rootWindow.CanUpdate() && IsShown()) rootWindow.InvalidatePart(*this, area);
}

void RControl::UpdateWindowNow() {
    if (rootWindow.CanUpdate()) RWindows::GetSystem().UpdateWindow(rootWindow);
}

void RControl::InvalidateAndUpdate() {
    Invalidate();
    UpdateWindowNow();
}

// --- The mouse, the keyboard and time --------------------------------------------------------------------

bool RControl::SetFocus() {
    return rootWindow.focus.Set(*this);
}

bool RControl::IsFocused() const noexcept {
    return rootWindow.focus.Get() == this;
}

bool RControl::ContainsFocus() const noexcept {
    return Contains(rootWindow.focus.Get());
}

void RControl::FocusNext() {
    rootWindow.focus.MoveFrom(*this, false);
}

void RControl::FocusPrevious() {
    rootWindow.focus.MoveFrom(*this, true);
}

void RControl::SetAsDefault() {
    SetFont(RStdFont::Bold);
    rootWindow.AddWindowEventHandler(*this);
}

bool RControl::IsPressed(uint8_t button) const noexcept {
    return rootWindow.mouse.IsPressed(*this, button);
}

bool RControl::HasCapture() const noexcept {
    return rootWindow.mouse.GetCaptureOwner() == this;
}

void RControl::CaptureMouse() {
    rootWindow.mouse.Capture(*this);
}

void RControl::ReleaseMouse() {
    if (HasCapture()) rootWindow.mouse.Release();
}

uint8_t RControl::GetKeyState() {
    return RWindows::GetSystem().GetMouseKeyState();
}

RPoint RControl::GetCursorPos() const {
    return RWindows::GetSystem().GetCursorPosition(rootWindow) - geometry.windowPosition;
}

bool RControl::SetCursorPos(RPoint point) {
    if (!RWindows::Get().canMovePointer) return false;
    RWindows::GetSystem().SetCursorPosition(rootWindow, point + geometry.windowPosition);
    return true;
}

void RControl::RefreshCursor() {
    if (RRect::FromCorner({}, GetSize()).Contains(GetCursorPos())) rootWindow.ShowPointer();
}

RPoint RControl::GetScreenPosition() const {
    return RWindows::GetSystem().GetWindowRect(rootWindow).Corner() + geometry.windowPosition;
}

void RControl::ScrollIntoView() {
    for (RControl* ancestor = parentControl; ancestor; ancestor = ancestor->parentControl)
        ancestor->Reveal(*this);
}

bool RControl::IsInScrollingView() const {
    const RControl* ancestor = parentControl;
    while (ancestor && !ancestor->IsScrolledByWheel())
        ancestor = ancestor->parentControl;
    return ancestor;
}

void RControl::StartTimer(int32_t periodMilliseconds) {
    RWindows::GetSystem().SetTimer(rootWindow, *this, periodMilliseconds);
    hasTimer = periodMilliseconds > 0;
}

void RControl::StopTimer() {
    if (hasTimer) StartTimer(0);
}
