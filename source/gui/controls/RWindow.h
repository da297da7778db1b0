#pragma once

#include <functional>
#include <utility>

#include "gui/controls/RControl.h"
#include "gui/controls/RWindowDrag.h"
#include "gui/controls/RWindowFocus.h"
#include "gui/controls/RWindowMouse.h"
#include "gui/controls/RWindowView.h"
#include "gui/system/RNativeWindow.h"

// A window, which is also the control that fills it. Dialogs, menus and the plug-in's editor are derived
// classes, whose constructors create the contents:
//
//     NameDialog::NameDialog(RControl& owner) : RWindow(&owner, "name", "New name") { ... }
//
//     NameDialog dialog(panel);
//     if (dialog.ShowModal() == RModalValue::Ok) ...
//
// The layouts determine its size. It can be shown repeatedly.
//
// While ShowModal runs, the host may close the editor or delete the plug-in. The dialog ends then, so check
// an RControlPointer to the calling control afterwards.
class RWindow : public RControl, public RNativeWindow {
public:
    // Tool windows don't appear in the task bar. They are for menus, and for windows embedded in a host.
    enum class Kind { Normal, Tool };

    // The window closes together with its owner's window, if any, and has its style.
    RWindow(RControl* newOwner, const RString& newName, const RString& newCaption, Kind kind = Kind::Normal);
    // Removes the window from the screen without firing onClose. RWindowPointer closes it first.
    ~RWindow() override;

    // --- Opening and closing -----------------------------------------------------------------------------

    // Show the window as a dialog: until it is closed, its owners get no clicks, unless blocksOwner is false.
    // ShowModal returns when it has closed. ShowModeless returns immediately, and onClose fires at the end.
    virtual RModalValue ShowModal();
    virtual void ShowModeless();
    void ShowWindow();  // not as a dialog
    void HideWindow();  // it reappears together with its owner

    virtual bool CanClose();  // called when the user closes the window; false keeps it open
    void CloseWithResult(RModalValue result);
    void CloseWithOk() { CloseWithResult(RModalValue::Ok); }
    void DismissWindow();  // cancels it, and the windows that it owns
    void CloseWindow();
    void OnCloseButton();  // also called for Escape
    static void CloseAndDelete(RControlPointer<RWindow> window);

    bool IsOpen() const noexcept { return isOpen; }
    bool IsDialog() const noexcept { return isDialog; }  // while it is open
    RModalValue GetModalResult() const noexcept { return modalResult; }
    RCallback<ROnNotifyParams> onClose;  // immediately after closing; a handler may delete the window

    // --- Other windows -----------------------------------------------------------------------------------

    RWindow* GetOwner() const noexcept { return ownerWindow; }
    void SetOwner(RControl* newOwner);
    const std::vector<RWindow*>& GetOwnedWindows() const noexcept { return ownedWindows; }
    // Returns the open dialog that has to be closed before this window gets the mouse, or null.
    RWindow* FindActiveWindow() noexcept;
    void Activate() override;  // activates that dialog, or else this window
    bool IsActive() const noexcept override { return isActive; }

    void SetStyle(RStyle* newStyle);  // null: the default style
    RStyle& GetStyleInUse() const;
    void ApplyStyle();  // call it when the style itself has changed: lays out everything again
    static const std::vector<RWindow*>& GetAll() noexcept { return all; }

    // --- On the screen -----------------------------------------------------------------------------------

    RRect GetWorkArea() const;                             // of the monitor that it is on
    RSize GetMinimalWindowSize() const noexcept override;  // below it, the contents scroll
    void SetScreenPosition(RPoint corner);  // or the nearest position where the whole window is visible
    void MoveToScreenCenter();              // of the monitor that shows its owner
    void SetWindowRect(const RRect& rect);
    void AttachToParentWindow(void* host);  // native handle of the host's window; null detaches it
    bool IsEmbedded() const noexcept { return isEmbedded; }

    bool IsMaximized() const;
    void Maximize();
    void Restore();
    void OnMaximizeButton();
    bool CanMinimize() const;
    void Minimize();  // together with its owners

    RSize maximalSize{INT32_MAX, INT32_MAX};
    RStretch isResizable{true, true};  // by its frame; set from the contents when it first opens
    bool hasCloseButton = true;        // in its caption
    bool hasMaximizeButton = true;
    bool hasMinimizeButton = true;
    bool isMovable = true;
    bool movesByCaptionOnly = true;
    bool closesOnEscape = true;          // unless it is embedded in a host's window
    bool closesWhenDeactivated = false;  // dialogs only, and not while they have an open dialog themselves
    bool confirmsClose = false;          // asks the user before it closes: for the main window of a program
    bool blocksOwner = true;             // as long as it is open as a dialog, its owner gets no clicks
    bool handlesF1 = true;
    bool fitsContents = true;     // when it first opens
    bool centersOnScreen = true;  // when it first opens

    // When the window closes, it saves its position, its size and the states of its controls to
    // "<name>.winstate" in this folder. When it first opens, it restores them. If the folder can't be found,
    // nothing is saved or restored. Controls that edit the sound, such as those of parameters, set savesState
    // to false, because otherwise opening the window would change the sound.
    // Restoring fires events for lists only. Windows that show something derived from other controls, such as
    // rows that match a text, override LoadState.
    void SaveStateIn(std::function<RString()> findFolder) { findStateFolder = std::move(findFolder); }
    bool remembersPosition = true;
    bool remembersSize = true;
    bool discardsStateOnCancel = false;  // if the user cancels a dialog, the previously saved state is kept

    // Call this when the data that the window shows may have changed. It fires onRefresh, to which controls
    // connect to update themselves. For a hidden window, this happens when it is shown again.
    void Refresh();
    RCallback<ROnNotifyParams> onRefresh;

    // Called when a control has changed a field of the edited object that notifies nobody by itself. Windows
    // pass the call on to their owners, up to the editor, which knows what the field belongs to.
    virtual void MarkEdited() {
        if (ownerWindow) ownerWindow->MarkEdited();
    }

    // --- For the controls in the window ------------------------------------------------------------------

    using RControl::Paint;
    using RNativeWindow::Paint;

    RWindowFocus focus;
    RWindowMouse mouse{*this};
    RWindowDrag drag{*this};

    bool RouteEvent(const RSystemEvent& event) override;
    bool RouteEventTo(RWindow& other, RSystemEvent event);  // as if the mouse were over the other window
    // Sends an event to this control only. Returns true if it was used or if the control was deleted.
    bool Deliver(RControl& control, const RSystemEvent& event);
    RSystemEvent MakeEvent(RSystemEvent::Type type) const;  // with the current pointer position and modifiers

    // The control's HandleWindowEvent then gets the events that no control in the window has used.
    void AddWindowEventHandler(RControl& control) { eventHandlers.push_back(&control); }

    // Lays out everything. Before the first call, nothing in the window is laid out or painted. CanUpdate is
    // false until then, and while an RWindowUpdateSuspender exists.
    void Realise();
    bool CanUpdate() const noexcept { return isRealised && suspenderCount == 0; }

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
    // Called when the program has changed the size, or the user by dragging an edge of an embedded window.
    // Not called when the host or the system has resized the window.
    virtual void OnSizeChanged() {}
    // Closes the window because the user has switched to another one. Its owner isn't activated.
    void Leave();

private:
    friend RControl;
    friend RWindowDrag;
    friend RWindowMouse;
    friend class RWindowUpdateSuspender;

    void Unregister() noexcept;
    void Appear();
    void OpenDialog(bool shouldBeModeless);
    void ActivateOwner();
    void CloseOwnedWindows();
    RWindow* FindOpenDialog() const noexcept;
    void FitNativeWindow();
    void UpdateShape();
    static void ShowFailure(const RString& reason);
    RString FindStateFile() const;
    void SaveStateFile() const;
    void LoadStateFile();
    void SavePosition(RXMLItem& item) const;
    void RestorePosition(const RXMLItem& item);
    void RestoreSize(const RXMLItem& item, RSize screen);
    void ShowCaption();
    void Forget(const RControl& control) noexcept;
    bool RouteMouse(const RSystemEvent& event);
    bool RouteKey(const RSystemEvent& event);
    static bool OfferFromTop(const std::vector<RControlPointer<>>& path, const RSystemEvent& event);
    bool OfferToHandlers(const RSystemEvent& event);

    // Called by the window system.
    RWindowPart& GetRootPart() noexcept override { return *this; }
    bool IsBlocked() override { return FindActiveWindow(); }
    bool TakesMouseWhileInactive(RPoint point) override {
        return DescendantAt(point).takesMouseWhileInactive;
    }
    bool ClosesWhenDeactivated() const noexcept override { return isDialog && closesWhenDeactivated; }
    const RNativeWindow* GetOpener() const noexcept override { return ownerWindow; }
    bool TakesText() const noexcept override { return focus.Get() && focus.Get()->takesText; }
    void ShowPointer() override;
    void OnPointerLeft() override { mouse.Hover(nullptr); }
    void OnCaptureLost() override { mouse.LoseCapture(); }
    void OnHandleLost() override;
    void OnNativeResized(RSize newSize) override;
    RSize GetMaximalWindowSize() const noexcept override;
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
    RRect visibleArea;                         // the visible part of the client area, without scroll bars
    std::function<RString()> findStateFolder;  // empty: no state is saved
    bool hasLoadedState = false;
    bool needsRefresh = true;
    RSize nativeSize;
    bool hasShape = false;  // isn't rectangular
    bool isRealised = false;
    bool isFitted = false;  // its size fits its contents in the current style
    int32_t suspenderCount = 0;
    bool isOpen = false;
    bool isDialog = false;
    bool isModeless = false;
    bool isActive = false;
    bool isLeaving = false;
    bool isEmbedded = false;
};

// While one of these exists, nothing in the window is laid out or repainted. Use it to change many things at
// once, and call Update afterwards.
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

// Owns a window that another object opens. RHoldWindow keeps one for each window class in a control. Use a
// member instead if the window needs other members of its owner, or for several windows of a class:
//
//     std::array<RWindowPointer<RModulatorWindow>, 4> windows;
//
//     windows[index].Show(this, plugin, index);  // or brings the one that is open to the front
//     menu.Make(this).ShowModeless();            // always a new one
//
// Both take the arguments of the constructor; `window.Show<RModulatorWindow>(...)` creates a derived class. A
// window is closed before it is deleted, so that onClose fires. If others delete it, the pointer is null.
template <class T = RWindow>
class RWindowPointer {
public:
    RWindowPointer() = default;
    explicit RWindowPointer(T* newWindow) : held(newWindow) {}
    ~RWindowPointer() { Close(); }
    RWindowPointer(const RWindowPointer&) = delete;
    RWindowPointer& operator=(const RWindowPointer&) = delete;

    // Closes the previous window first.
    template <class Derived = T, class... Arguments>
    Derived& Make(Arguments&&... arguments) {
        Close();
        auto* const window = new Derived(std::forward<Arguments>(arguments)...);
        held = window;
        return *window;
    }
    template <class Derived = T, class... Arguments>
    void Show(Arguments&&... arguments) {
        if (held && held->IsOpen() && dynamic_cast<Derived*>(held.Get())) return held->Activate();
        Make<Derived>(std::forward<Arguments>(arguments)...).ShowWindow();
    }
    // Closes the window and deletes it.
    void Close() { RWindow::CloseAndDelete(std::exchange(held, {})); }

    T* Get() const noexcept { return static_cast<T*>(held.Get()); }
    explicit operator bool() const noexcept { return Get(); }
    T* operator->() const noexcept { return Get(); }
    T& operator*() const noexcept { return *Get(); }

private:
    RControlPointer<RWindow> held;
};
