#include "gui/controls/RWindow.h"

#include <algorithm>

#include "foundation/texts/RTranslate.h"
#include "gui/controls/RStyle.h"
#include "gui/controls/dialogs/RMessageDialogWindow.h"
#include "gui/raster/RAlphaMask.h"
#include "gui/system/RWindows.h"

std::vector<RWindow*> RWindow::all;

namespace {

// Clicks are ignored for this long after a window has closed, so that the click that closed it doesn't hit
// what is below.
constexpr int32_t closingClickMilliseconds = 100;

// For loops in which a call may delete any of the windows.
std::vector<RControlPointer<RWindow>> GetPointers(const std::vector<RWindow*>& windows) {
    return {windows.begin(), windows.end()};
}

}  // namespace

RWindow::RWindow(RControl* newOwner, const RString& newName, const RString& newCaption, Kind kind)
    : RControl(*this, newName) {
    controlType = RControlType::Window;
    captionType = RCaptionType::Large;
    captionText = newCaption;
    isTabStop = false;
    isVisible = false;
    GetAnchor();  // created here, so that the destructor needn't allocate it
    RWindows::Get().showFailure = &ShowFailure;
    try {
        RWindows::GetSystem().CreateNativeWindow(*this, newCaption, kind == Kind::Tool,
                                                 RRect::FromCorner({}, {1, 1}));
        all.push_back(this);
        SetOwner(newOwner);
    } catch (...) {
        Unregister();
        throw;
    }
}

void RWindow::Unregister() noexcept {
    if (ownerWindow) std::erase(ownerWindow->ownedWindows, this);
    std::erase(all, this);
    RWindows::GetSystem().DestroyNativeWindow(*this);
}

RWindow::~RWindow() {
    // Closing the owned windows may cause other code to close or delete this one, too.
    *GetAnchor() = nullptr;
    while (!ownedWindows.empty()) {
        const RControlPointer<RWindow> owned(ownedWindows.back());
        owned->SetOwner(nullptr);
        owned->DismissWindow();
        if (owned) owned->CloseWindow();  // even if it is modal, and its loop waits for this call to return
    }
    DeleteContents();
    Unregister();
}

void RWindow::CloseAndDelete(RControlPointer<RWindow> window) {
    if (window) window->CloseWindow();
    delete window.Get();
}

void RWindow::Forget(const RControl& control) noexcept {
    focus.Forget(control);
    mouse.Forget(control);
    std::erase(eventHandlers, &control);
}

// Shows the error above the visible window. In a host, the system only knows the host's outer window.
void RWindow::ShowFailure(const RString& reason) {
    auto* window = dynamic_cast<RWindow*>(RWindows::GetSystem().GetForegroundWindow());
    if (!window) {
        const auto visible =
            std::find_if(all.rbegin(), all.rend(), [](RWindow* each) { return each->IsShown(); });
        if (visible == all.rend()) return;
        window = *visible;
    }
    RWindow* const dialog = window->FindActiveWindow();
    RMessageDialogWindow::ShowError(RContentDataRef::FromText(reason), dialog ? *dialog : *window);
}

// --- Other windows ---------------------------------------------------------------------------------------

void RWindow::SetOwner(RControl* newOwner) {
    RWindow* const newWindow = newOwner ? &newOwner->GetWindow() : nullptr;
    if (newWindow == ownerWindow) return;
    for (const RWindow* owner = newWindow; owner; owner = owner->ownerWindow)
        if (owner == this) return;  // a window can't own itself
    if (ownerWindow) std::erase(ownerWindow->ownedWindows, this);
    ownerWindow = newWindow;
    if (!ownerWindow) return;
    ownerWindow->ownedWindows.push_back(this);
    SetStyle(ownerWindow->ownStyle);
}

RStyle& RWindow::GetStyleInUse() const {
    return ownStyle ? *ownStyle : RStyle::GetDefault();
}

void RWindow::SetStyle(RStyle* newStyle) {
    if (ownStyle == newStyle) return;
    ownStyle = newStyle;
    ApplyStyle();
}

void RWindow::ApplyStyle() {
    isFitted = false;
    Update();
}

// Returns the innermost dialog: a dialog that has opened another one is blocked, too.
RWindow* RWindow::FindOpenDialog() const noexcept {
    for (RWindow* const owned : ownedWindows) {
        if (RWindow* const inner = owned->FindOpenDialog()) return inner;
        // A dialog that the user has left is still open until its modal loop ends, but doesn't block others.
        const bool isBlocking = owned->isDialog && owned->isOpen && owned->blocksOwner && !owned->isLeaving;
        if (isBlocking && owned->IsShown()) return owned;
    }
    return nullptr;
}

RWindow* RWindow::FindActiveWindow() noexcept {
    const RWindow* top = this;
    while (top->ownerWindow && !(top->isOpen && top->isDialog))
        top = top->ownerWindow;
    RWindow* const dialog = top->FindOpenDialog();
    return dialog == this ? nullptr : dialog;
}

void RWindow::Activate() {
    RWindow* const dialog = FindActiveWindow();
    RWindows::GetSystem().ActivateWindow(dialog ? *dialog : *this);
}

// --- Opening and closing ---------------------------------------------------------------------------------

void RWindow::ShowWindow() {
    const RControlPointer<RWindow> alive(this);
    isOpen = true;
    isVisible = true;
    isLeaving = false;
    try {
        Appear();
    } catch (...) {
        // The window is invisible, so it must not block others.
        if (alive) isOpen = isVisible = isDialog = false;
        throw;
    }
}

void RWindow::Appear() {
    const RControlPointer<RWindow> alive(this);
    if (needsRefresh) Refresh();
    if (!alive) return;
    if (isRealised)
        Update();
    else
        Realise();
    if (alive && !focus.Get()) focus.MoveFrom(*this, false);
    if (alive) RWindows::GetSystem().ShowNativeWindow(*this);
    if (!alive) return;
    for (const RControlPointer<RWindow>& owned : GetPointers(ownedWindows))
        if (owned && owned->isOpen) owned->ShowWindow();
}

void RWindow::Refresh() {
    needsRefresh = !isVisible;
    if (isVisible) onRefresh.Fire({this});
}

void RWindow::OpenDialog(bool shouldBeModeless) {
    const RControlPointer<RWindow> alive(this);
    modalResult = RModalValue::None;
    isDialog = true;
    isModeless = shouldBeModeless;
    // While windows appear, the system deactivates and reactivates them. That must not close this one.
    const bool previousSetting = std::exchange(closesWhenDeactivated, false);
    ShowWindow();
    if (alive) Activate();
    if (alive) closesWhenDeactivated = previousSetting;
}

RModalValue RWindow::ShowModal() {
    const RControlPointer<RWindow> alive(this);
    // If the owner is a dialog that is closing with OK, but now has to show an error, it stays open, so that
    // the user can correct the input.
    if (ownerWindow && ownerWindow->descriptor && ownerWindow->descriptor->modalLoop)
        *ownerWindow->descriptor->modalLoop = {};
    OpenDialog(false);
    if (!alive) return RModalValue::None;
    const RModalValue result = RWindows::GetSystem().RunModalLoop(*this);
    if (!alive) return result;
    modalResult = result;
    isDialog = false;
    isOpen = false;
    HideWindow();
    if (alive) ActivateOwner();
    return result;
}

void RWindow::ShowModeless() {
    OpenDialog(true);
}

void RWindow::HideWindow() {
    const RControlPointer<RWindow> alive(this);
    for (const RControlPointer<RWindow>& owned : GetPointers(ownedWindows))
        if (owned) owned->HideWindow();
    if (!alive || !isVisible) return;
    SaveStateFile();
    // ShowModal has to return, so the result is Cancel if there is none yet.
    if (isDialog && !isModeless) RWindows::GetSystem().EndModal(*this, RModalValue::Cancel);
    mouse.CancelPressIn(*this);
    if (alive) focus.CancelEnterIn(*this);
    if (!alive) return;
    const bool previousSetting = std::exchange(closesWhenDeactivated, false);  // hiding deactivates it
    RWindows::Get().IgnoreClicksFor(closingClickMilliseconds);
    RWindows::GetSystem().HideNativeWindow(*this);
    if (!alive) return;
    closesWhenDeactivated = previousSetting;
    isVisible = false;
    NotifyHidden();
}

void RWindow::CloseOwnedWindows() {
    for (const RControlPointer<RWindow>& owned : GetPointers(ownedWindows))
        if (owned) owned->CloseWindow();
}

// Closes the owned windows, because the host waits until their modal loops have ended.
void RWindow::OnHandleLost() {
    CloseOwnedWindows();
}

void RWindow::CloseWindow() {
    const RControlPointer<RWindow> alive(this);
    CloseOwnedWindows();
    if (!alive || !isOpen) return;
    HideWindow();
    if (!alive || !isOpen) return;  // event handlers may have closed it, too
    isOpen = false;
    isDialog = false;
    ActivateOwner();
    if (alive) SendCloseEvent();
}

void RWindow::ActivateOwner() {
    if (!isLeaving && ownerWindow && ownerWindow->isVisible) ownerWindow->Activate();
}

void RWindow::Leave() {
    isLeaving = true;
    RWindows::Get().IgnoreClicksFor(closingClickMilliseconds);  // a modal window is hidden after the click
    CloseWithResult(RModalValue::Cancel);
}

void RWindow::CloseWithResult(RModalValue result) {
    if (isDialog && !isModeless) return RWindows::GetSystem().EndModal(*this, result);
    modalResult = result;
    CloseWindow();
}

void RWindow::DismissWindow() {
    const RControlPointer<RWindow> alive(this);
    for (const RControlPointer<RWindow>& owned : GetPointers(ownedWindows))
        if (owned) owned->DismissWindow();
    if (alive) CloseWithResult(RModalValue::Cancel);
}

bool RWindow::CanClose() {
    return !confirmsClose ||
           RMessageDialogWindow::AskQuestion(
               RContentDataRef::FromText(RTranslate("Are you sure you want to close the application?")),
               *this);
}

void RWindow::OnCloseButton() {
    const RControlPointer<RWindow> alive(this);
    if (CanClose() && alive) DismissWindow();
}

// --- Size and position -----------------------------------------------------------------------------------

void RWindow::Realise() {
    const RControlPointer<RWindow> alive(this);
    {
        const RWindowUpdateSuspender suspender(*this);
        if (isCollapsed) geometry.collapsedHeight = GetStyle().GetCollapsedHeight(*this);
        if (!std::exchange(isFitted, true) && fitsContents) {
            FitToContents();
            isResizable = GetStretch();
        }
        FitNativeWindow();
        if (alive) LoadStateFile();
        if (alive) FitNativeWindow();
    }
    if (!alive) return;
    isRealised = true;
    LayOut();
    UpdateShape();
    if (std::exchange(centersOnScreen, false) && !isEmbedded) MoveToScreenCenter();
    if (alive && isVisible) ShowPointer();
}

void RWindow::FitNativeWindow() {
    if (nativeSize == GetSize()) return;
    nativeSize = GetSize();
    const RControlPointer<RWindow> alive(this);
    RWindows::GetSystem().SetWindowSize(*this, nativeSize);
    if (alive) OnSizeChanged();
}

void RWindow::AdjustRects(RRect& frame, RRect& client) {
    visibleArea = client;
    const RRect contents = view.Place(visibleArea);
    frame = {frame.left + contents.left - client.left, frame.top + contents.top - client.top,
             frame.right + contents.right - client.right, frame.bottom + contents.bottom - client.bottom};
    client = contents;
}

void RWindow::UpdateGeometry() {
    RControl::UpdateGeometry();
    geometry.fullClient = visibleArea;
}

// A host may make the window smaller than its minimal size. The contents scroll then, because requesting
// another size could make host and window resize each other endlessly.
void RWindow::OnNativeResized(RSize newSize) {
    if (newSize == GetSize()) return;
    if (!isCollapsed) geometry.size = newSize;
    nativeSize = GetSize();
    LayOut();
    UpdateShape();
}

void RWindow::UpdateShape() {
    RAlphaMask shape;
    GetStyle().GetWindowShape(*this, shape);
    const bool hadShape = std::exchange(hasShape, !shape.IsEmpty());
    if (hasShape || hadShape) RWindows::GetSystem().SetWindowShape(*this, shape);
}

RSize RWindow::GetMaximalWindowSize() const noexcept {
    const RSize current = GetSize();
    return {isResizable.horizontal && !isCollapsed ? maximalSize.width : current.width,
            isResizable.vertical && !isCollapsed ? maximalSize.height : current.height};
}

RSize RWindow::GetMinimalWindowSize() const noexcept {
    const RSize current = GetSize();
    const RSize screen = GetWorkArea().Size();
    const RSize minimum = {std::min(geometry.minimalSize.width, screen.width),
                           std::min(geometry.minimalSize.height, screen.height)};
    return {isResizable.horizontal && !isCollapsed ? minimum.width : current.width,
            isResizable.vertical && !isCollapsed ? minimum.height : current.height};
}

RRect RWindow::GetWorkArea() const {
    const RWindowSystem& system = RWindows::GetSystem();
    return system.GetWorkArea(system.GetWindowRect(*this).Center());
}

void RWindow::SetScreenPosition(RPoint corner) {
    const RRect area = RWindows::GetSystem().GetWorkArea(corner);
    const RSize size = GetSize();
    const auto fit = [](int32_t position, int32_t extent, int32_t begin, int32_t end) {
        return std::max(begin, static_cast<int32_t>(std::min<int64_t>(position, int64_t{end} - extent + 1)));
    };
    RWindows::GetSystem().SetWindowPosition(*this, {fit(corner.x, size.width, area.left, area.right),
                                                    fit(corner.y, size.height, area.top, area.bottom)});
}

// A window that is too large for the screen keeps its caption visible.
void RWindow::MoveToScreenCenter() {
    const RRect area = ownerWindow ? ownerWindow->GetWorkArea() : RWindows::GetSystem().GetWorkArea();
    const RSize size = GetSize();
    RWindows::GetSystem().SetWindowPosition(*this,
                                            {std::max((area.left + area.right - size.width) / 2, area.left),
                                             std::max((area.top + area.bottom - size.height) / 2, area.top)});
}

void RWindow::SetWindowRect(const RRect& rect) {
    RWindows::GetSystem().SetWindowRect(*this, rect);
}

void RWindow::AttachToParentWindow(void* host) {
    isEmbedded = host;
    RWindows::GetSystem().SetParentWindow(*this, host);
}

bool RWindow::IsMaximized() const {
    return RWindows::GetSystem().IsMaximized(*this);
}

void RWindow::Maximize() {
    if (!isResizable.horizontal && !isResizable.vertical) return;
    const RControlPointer<RWindow> alive(this);
    mouse.Release();
    if (alive) RWindows::GetSystem().MaximizeWindow(*this);
}

void RWindow::Restore() {
    if (!isResizable.horizontal && !isResizable.vertical) return;
    const RControlPointer<RWindow> alive(this);
    mouse.Release();
    if (alive) RWindows::GetSystem().RestoreWindow(*this);
}

void RWindow::OnMaximizeButton() {
    if (IsMaximized())
        Restore();
    else
        Maximize();
}

bool RWindow::CanMinimize() const {
    for (const RWindow* window = this; window && window->isOpen; window = window->ownerWindow)
        if (window->isEmbedded) return false;
    return true;
}

void RWindow::Minimize() {
    if (!CanMinimize()) return;
    const RControlPointer<RWindow> alive(this);
    const RControlPointer<RWindow> owner(isOpen ? ownerWindow : nullptr);
    mouse.Release();
    if (alive) RWindows::GetSystem().MinimizeWindow(*this);
    if (owner) owner->Minimize();
}

// --- The system ------------------------------------------------------------------------------------------

void RWindow::ShowCaption() {
    RWindows::GetSystem().SetCaption(*this, GetCaption());
}

void RWindow::OnCloseRequest() {
    OnCloseButton();
}

bool RWindow::OnFilesDropped(const RStringList& paths) {
    if (FindActiveWindow()) return false;
    for (RControl* control = &DescendantAt(GetCursorPos()); control; control = control->GetParent())
        if (control->acceptsDroppedFiles) return control->OnDropFiles(paths);
    return false;
}
