#pragma once

#include <concepts>
#include <map>
#include <memory>
#include <typeindex>
#include <vector>

#include "foundation/RTaggedValue.h"
#include "foundation/events/REvent.h"
#include "gui/RKeyboardShortcut.h"
#include "gui/RToolkitEvents.h"
#include "gui/controls/RContentData.h"
#include "gui/controls/RControlPointer.h"
#include "gui/controls/layouts/RLayout.h"
#include "gui/raster/drawing/RDrawer.h"
#include "gui/system/RSystemEvent.h"
#include "gui/system/RWindowPart.h"

class RButton;
class RCaptionBar;
class RStringList;
class RStyle;
class RWindow;
class RXMLItem;
struct RControlUsage;

// Base class of everything visible in a window: buttons, knobs, panels with others in them, and the window.
//
//     RPanel& panel = window.Add<RPanel>("settings");
//     auto& rows = panel.AddLayout<RLayoutGrid>(2);
//     auto& gain = panel.Add<RKnob>("gain");
//     rows.AddControl(gain);
//     gain.onChange.Connect(this, &Settings::OnGain);
//
// A control stays in the parent that it was created with. Children created by Add are deleted by the parent;
// a child can also be a member variable of the parent's class. Use controls on the GUI thread only.
//
// Event handlers may delete any control, even the one that sent the event, or the whole window. After a call
// to unknown code, check an RControlPointer before you use the control again.
//
// Derived classes measure content (GetMinimalContentSize), draw it (PaintContent) and handle input (OnEvent).
class RControl : public RWindowPart {
public:
    // Without a name, it gets a number as its name. Saved states and definitions find controls by name.
    explicit RControl(RControl& newParent, const RString& newName = {});
    ~RControl() override;

    // --- The tree ----------------------------------------------------------------------------------------

    // Creates a child. String literals need an explicit type: Add<RStatic>("name", RString("Name")).
    template <std::derived_from<RControl> T, class... Arguments>
    T& Add(const RString& childName = {}, Arguments&&... arguments) {
        auto child = std::make_unique<T>(*this, childName, std::forward<Arguments>(arguments)...);
        child->belongsToParent = true;
        return *child.release();
    }
    // Deletes all layouts, and the children from this index on that were created by Add.
    void DeleteChildren(size_t first = 0);
    // The Tab key visits the children in their order, and then the caption buttons.
    void MoveLastChildTo(size_t index);

    const RString& GetName() const noexcept { return controlName; }
    RControl* GetParent() const noexcept override { return parentControl; }
    RWindow& GetWindow() const noexcept { return rootWindow; }
    const std::vector<RControl*>& GetChildren() const noexcept { return children; }  // later ones lie on top
    bool Contains(const RControl* other) const noexcept;  // at any depth, or the control itself

    // Return the topmost control under a point in the window: the direct child (or null), and the innermost
    // descendant (or this control).
    RControl* ChildAt(RPoint point) const;
    RControl& DescendantAt(RPoint point);

    RTaggedDataTable tags;  // data attached by other classes, each under its own four-character code
    std::map<std::type_index, std::unique_ptr<RObject>> heldWindows;  // by window class; see RHoldWindow

    // --- Looks -------------------------------------------------------------------------------------------

    RStyle& GetStyle() const;
    RControlType GetControlType() const noexcept { return controlType; }
    void SetControlType(RControlType type);
    RStdFont GetFont() const noexcept { return controlFont; }
    void SetFont(RStdFont newFont);

    const RString& GetCaption() const noexcept { return captionText; }
    RCaptionType GetCaptionType() const noexcept { return captionType; }
    void SetCaption(const RString& text, RCaptionType type);
    void SetCaptionType(RCaptionType type);
    // Replaces the text in the caption until the next SetCaption.
    void SetCaptionContent(RContentDataRef content);
    const RContentDataRef& GetCaptionContent() const noexcept { return captionContent; }
    // Adds a button to the caption, to the right of those added before. GetCaptionButtons returns only these,
    // not the standard buttons (close, help and so on).
    RButton& AddCaptionButton(const RString& name, RContentDataRef content);
    std::vector<RButton*> GetCaptionButtons() const;
    RCaptionBar* FindCaptionBar() const noexcept { return captionBar.get(); }  // null until needed
    RCaptionBar& GetCaptionBar();

    const RString& GetHelp() const noexcept { return helpText; }
    void SetHelp(const RString& text) { helpText = text; }
    bool HasHelpButton() const;  // in the caption: true if there is help for this control or those in it
    // ShowHelp is called for F1 over the control and for the help button in its caption. It calls `showHelp`,
    // if that is set: see RShowHelp.
    enum class HelpRequest { Key, Click, RightClick };
    void ShowHelp(HelpRequest request = HelpRequest::Click);
    inline static void (*showHelp)(RControl& control, HelpRequest request) = nullptr;

    // Schedule a repaint of the control, or of a part of it.
    void Invalidate();
    void InvalidateRect(const RRect& area) override;
    void UpdateWindowNow();  // performs all pending repaints of the window immediately
    void InvalidateAndUpdate();

    // --- States ------------------------------------------------------------------------------------------

    bool IsVisible() const noexcept override { return isVisible; }
    // True if the control and all ancestors are visible, no collapsed one hides it, and its size isn't empty.
    bool IsShown() const noexcept;
    void SetVisible(bool shouldBeVisible);

    bool IsEnabled() const noexcept;  // false also if an ancestor is disabled
    void SetEnabled(bool shouldBeEnabled);
    void SetContentsEnabled(bool shouldBeEnabled);  // all controls inside, except the caption buttons

    bool IsCollapsed() const noexcept { return isCollapsed; }  // only the caption is shown
    void SetCollapsed(bool shouldBeCollapsed);
    void CollapseWith(RControl& neighbour);  // from now on, both collapse and expand together

    // The linked control, such as a label, is shown, hidden, enabled and disabled together with this one.
    void SetLinkedControl(RControl* control);
    RControl* GetLinkedControl() const noexcept { return linkedControl.Get(); }
    // The control that has this one as its linked control, or null.
    RControl* GetLabeledControl() const noexcept { return labeledControl.Get(); }

    // --- Size and position -------------------------------------------------------------------------------

    // Adds a layout. Each layout takes its part of the client area from what the previous ones leave. The
    // rest is for the client control, and for the children in no layout, which are placed at their
    // `positionInParent`.
    template <std::derived_from<RLayout> T, class... Arguments>
    T& AddLayout(Arguments&&... arguments) {
        auto added = std::make_unique<T>(*this, std::forward<Arguments>(arguments)...);
        layouts.push_back(std::move(added));
        return static_cast<T&>(*layouts.back());
    }
    const std::vector<std::unique_ptr<RLayout>>& GetLayouts() const noexcept { return layouts; }
    void MoveLastLayoutTo(size_t index);
    void DeleteLayouts() { layouts.clear(); }
    void SetClientControl(RControl* child);

    // Lays out and repaints the control. Call it after changing the position or the contents. After changing
    // what the control requests from its layout (layoutRatio and the like), call it for the parent instead.
    void Update();

    RSize GetSize() const noexcept override;  // the current size: only the caption's height while collapsed
    void SetSize(RSize newSize);
    RSize GetMinimalSize() const noexcept { return geometry.minimalSize; }
    void UpdateMinimalSize();  // recomputes it from the contents, and grows to it
    void AdaptSize();          // the same with the preferred size of the contents
    // Call this when a part of an open window has been rebuilt. It gives all controls inside the sizes that
    // they would have had if they had existed when the window opened.
    void FitToContents();

    // All rectangles except the first are in the control's own coordinates.
    RRect GetRectInParent() const noexcept;
    // The area inside the frame, for the content; and what the layouts leave of the client area.
    const RRect& GetRect() const noexcept { return geometry.frame; }
    const RRect& GetClientRect() const noexcept { return geometry.client; }
    const RRect& GetVisibleRect() const noexcept override { return geometry.visible; }
    RPoint GetWindowPosition() const noexcept override { return geometry.windowPosition; }
    RPoint GetScreenPosition() const;
    void ScrollIntoView();  // scrolls the views around it until it is visible
    bool IsInScrollingView() const;

    RPoint positionInParent;
    RPoint scrollOffset;  // added to positionInParent
    // In pixels at the style's normal size. Set it for lists and text fields: they work at any size, and
    // therefore request little space themselves.
    RSize minimalClientSize;
    RSize GetScaledMinimalClientSize() const;

    // Requests to the layout that places the control. Lengths are in pixels at the style's normal size.
    RPoint layoutRatio{100, 100};                         // its share of the free space; 0: it keeps its size
    RPoint layoutMargin;                                  // empty space on both sides
    RAlignment layoutPlacement = RAlignment::LeftCenter;  // alignment in a cell that it doesn't fill
    int32_t layoutSpace = 0;                              // additional space after it, in a row or a column
    RPoint GetScaledLayoutMargin() const;

    // --- The mouse, the keyboard and time ----------------------------------------------------------------

    bool SetFocus();  // returns false if it can't have the focus
    bool IsFocused() const noexcept;
    bool ContainsFocus() const noexcept;
    void FocusNext();
    void FocusPrevious();
    void SetAsDefault();  // makes Enter click this button, wherever the focus is; see HandleWindowEvent

    bool IsHovered() const noexcept { return isHovered; }  // the pointer is over it
    // True while a button that was pressed on it is still down. The control captures the mouse meanwhile.
    bool IsPressed(uint8_t button = RSystemEvent::LeftButton) const noexcept;
    bool HasCapture() const noexcept;
    void CaptureMouse();  // also while no mouse button is pressed
    void ReleaseMouse();
    static uint8_t GetKeyState();  // RSystemEvent::Modifiers that are down now
    RPoint GetCursorPos() const;
    RPoint ToControl(const RSystemEvent& event) const noexcept {
        return event.point - geometry.windowPosition;
    }
    bool SetCursorPos(RPoint point);  // returns false if the pointer can't be moved, as on a tablet
    void RefreshCursor();             // call it when GetCursor would return another cursor

    // Calls OnTimer periodically.
    void StartTimer(int32_t periodMilliseconds);
    void StopTimer();

    // --- Events. Unless noted otherwise, handlers run after the current event. ---------------------------

    REvent<ROnNotifyParams> onChange;         // the user has changed the value
    REvent<ROnNotifyParams> onMouseReleased;  // a mouse press or drag has ended or was cancelled
    REvent<ROnClickParams> onClick;
    REvent<ROnClickParams> onRightClick;
    REvent<ROnClickParams> onMiddleClick;
    REvent<ROnClickParams> onDoubleClick;
    REvent<ROnClickParams> onRightDoubleClick;
    REvent<ROnClickParams> onMiddleDoubleClick;
    ROnKeyboardShortcut shortcuts;  // for keys that no control inside has used; with isPreview, for all keys
    RCallback<ROnNotifyParams> onPainted;  // handlers run immediately

    // Triggers the shortcut for a key event, and returns true if there is one. The release of that key also
    // returns true, but triggers nothing.
    bool TryShortcuts(const RSystemEvent& event, bool isPreview);

    // Called for a left click or an equivalent, such as Enter. The point is in window coordinates.
    virtual void Click(RPoint point) { onClick.Post({{this}, point.x, point.y}); }
    virtual void PostChangeEvent() { onChange.Post({this}); }
    void SendChangeEvent() { onChange.Fire({this}); }  // handlers run immediately

    // --- Properties, set by derived classes or by the code that creates the control ----------------------

    bool isTabStop = true;         // can get the keyboard focus
    bool isMouseTarget = true;     // false: gets neither the mouse nor the focus
    bool isPassive = false;        // doesn't react visibly to mouse and focus, and shows the parent's cursor
    bool highlightsHover = false;  // is drawn differently under the pointer, and while it is pressed
    bool looksPressed = true;      // is drawn pressed while a mouse button is held down on it
    bool clicksOnRelease = true;   // the release of the left button calls Click; false: the class calls it
    bool isClickThrough = false;   // mouse presses that it doesn't use go on to its parent
    bool takesMouseWhileInactive = false;  // gets mouse events even if another window is active
    bool takesText = false;                // while it has the focus, it gets all keys, and the host gets none
    bool acceptsDroppedFiles = false;
    bool usesParentHelp = false;  // it is a part of its parent, and shows the parent's help

    bool isCollapsible = false;
    bool isOverlay = false;        // lies over its siblings, and takes no space in the parent
    bool isPlastic = false;        // its height depends on its width, like that of wrapped text
    bool hasWindowBorder = false;  // the style gives it the border of a window
    bool hasTextShadow = true;
    bool isContentInverted = false;  // the style's colours are inverted, to dark on light; set by the style
    bool isItemInverted = false;     // inverts them once more, while a selected item is painted

    // How the size is computed.
    struct Sizing {
        bool growsToMinimal = true;    // to the minimal size of its contents...
        bool isMinimal = false;        // ...and also shrinks to it
        bool countsChildren = true;    // also those that are in no layout
        bool keepsMinimal = false;     // its minimal size stays as it was when the window first opened
        bool setsRatio = false;        // sets its layoutRatio to its minimal size
        bool growsToPreferred = true;  // to the preferred size, when the window first opens
        bool isScreenShaped = false;  // plastic controls: width / height is that of the screen, times `shape`
        float shape = 1;
    } sizing;

    // What is saved when the window saves its state: see RWindow::SaveStateIn.
    bool savesState = true;  // under its name; controls without a name are never saved
    bool savesStateOfChildren = true;

    // --- For derived classes to override -----------------------------------------------------------------

    // The size that the content needs, and the size that it would like to have.
    virtual RSize GetMinimalContentSize() { return {}; }
    virtual RSize GetPreferredContentSize() { return GetMinimalContentSize(); }
    // For plastic controls: returns the length that the content needs along `axis` if it has `crossSize`
    // pixels in the other direction. The content includes the controls in layouts.
    virtual int32_t ComputePlasticSize(RAxis axis, int32_t crossSize);
    virtual RStretch GetStretch() const;  // the axes along which it can use more space than it needs
    // Can adjust the rectangles from the style before anything is placed in them.
    virtual void AdjustRects(RRect& /*frame*/, RRect& /*client*/) {}
    // Called when the size or position has changed. The base class computes the rectangles and places the
    // contents, so call it first.
    virtual void UpdateGeometry();
    virtual void Reveal(const RControl& /*inner*/) {}  // scrolls until that control, at any depth, is visible
    virtual bool IsScrolledByWheel() const { return false; }  // there is more inside than is visible

    // If this returns false, the mouse event goes to the control below.
    virtual bool IsMouseTargetAt(RPoint /*point*/) const { return isMouseTarget; }
    virtual uint8_t GetPaintState() const;  // RPaintState
    virtual void Paint(RDrawer& drawer);    // frame and background, drawn by the style
    virtual void PaintContent(RDrawer&) {}
    virtual void Actualise() { Invalidate(); }  // call it when the shown data has changed

    // Events pass from the window down to their target, and each control on the way can take them in
    // PreviewEvent. Then the target gets OnEvent, for mouse events also its parents, until one returns true.
    virtual bool OnEvent(const RSystemEvent& event);
    virtual bool PreviewEvent(const RSystemEvent& event);
    // Gets events that no other control in the window has used. Register the control with
    // RWindow::AddWindowEventHandler.
    virtual bool HandleWindowEvent(const RSystemEvent&) { return false; }
    // A mouse button or Enter was pressed on the control, but its release won't arrive.
    virtual void OnPressCancelled() {}
    virtual bool OnDropFiles(const RStringList& paths);
    virtual void OnCollapsedChanged() {}
    void OnTimer() override { InvalidateAndUpdate(); }

    // What the user expects to find again when the window opens the next time. Overrides call the base class
    // first. SaveState returns false if there is nothing to save.
    virtual bool SaveState(RXMLItem& item) const;
    virtual void LoadState(const RXMLItem& item);       // the file may come from anybody: check all values
    static RString MakeStateName(const RString& name);  // makes a valid name for XML elements and attributes

    virtual RStdCursor GetCursor(RPoint point);
    virtual const RControlUsage* GetUsage() const { return nullptr; }  // help text about this kind of control

protected:
    RControl(RWindow& self, const RString& newName);  // for RWindow, the root of its own tree
    void DeleteContents();                            // the first step of destructors

private:
    friend RLayout;
    friend RWindow;
    friend class RWindowFocus;
    friend class RWindowMouse;
    template <class T>
    friend class RControlPointer;

    const std::shared_ptr<RControl*>& GetAnchor();
    std::vector<RControlPointer<>> GetChildPointers() const;
    std::vector<RControl*>::iterator GetEndOfChildren() noexcept;
    void SetLayout(RLayout* newLayout) noexcept;

    bool HasHelpInside() const;
    void LoseInput();
    void NotifyHidden();

    int32_t ComputePlasticOuterSize(RAxis axis, int32_t crossSize);
    RSize GetClientControlSize(RSize required, RLayoutSizes sizes) const;
    RSize ComputeScreenShape(int32_t minimalWidth);
    RSize ComputeNeededSize(RLayoutSizes sizes);
    RSize GetPossibleSize(RSize required);
    void TakeDefaultSize();
    void FitMinimalSize();
    void FitPreferredSize();
    void PlaceChildren();
    void UpdateGeometryRecursive();
    void LayOut();

    RWindowPart* GetPart(size_t index) const noexcept override;
    bool HasImage() const noexcept override { return controlType != RControlType::Empty; }
    void PaintImage(RBitmap& background) override;
    void OnPainted() override { onPainted.Fire({this}); }

    RWindow& rootWindow;
    RControl* const parentControl;
    const RString controlName;
    std::vector<RControl*> children;
    bool belongsToParent = false;
    std::shared_ptr<RControl*> selfAnchor;  // shared with all RControlPointers to it; made for the first one

    RControlType controlType = RControlType::Control;
    RStdFont controlFont = RStdFont::Normal;
    RString captionText;
    RCaptionType captionType = RCaptionType::None;
    RContentDataRef captionContent;
    std::unique_ptr<RCaptionBar> captionBar;  // always the last child
    RString helpText;

    bool isVisible = true;
    bool isEnabled = true;
    bool areContentsEnabled = true;
    bool isCollapsed = false;
    bool isHovered = false;
    bool hasTimer = false;
    RControlPointer<> linkedControl;
    RControlPointer<> labeledControl;  // the control that has this one as its linkedControl
    std::shared_ptr<std::vector<RControl*>> collapseGroup;

    std::vector<std::unique_ptr<RLayout>> layouts;
    RControl* clientControl = nullptr;
    RLayout* parentLayout = nullptr;
    // Layouts set the sizes, and UpdateGeometry computes the rest from them.
    struct Geometry {
        bool isLaidOut = false;  // positionInParent counts from the parent's corner, not from its client area
        RSize size;
        RSize minimalSize;
        int32_t collapsedHeight = 0;
        RPoint windowPosition;
        RRect frame;
        RRect client;
        RRect fullClient;  // the client area before the layouts take their parts
        RRect visible;
    } geometry;
};
