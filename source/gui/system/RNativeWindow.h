#pragma once

#include <memory>
#include <vector>

#include "gui/raster/RBitmap.h"
#include "gui/system/RSystemEvent.h"
#include "gui/system/RWindowDescriptor.h"

class RStringList;
class RWindowPart;

// A window of the operating system, as the window system sees it. RWindow is derived from it.
//
// Window systems call these functions to deliver the user's input and to get the window's picture. The
// virtual functions are implemented by RWindow. Most of them run event handlers, which may delete the window:
// see GetLifetime.
class RNativeWindow {
public:
    RNativeWindow() = default;
    RNativeWindow(const RNativeWindow&) = delete;
    RNativeWindow& operator=(const RNativeWindow&) = delete;

    // --- For controls ------------------------------------------------------------------------------------

    // Schedules a repaint of an area of a part, given in the part's coordinates.
    void InvalidatePart(RWindowPart& part, const RRect& area);

    // --- For window systems ------------------------------------------------------------------------------

    // Returns true if the event was used, or must have no effect.
    bool HandleMouse(const RSystemEvent& event);
    // Called when the window has got the keyboard focus, or lost it. `other` is our window that gets it
    // instead, if any.
    void HandleActivation(bool hasFocus, RNativeWindow* other);

    // Paints everything that was invalidated, then returns the picture of the window.
    const RBitmap& Paint();

    // The window system's own data for this window; null while there is no native window.
    std::unique_ptr<RWindowDescriptor> descriptor;

    // Expires when the window is deleted. Check it after calling functions that may delete the window.
    std::weak_ptr<const void> GetLifetime() const noexcept { return lifetime; }

    // --- Implemented by RWindow --------------------------------------------------------------------------

    virtual RWindowPart& GetRootPart() noexcept = 0;

    // Routes an event to the controls that it concerns. Returns true if one of them used it.
    virtual bool RouteEvent(const RSystemEvent& event) = 0;
    // Returns true if an open dialog has to be closed before this window gets mouse events.
    virtual bool IsBlocked() = 0;
    virtual bool IsActive() const noexcept = 0;  // according to the last WindowActivation
    virtual void Activate() = 0;                 // this window, or the dialog that blocks it
    // Returns whether the control at this point wants mouse events even while the window is not active.
    virtual bool TakesMouseWhileInactive(RPoint point) = 0;
    virtual bool ClosesWhenDeactivated() const noexcept = 0;  // as menus do

    // Returns the window that has opened this one, or null. That window may be embedded in a host's window.
    virtual const RNativeWindow* GetOpener() const noexcept { return nullptr; }

    // Returns whether the user is typing text, so that no key may be treated as a shortcut of the host.
    virtual bool TakesText() const noexcept { return false; }

    virtual void ShowPointer() = 0;  // sets the cursor for the control under the pointer
    virtual void OnPointerLeft() = 0;
    virtual void OnCaptureLost() = 0;
    // A host has destroyed its own window, and this one with it, without notice. It may be shown again.
    virtual void OnHandleLost() {}

    // Called when the native size has changed, by the user or by SetWindowSize and the like.
    virtual void OnNativeResized(RSize size) = 0;
    virtual RSize GetMinimalWindowSize() const noexcept = 0;  // equal if the user can't resize it
    virtual RSize GetMaximalWindowSize() const noexcept = 0;
    virtual void OnCloseRequest() = 0;  // the user or the system wants to close the window

    virtual bool AcceptsFiles() const noexcept = 0;
    virtual bool OnFilesDropped(const RStringList& paths) = 0;

protected:
    ~RNativeWindow() = default;

private:
    struct Painted {
        const RWindowPart* part;
        RRect area;  // in window coordinates
    };

    void PaintPart(RWindowPart& part);
    void PaintFirstTime(RWindowPart& part);
    void Repaint(RWindowPart& part, const RRect& dirty);
    RRect FindAreaToPaint(const RWindowPart& part, const RRect& dirty) const;
    void PaintArea(RWindowPart& part, RBitmap& image, const RRect& area);
    void DrawArea(RWindowPart& part, RBitmap& image, const RRect& area);
    bool ShowsOnly(const RWindowPart& part, const RRect& area) const noexcept;
    const RBitmap& KeepImage(RWindowPart& part);

    RBitmap picture;
    bool isPainting = false;
    std::vector<Painted> painted;  // in this pass so far, from the bottom up

    const std::shared_ptr<const void> lifetime = std::make_shared<char>();
};
