#pragma once

#include <cstddef>

#include "foundation/events/REventTarget.h"
#include "gui/raster/RBitmap.h"

// A part of a window that paints itself and can contain other parts. RControl is derived from it, and this is
// all that the window system knows of a control.
//
// A part that is painted for the second time keeps its image, and so does the part around it. When a part
// changes, its background is copied from that image, and nothing else has to be painted.
class RWindowPart : public REventTarget {
public:
    virtual RWindowPart* GetParent() const noexcept = 0;
    // Returns the children from the bottom up, and null after the last one.
    virtual RWindowPart* GetPart(size_t index) const noexcept = 0;

    virtual bool IsVisible() const noexcept = 0;  // regardless of its ancestors
    virtual RSize GetSize() const noexcept = 0;   // the current size, which is smaller while it is collapsed
    virtual RPoint GetWindowPosition() const noexcept = 0;
    // The area that isn't clipped by ancestors, in the part's own coordinates.
    virtual const RRect& GetVisibleRect() const noexcept = 0;
    // Returns false if the part paints nothing, so that its children are painted directly onto its parent.
    virtual bool HasImage() const noexcept { return true; }

    // Schedules a repaint of an area.
    virtual void InvalidateRect(const RRect& area) = 0;

    // Draws the part over the background in the bitmap, inside its clip rectangle. The bitmap is as large as
    // the part.
    virtual void PaintImage(RBitmap& background) = 0;
    // Called when the part and its children are up to date, painted or not. Must not delete any part.
    virtual void OnPainted() {}
    virtual void OnTimer() {}

    // Frees the image of a part that can't be seen any more. The next time, all of it is painted.
    void ReleaseImage() noexcept {
        image.Clear();
        paintedSize = {};
    }

private:
    friend class RNativeWindow;

    RRect dirtyArea;       // to be painted the next time
    RPoint dirtyPosition;  // position in the window when an area was last invalidated
    RSize paintedSize;
    RBitmap image;  // empty until it is needed
};
