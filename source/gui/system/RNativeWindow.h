#pragma once

#include <memory>
#include <vector>

#include "gui/raster/RBitmap.h"
#include "gui/system/RSystemEvent.h"
#include "gui/system/RWindowDescriptor.h"

class RStringList;
class RWindowPart;

// A window of the system, and what the window system has to know of what is in it. RWindow is one.
//
// The operations are for window systems: they bring what the user does, and fetch the picture. The virtual
// ones are how RWindow answers. Each of them may delete the window.
class RNativeWindow {
public:
    RNativeWindow() = default;
    RNativeWindow(const RNativeWindow&) = delete;
    RNativeWindow& operator=(const RNativeWindow&) = delete;

    // --- For controls ------------------------------------------------------------------------------------

    // Paints an area of a part soon, in the part's coordinates.
    void InvalidatePart(RWindowPart& part, const RRect& area);

    // --- For window systems ------------------------------------------------------------------------------

    // True when the event was of use, or has to stay without effect.
    bool HandleMouse(const RSystemEvent& event);
    // It has got the keyboard, or lost it to another window of ours or to somebody else's.
    void HandleActivation(bool hasKeyboard, RNativeWindow* other);

    // The picture, once everything that waited is painted.
    const RBitmap& Paint();

    // What the window system keeps of it; null as long as there is no such window.
    std::unique_ptr<RWindowDescriptor> descriptor;

    // Expires with the window, for those who call what may delete it.
    std::weak_ptr<const void> GetLife() const noexcept { return life; }

    // --- For RWindow to answer ---------------------------------------------------------------------------

    virtual RWindowPart& GetRootPart() noexcept = 0;

    // Leads an event to the controls that it is for. True when one of them had a use for it.
    virtual bool RouteEvent(const RSystemEvent& event) = 0;
    // An open dialog has to be closed before this window gets the mouse.
    virtual bool IsBlocked() = 0;
    virtual void LeaveDialog() {}                // by a press here, where that is enough to close it
    virtual bool IsActive() const noexcept = 0;  // as the last WindowActivation said
    virtual void Activate() = 0;                 // it, or the dialog that blocks it
    // What is at this place wants the mouse also while the window is not active.
    virtual bool TakesMouseWhileInactive(RPoint point) = 0;
    virtual bool ActivatesOnAnyMouseEvent() const noexcept = 0;  // not only on clicks
    virtual bool ClosesWhenDeactivated() const noexcept = 0;     // as menus do

    // The one that has opened it, if any. A host may have put that into a window of its own.
    virtual const RNativeWindow* GetOpener() const noexcept { return nullptr; }

    // Somebody types a text in it: no key is a shortcut of the host's now.
    virtual bool TakesText() const noexcept { return false; }

    virtual void ShowPointer() = 0;  // sets the cursor for what is under it
    virtual void OnPointerLeft() = 0;
    virtual void OnCaptureLost() = 0;
    // A host has destroyed its own window, and this one in it, without a word. It may still come back.
    virtual void OnHandleLost() {}

    // Its native size has changed, by the user or by SetWindowSize and the like.
    virtual void OnNativeResized(RSize size) = 0;
    virtual RSize GetLeastSize() const noexcept = 0;  // both are equal where the user can't resize it
    virtual RSize GetMostSize() const noexcept = 0;
    virtual void OnCloseRequest() = 0;  // by the system, or by the user through it

    virtual bool AcceptsFiles() const noexcept = 0;
    virtual bool OnFilesDropped(const RStringList& paths) = 0;

protected:
    ~RNativeWindow() = default;

private:
    struct Painted {
        const RWindowPart* part;
        RRect area;  // in the window
    };

    void PaintPart(RWindowPart& part);
    void PaintAtFirst(RWindowPart& part);
    void PaintAgain(RWindowPart& part, const RRect& waiting);
    RRect FindAreaToPaint(const RWindowPart& part, const RRect& waiting) const;
    void PaintArea(RWindowPart& part, RBitmap& image, const RRect& area);
    void DrawArea(RWindowPart& part, RBitmap& image, const RRect& area);
    bool ShowsOnly(const RWindowPart& part, const RRect& area) const noexcept;
    const RBitmap& KeepImage(RWindowPart& part);

    RBitmap picture;
    bool isPainting = false;
    std::vector<Painted> painted;  // so far, from the bottom up

    const std::shared_ptr<const void> life = std::make_shared<char>();
};
