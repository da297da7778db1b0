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

// What one sees and uses in a window: a button, a knob, a panel with others in it, the window itself.
//
//     RPanel& panel = window.Add<RPanel>("settings");
//     auto& rows = panel.AddLayout<RLayoutGrid>(2);
//     auto& gain = panel.Add<RKnob>("gain");
//     rows.AddControl(gain);
//     gain.onChange.Connect(this, &Settings::OnGain);
//
// A control belongs to the parent in which it was made, for life. Add makes a child that the parent deletes;
// a child can also be a member of the parent's class. All of them are for the thread of the windows.
//
// Any handler may delete any control: the one whose event it handles, or the window around it. Whoever calls
// code that he doesn't know asks an RControlPointer before he goes on.
//
// Derived classes say how large their content is (GetMinimalContentSize), draw it (PaintContent) and answer
// input (OnEvent).
class RControl : public RWindowPart {
public:
    // Without a name it gets a number. Saved states and definitions know controls by their names.
    explicit RControl(RControl& newParent, const RString& newName = {});
    ~RControl() override;

    // --- The tree ----------------------------------------------------------------------------------------

    // Literals need their type here: Add<RStatic>("name", RString("Name")).
    template <std::derived_from<RControl> T, class... Arguments>
    T& Add(const RString& childName = {}, Arguments&&... arguments) {
        auto child = std::make_unique<T>(*this, childName, std::forward<Arguments>(arguments)...);
        child->belongsToParent = true;
        return *child.release();
    }
    // The children that Add has made, from this one of all children on, and all layouts.
    void DeleteChildren(size_t first = 0);
    // The Tab key goes through them in their order, and then through the buttons in the caption.
    void MoveLastChildTo(size_t index);

    const RString& GetName() const noexcept { return ownName; }
    RControl* GetParent() const noexcept override { return parentControl; }
    RWindow& GetWindow() const noexcept { return itsWindow; }
    const std::vector<RControl*>& GetChildren() const noexcept { return children; }  // later ones lie on top
    bool Contains(const RControl* other) const noexcept;  // at any depth, and itself

    // What the mouse meets at a place in the window: the topmost one.
    RControl* ChildAt(RPoint point) const;
    RControl& DescendantAt(RPoint point);

    RTaggedDataTable tags;  // what others attach, each under four characters of his own
    std::map<std::type_index, std::unique_ptr<RObject>> heldWindows;  // by their classes: RHoldWindow

    // --- Looks -------------------------------------------------------------------------------------------

    RStyle& GetStyle() const;
    RControlType GetControlType() const noexcept { return controlType; }
    void SetControlType(RControlType type);
    RStdFont GetFont() const noexcept { return ownFont; }
    void SetFont(RStdFont newFont);

    const RString& GetCaption() const noexcept { return captionText; }
    RCaptionType GetCaptionType() const noexcept { return captionType; }
    void SetCaption(const RString& text, RCaptionType type);
    void SetCaptionType(RCaptionType type);
    // Stands in the caption instead of the text, until that is set again.
    void SetCaptionContent(RContentDataRef content);
    const RContentDataRef& GetCaptionContent() const noexcept { return captionContent; }
    // Its own buttons there, from the left to the right, besides those that all captions have.
    RButton& AddCaptionButton(const RString& name, RContentDataRef content);
    std::vector<RButton*> GetCaptionButtons() const;
    RCaptionBar* FindCaptionBar() const noexcept { return captionBar.get(); }  // null: it has needed none yet
    RCaptionBar& GetCaptionBar();

    const RString& GetHelp() const noexcept { return helpText; }
    void SetHelp(const RString& text) { helpText = text; }
    bool HasHelpButton() const;  // in its caption: there is something to tell about it
    // By F1 over it, or the button in its caption. RShowHelp does it, where there is that.
    enum class HelpRequest { Key, Click, RightClick };
    void ShowHelp(HelpRequest request = HelpRequest::Click);
    inline static void (*showHelp)(RControl& about, HelpRequest request) = nullptr;

    // Repaints it, or a part of it, soon.
    void Invalidate();
    void InvalidateRect(const RRect& area) override;
    void UpdateWindowNow();  // what waits to be painted in the window is painted at once
    void InvalidateAndUpdate();

    // --- States ------------------------------------------------------------------------------------------

    bool IsVisible() const noexcept override { return isVisible; }
    bool IsShown() const noexcept;  // its ancestors are visible as well, and it has a size
    void SetVisible(bool shallBeVisible);

    bool IsEnabled() const noexcept;  // together with its ancestors
    void SetEnabled(bool shallBeEnabled);
    void SetContentsEnabled(bool shallBeEnabled);  // all that is inside, but not the buttons in the caption

    bool IsCollapsed() const noexcept { return isCollapsed; }  // to its caption
    void SetCollapsed(bool shallBeCollapsed);
    void CollapseWith(RControl& neighbour);  // from now on, always together

    // From now on it is shown, hidden, enabled and disabled together with this one: its label, for instance.
    void SetLinkedControl(RControl* control);
    RControl* GetLinkedControl() const noexcept { return linkedControl.Get(); }
    RControl* GetLabeledControl() const noexcept { return labeledControl.Get(); }  // of a label; or null

    // --- Size and place ----------------------------------------------------------------------------------

    // Layouts take their parts of the client area one after the other. What they leave belongs to the client
    // control, and to the children that no layout holds: these stand where their `positionInParent` says.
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

    // After changes of its position or of what is inside: lays it out anew and repaints it. What it wants
    // from a layout is its parent's business.
    void Update();

    RSize GetSize() const noexcept override;  // as it is now, which is less while it is collapsed
    void SetSize(RSize newSize);
    RSize GetMinimalSize() const noexcept { return geometry.minimalSize; }
    void UpdateMinimalSize();  // computes it anew from what is inside, and grows to it
    void AdaptSize();          // the same with the size that what is inside would like to have
    // For a part that is made anew while the window is open: gives all that is inside the sizes that it would
    // have had from the beginning.
    void FitToContents();

    // All but the first are in its own coordinates.
    RRect GetRectInParent() const noexcept;
    // Inside its frame, where its content stands. And what the layouts have left over.
    const RRect& GetRect() const noexcept { return geometry.frame; }
    const RRect& GetClientRect() const noexcept { return geometry.client; }
    const RRect& GetVisibleRect() const noexcept override { return geometry.visible; }
    RPoint GetWindowPosition() const noexcept override { return geometry.inWindow; }
    RPoint GetScreenPosition() const;
    void ScrollIntoView();  // where it stands in something that scrolls
    bool IsInScrollingView() const;

    RPoint positionInParent;
    RPoint scrollOffset;  // added to the position
    // In pixels of a style of normal size. Lists and edits want one: they can be used at any size, and so
    // don't ask for much.
    RSize minimalClientSize;
    RSize GetScaledMinimalClientSize() const;

    // What it wants from the layout that places it. Lengths are those of a style of normal size.
    RPoint layoutRatio{100, 100};                         // its share of the free room; 0 keeps its size
    RPoint layoutBorder;                                  // free room on both sides
    RAlignment layoutPlacement = RAlignment::LeftCenter;  // where it stands in a cell that it does not fill
    int32_t layoutSpace = 0;                              // free room behind it, in a row or a column
    RPoint GetScaledLayoutBorder() const;

    // --- The mouse, the keyboard and time ----------------------------------------------------------------

    bool SetFocus();  // false when it can't have it
    bool IsFocused() const noexcept;
    bool ContainsFocus() const noexcept;
    void FocusNext();
    void FocusPrevious();
    void SetAsDefault();  // Enter is for this button, wherever the focus is; see HandleWindowEvent

    bool IsHovered() const noexcept { return isHovered; }  // the pointer is over it
    // A button went down on it and is still down; it has the mouse until then.
    bool IsPressed(uint8_t button = RSystemEvent::LeftButton) const noexcept;
    bool HasCapture() const noexcept;
    void CaptureMouse();  // without a button
    void ReleaseMouse();
    static uint8_t GetKeyState();  // the modifiers of RSystemEvent, as they are now
    RPoint GetCursorPos() const;
    RPoint ToControl(const RSystemEvent& event) const noexcept { return event.point - geometry.inWindow; }
    bool SetCursorPos(RPoint point);  // false when the pointer has to stay, as on a tablet
    void RefreshCursor();             // it shall look different now

    // OnTimer comes every so many milliseconds.
    void StartTimer(int32_t periodMilliseconds);
    void StopTimer();

    // --- Events. Where nothing else is said, handlers run when the current event is over. ----------------

    REvent<ROnNotifyParams> onChange;      // by the user
    REvent<ROnNotifyParams> onMouseFreed;  // a press or a drag is over, however it came to that
    REvent<ROnClickParams> onClick;
    REvent<ROnClickParams> onRightClick;
    REvent<ROnClickParams> onMiddleClick;
    REvent<ROnClickParams> onDoubleClick;
    REvent<ROnClickParams> onRightDoubleClick;
    REvent<ROnClickParams> onMiddleDoubleClick;
    ROnKeyboardShortcut shortcuts;  // for keys that nobody in it had a use for, or for all: see isPreview
    RCallback<ROnNotifyParams> onPainted;  // at once

    // Offers a key to the shortcuts; true when one is for it. The release of the key belongs to that one,
    // too.
    bool TryShortcuts(const RSystemEvent& event, bool isPreview);

    // What a click of the left button does, or whatever has the same effect. The point is in the window.
    virtual void Click(RPoint point) { onClick.Post({{this}, point.x, point.y}); }
    virtual void PostChangeEvent() { onChange.Post({this}); }
    void SendChangeEvent() { onChange.Fire({this}); }  // handlers run at once

    // --- What kind of control it is: its class says that, or whoever makes it ----------------------------

    bool isTabStop = true;                 // can have the keyboard
    bool isMouseTarget = true;             // false: neither the mouse nor the focus come here
    bool isPassive = false;                // shows no states, and the parent's cursor
    bool highlightsHover = false;          // looks different under the pointer, and while it is pressed
    bool looksPressed = true;              // while a button is down on it
    bool clicksOnRelease = true;           // of the left button; false: it calls Click itself
    bool isClickThrough = false;           // clicks that it has no use for go on to its parent
    bool takesMouseWhileInactive = false;  // also when another window is the active one
    bool takesText = false;                // while it has the focus, every key is for it, none for the host
    bool acceptsDroppedFiles = false;
    bool usesParentHelp = false;  // it belongs to the control around it, and so does its help

    bool isCollapsable = false;
    bool isOverlay = false;         // lies over the others at its position, and needs no room of its own
    bool ignoresScrolling = false;  // its parent's layout places it, and its scroll offset does not count
    bool isPlastic = false;         // trades width for height, as a text that wraps does
    bool hasWindowBorder = false;   // the style frames it like a window
    bool hasTextShadow = true;
    bool isContentInverted = false;  // dark colours on light: the style decides that
    bool isItemInverted = false;     // the other way round, while a selected item is painted

    // How it comes to its size.
    struct Sizing {
        bool growsToMinimal = true;    // to what is inside...
        bool isMinimal = false;        // ...and shrinks to that, too
        bool countsChildren = true;    // also those that no layout holds
        bool keepsMinimal = false;     // its minimal size stays as it is
        bool setsRatio = false;        // its layoutRatio becomes its minimal size
        bool growsToPreferred = true;  // when its window appears for the first time
        bool isScreenShaped = false;   // a plastic one: in the proportions of the screen, times `shape`
        float shape = 1;
    } sizing;

    // Where its window remembers how the user has left it: see RWindow::RememberIn.
    bool savesState = true;  // under its name; without a name there is nothing to find it by
    bool savesStateOfChildren = true;

    // --- What derived classes replace --------------------------------------------------------------------

    // The room that the content needs, and that it would like to have.
    virtual RSize GetMinimalContentSize() { return {}; }
    virtual RSize GetPreferredContentSize() { return GetMinimalContentSize(); }
    // Of a plastic control: how long its content gets along an axis, with so much room across it. What
    // layouts hold is their content, too.
    virtual int32_t ComputePlasticSize(RAxis axis, int32_t across);
    virtual RStretch GetStretch() const;  // it can use more room than it needs
    // The style's rectangles, before anything is placed in them.
    virtual void AdjustRects(RRect& /*frame*/, RRect& /*client*/) {}
    // It has another size or place. The base computes the rectangles and places what is inside: call it
    // first.
    virtual void UpdateGeometry();
    virtual void Reveal(const RControl& /*inner*/) {}  // scrolls to a control somewhere inside, if it can
    virtual bool IsScrolledByWheel() const { return false; }  // there is more inside than one sees

    // Where it answers false, the mouse meets what lies below.
    virtual bool IsMouseTargetAt(RPoint /*point*/) const { return isMouseTarget; }
    virtual uint8_t GetPaintState() const;  // RPaintState
    virtual void Paint(RDrawer& drawer);    // frame and background, which are the style's
    virtual void PaintContent(RDrawer&) {}
    virtual void Actualise() { Invalidate(); }  // what it shows has changed

    // Events come to the control that they are for and rise from there, until one answers true. On their way
    // down from the window, everybody can take them first: that is the preview.
    virtual bool OnEvent(const RSystemEvent& event);
    virtual bool PreviewEvent(const RSystemEvent& event);
    // What nobody else in the window wanted, for those that RWindow::AddWindowEventHandler has named.
    virtual bool HandleWindowEvent(const RSystemEvent&) { return false; }
    // A button or Enter went down on it, and the release will not come.
    virtual void OnPressCancelled() {}
    virtual bool OnDropFiles(const RStringList& paths);
    virtual void OnCollapsedChanged() {}
    void OnTimer() override { InvalidateAndUpdate(); }

    // What the user would like to find again. Both begin with the base's. False when there is nothing to say.
    virtual bool SaveState(RXMLItem& item) const;
    virtual void LoadState(const RXMLItem& item);       // others may have written it: anything can be in it
    static RString MakeStateName(const RString& name);  // as elements and attributes can have it

    virtual RStdCursor GetCursor(RPoint point);
    virtual const RControlUsage* GetUsage() const { return nullptr; }  // what its help tells about its kind

protected:
    RControl(RWindow& self, const RString& newName);  // a window is the root of its own tree
    void DeleteContents();                            // what destructors begin with

private:
    friend RLayout;
    friend RWindow;
    friend class RWindowFocus;
    friend class RWindowMouse;
    template <class T>
    friend class RControlPointer;

    const std::shared_ptr<RControl*>& GetAnchor();
    std::vector<RControlPointer<>> PointToChildren() const;
    std::vector<RControl*>::iterator GetEndOfChildren() noexcept;
    void SetLayout(RLayout* newLayout) noexcept;

    bool HasHelpInside() const;
    void LoseInput();
    void TellHidden();

    int32_t ComputePlasticOuterSize(RAxis axis, int32_t across);
    RSize GetClientControlSize(RSize wanted, RLayoutSizes sizes) const;
    RSize ComputeScreenShape(int32_t leastWidth);
    RSize ComputeNeededSize(RLayoutSizes sizes);
    RSize GetPossibleSize(RSize wanted);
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

    RWindow& itsWindow;
    RControl* const parentControl;
    const RString ownName;
    std::vector<RControl*> children;
    bool belongsToParent = false;
    std::shared_ptr<RControl*> selfAnchor;  // of the pointers to it; made for the first one

    RControlType controlType = RControlType::Control;
    RStdFont ownFont = RStdFont::Normal;
    RString captionText;
    RCaptionType captionType = RCaptionType::None;
    RContentDataRef captionContent;
    std::unique_ptr<RCaptionBar> captionBar;  // its last child
    RString helpText;

    bool isVisible = true;
    bool isEnabled = true;
    bool areContentsEnabled = true;
    bool isCollapsed = false;
    bool isHovered = false;
    bool hasTimer = false;
    RControlPointer<> linkedControl;
    RControlPointer<> labeledControl;  // that has this one as its linked control
    std::shared_ptr<std::vector<RControl*>> collapseGroup;

    std::vector<std::unique_ptr<RLayout>> layouts;
    RControl* clientControl = nullptr;
    RLayout* placedBy = nullptr;
    // UpdateGeometry computes what follows from the sizes, and layouts give them.
    struct Geometry {
        bool isLaidOut = false;  // the position counts from the parent's corner, not from its client area's
        RSize size;
        RSize minimalSize;
        int32_t collapsedHeight = 0;
        RPoint inWindow;
        RRect frame;
        RRect client;
        RRect fullClient;  // before the layouts took their parts
        RRect visible;
    } geometry;
};
