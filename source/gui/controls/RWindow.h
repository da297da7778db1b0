#pragma once

#include <functional>
#include <utility>

#include "gui/controls/RControl.h"
#include "gui/controls/RWindowDrag.h"
#include "gui/controls/RWindowFocus.h"
#include "gui/controls/RWindowMouse.h"
#include "gui/controls/RWindowView.h"
#include "gui/system/RNativeWindow.h"

// A window, which is the control that fills it. Dialogs, menus and the editor itself are classes of it; their
// constructors make what is inside:
//
//     NameDialog::NameDialog(RControl& owner) : RWindow(&owner, "name", "New name") { ... }
//
//     NameDialog dialog(panel);
//     if (dialog.ShowModal() == RModalValue::Ok) ...
//
// Its layouts decide how large it is. It can be shown again and again.
//
// While ShowModal runs, everything can happen: the host closes the editor or deletes the plug-in. The dialog
// ends then, and who opened it asks an RControlPointer whether he still lives.
class RWindow : public RControl, public RNativeWindow {
public:
    // Tool windows have no place in the task bar: menus, and what becomes a part of a host's window.
    enum class Kind { Normal, Tool };

    // Above the window of its owner, if there is one: it closes together with that and has its style.
    RWindow(RControl* newOwner, const RString& newName, const RString& newCaption, Kind kind = Kind::Normal);
    // Takes a window off the screen without telling anybody. RWindowPointer closes it first.
    ~RWindow() override;

    // --- Opening and closing -----------------------------------------------------------------------------

    // As a dialog: until it is closed, those that own it get no clicks, unless blocksOwner is off. ShowModal
    // waits for that; ShowModeless returns at once, and onClose tells of the end.
    virtual RModalValue ShowModal();
    virtual void ShowModeless();
    void ShowWindow();  // not as a dialog
    void HideWindow();  // it comes back together with its owner

    virtual bool CanClose();  // asked when it is the user who closes it
    void CloseWithResult(RModalValue result);
    void CloseWithOk() { CloseWithResult(RModalValue::Ok); }
    void DismissWindow();  // cancels it, and the windows that it owns
    void CloseWindow();
    void OnCloseButton();  // and Escape
    static void CloseAndDelete(RControlPointer<RWindow> window);

    bool IsOpen() const noexcept { return isOpen; }
    bool IsDialog() const noexcept { return isDialog; }  // that is still open
    RModalValue GetModalResult() const noexcept { return modalResult; }
    RCallback<ROnNotifyParams> onClose;  // at once, after it has closed; a handler may delete the window

    // --- Other windows -----------------------------------------------------------------------------------

    RWindow* GetOwner() const noexcept { return ownerWindow; }
    void SetOwner(RControl* newOwner);
    const std::vector<RWindow*>& GetOwnedWindows() const noexcept { return ownedWindows; }
    // The open dialog that has to be closed before this window gets the mouse; null: none.
    RWindow* FindActiveWindow() noexcept;
    void Activate() override;  // that one, or else this
    bool IsActive() const noexcept override { return isActive; }

    void SetStyle(RStyle* newStyle);  // null: the one of all windows
    RStyle& GetStyleInUse() const;
    void ApplyStyle();  // after a change of the style itself: measures everything anew
    static const std::vector<RWindow*>& GetAll() noexcept { return all; }

    // --- On the screen -----------------------------------------------------------------------------------

    RRect GetWorkArea() const;                     // of the monitor that it is on
    RSize GetLeastSize() const noexcept override;  // for its user and for hosts: below that, contents scroll
    void SetScreenPosition(RPoint corner);         // or as near as the whole window can be seen
    void MoveToScreenCenter();                     // of the monitor that its owner is on
    void SetWindowRect(const RRect& rect);
    void AttachToParentWindow(void* host);  // a native handle; null makes it a window of its own again
    bool IsEmbedded() const noexcept { return isEmbedded; }

    bool IsMaximized() const;
    void Maximize();
    void Restore();
    void OnMaximizeButton();
    bool CanMinimize() const;
    void Minimize();  // together with those that own it

    RSize maximalSize{INT32_MAX, INT32_MAX};
    RStretch isResizable{true, true};  // by its frame; decided by what is inside, when it first appears
    bool hasCloseButton = true;        // in its caption
    bool hasMaximizeButton = true;
    bool hasMinimizeButton = true;
    bool isMovable = true;
    bool movesByCaptionOnly = true;
    bool closesOnEscape = true;          // unless it is a part of a host's window
    bool closesWhenDeactivated = false;  // a dialog, unless it has an open one of its own
    bool endsClickElsewhere = false;     // the one that closes it does nothing else
    bool confirmsClose = false;          // asks its user before he closes it: the window of a program
    bool blocksOwner = true;             // as long as it is open as a dialog, its owner gets no clicks
    bool activatesOnAnyMouseEvent = false;
    bool answersF1 = true;
    bool fitsContents = true;     // when it first appears
    bool centersOnScreen = true;  // the same

    // When it closes, it saves its place, its size and the states of its controls in that folder, in "<its
    // name>.winstate". When it opens for the first time, it takes them from there. It does without when the
    // folder can't be found. Controls that edit what is heard switch savesState off, as those of parameters
    // do: to open the window would change the sound.
    // Only lists tell their listeners then. A window that shows what follows from other controls, such as
    // rows that match a text, replaces LoadState.
    void RememberIn(std::function<RString()> findFolder) { findStateFolder = std::move(findFolder); }
    bool remembersPlace = true;
    bool remembersSize = true;
    bool forgetsCancelled = false;  // when its user cancels a dialog, the state of the last time stays

    // What its controls show may be something else now: those that have connected themselves look again.
    // While nobody sees the window, that waits until it is shown.
    void Refresh();
    RCallback<ROnNotifyParams> onRefresh;

    // A control has changed a field of what it edits, and nobody else hears of that. Windows hand it on to
    // their owners: the editor knows whose fields they are.
    virtual void NoteEdit() {
        if (ownerWindow) ownerWindow->NoteEdit();
    }

    // --- For the controls in it --------------------------------------------------------------------------

    using RControl::Paint;
    using RNativeWindow::Paint;

    RWindowFocus focus;
    RWindowMouse mouse{*this};
    RWindowDrag drag{*this};

    bool RouteEvent(const RSystemEvent& event) override;
    bool RouteEventTo(RWindow& other, RSystemEvent event);  // as if the mouse was over that one
    // To this one control. It may be gone afterwards; then the answer is true.
    bool Deliver(RControl& control, const RSystemEvent& event);
    RSystemEvent MakeEvent(RSystemEvent::Type type) const;  // with the pointer and the keys as they are

    // Its HandleWindowEvent gets what nobody in the window wanted.
    void AddWindowEventHandler(RControl& control) { eventHandlers.push_back(&control); }

    // Lays out everything; nothing in the window is laid out or painted before that has happened once.
    void Realise();
    bool IsRealised() const noexcept { return isRealised && suspenderCount == 0; }

    void AdjustRects(RRect& frame, RRect& client) override;
    void UpdateGeometry() override;
    bool IsScrolledByWheel() const override { return view.IsScrolledByWheel(); }
    void Reveal(const RControl& inner) override { view.Reveal(inner); }
    bool OnEvent(const RSystemEvent& event) override;
    bool PreviewEvent(const RSystemEvent& event) override;
    bool HandleWindowEvent(const RSystemEvent& event) override;
    RStdCursor GetCursor(RPoint point) override;
    bool SaveState(RXMLItem& item) const override;
    void LoadState(const RXMLItem& item) override;

protected:
    virtual void SendCloseEvent() { onClose.Fire({this}); }
    virtual void OnSizeChanged() {}  // by the program, not by the user or the host
    // Its user has turned to another window: it closes, and does not bring him back to its owner.
    virtual void Leave();

private:
    friend RControl;
    friend RWindowDrag;
    friend RWindowMouse;
    friend class RWindowUpdateSuspender;

    void Unregister() noexcept;
    void Appear();
    void OpenDialog(bool shallBeModeless);
    void ActivateOwner();
    void OnDialogActivation(bool isActivated);
    bool IsAwaitingUser() const noexcept;
    void CloseOwnedWindows();
    RWindow* FindOpenDialog() const noexcept;
    void FitNativeWindow();
    void UpdateShape();
    static void ShowFailure(const RString& reason);
    RString FindStateFile() const;
    void SaveStateFile() const;
    void LoadStateFile();
    void SavePlace(RXMLItem& item) const;
    void RestorePlace(const RXMLItem& item);
    void RestoreSize(const RXMLItem& item, RSize screen);
    void ShowCaption();
    void Forget(const RControl& control) noexcept;
    bool RouteMouse(const RSystemEvent& event);
    bool RouteKey(const RSystemEvent& event);
    static bool OfferFromTop(const std::vector<RControlPointer<>>& path, const RSystemEvent& event);
    bool OfferToHandlers(const RSystemEvent& event);

    // What the window system asks.
    RWindowPart& GetRootPart() noexcept override { return *this; }
    bool IsBlocked() override { return FindActiveWindow(); }
    void LeaveDialog() override;
    bool TakesMouseWhileInactive(RPoint point) override {
        return DescendantAt(point).takesMouseWhileInactive;
    }
    bool ActivatesOnAnyMouseEvent() const noexcept override { return activatesOnAnyMouseEvent; }
    bool ClosesWhenDeactivated() const noexcept override { return isDialog && closesWhenDeactivated; }
    const RNativeWindow* GetOpener() const noexcept override { return ownerWindow; }
    bool TakesText() const noexcept override { return focus.Get() && focus.Get()->takesText; }
    void ShowPointer() override;
    void OnPointerLeft() override { mouse.Hover(nullptr); }
    void OnCaptureLost() override { mouse.LoseCapture(); }
    void OnHandleLost() override;
    void OnNativeResized(RSize newSize) override;
    RSize GetMostSize() const noexcept override;
    void OnCloseRequest() override;
    bool AcceptsFiles() const noexcept override { return acceptsDroppedFiles; }
    bool OnFilesDropped(const RStringList& paths) override;

    static std::vector<RWindow*> all;

    RStyle* ownStyle = nullptr;
    RWindow* ownerWindow = nullptr;
    std::vector<RWindow*> ownedWindows;
    std::vector<RControl*> eventHandlers;
    RModalValue modalResult = RModalValue::None;

    RWindowView view{*this};
    RRect seenArea;                            // of what is inside
    std::function<RString()> findStateFolder;  // none: it remembers nothing
    bool hasLoadedState = false;
    bool isStale = true;  // Refresh waits
    RSize nativeSize;
    bool hasShape = false;  // besides that of a rectangle
    bool isRealised = false;
    bool isFitted = false;  // to what is inside, in the present style
    int32_t suspenderCount = 0;
    bool isOpen = false;
    bool isDialog = false;
    bool isModeless = false;
    bool isActive = false;
    bool isLeft = false;
    int64_t awaitsUserUntil = 0;  // on RClock: he is in another program, or just back
    bool isEmbedded = false;
};

// While one of these lives, nothing in the window is laid out or repainted. Whoever changes many things at
// once then calls Update himself.
class [[nodiscard]] RWindowUpdateSuspender {
public:
    explicit RWindowUpdateSuspender(RWindow& suspendedWindow) : window(&suspendedWindow) {
        ++suspendedWindow.suspenderCount;
    }
    ~RWindowUpdateSuspender() {
        if (window) --window->suspenderCount;
    }
    RWindowUpdateSuspender(const RWindowUpdateSuspender&) = delete;
    RWindowUpdateSuspender& operator=(const RWindowUpdateSuspender&) = delete;

private:
    const RControlPointer<RWindow> window;
};

// Holds a window that somebody opens. RHoldWindow gives a control one for each class of windows; members are
// for those that need what else he has, and for several of a class:
//
//     std::array<RWindowPointer<RModulatorWindow>, 4> windows;
//
//     windows[index].Show(this, plugin, index);  // or brings the one that is open to the front
//     menu.Make(this).ShowModeless();            // always a new one
//
// Both take what the constructor takes; `window.Show<RModulatorWindow>(...)` names a class of its own. A
// window closes before it is deleted, so its listeners still hear of it. Somebody else may delete it earlier:
// then the pointer is null.
template <class T = RWindow>
class RWindowPointer {
public:
    RWindowPointer() = default;
    explicit RWindowPointer(T* made) : held(made) {}
    ~RWindowPointer() { Close(); }
    RWindowPointer(const RWindowPointer&) = delete;
    RWindowPointer& operator=(const RWindowPointer&) = delete;

    // The last one closes first.
    template <class Made = T, class... Arguments>
    Made& Make(Arguments&&... arguments) {
        Close();
        auto* const window = new Made(std::forward<Arguments>(arguments)...);
        held = window;
        return *window;
    }
    template <class Shown = T, class... Arguments>
    void Show(Arguments&&... arguments) {
        if (held && held->IsOpen() && dynamic_cast<Shown*>(held.Get())) return held->Activate();
        Make<Shown>(std::forward<Arguments>(arguments)...).ShowWindow();
    }
    // And deletes it.
    void Close() { RWindow::CloseAndDelete(std::exchange(held, {})); }

    T* Get() const noexcept { return static_cast<T*>(held.Get()); }
    explicit operator bool() const noexcept { return Get(); }
    T* operator->() const noexcept { return Get(); }
    T& operator*() const noexcept { return *Get(); }

private:
    RControlPointer<RWindow> held;
};
