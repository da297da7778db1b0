#pragma once

#include <cstddef>

#include "foundation/events/REventTarget.h"
#include "gui/raster/RBitmap.h"

// A part of a window that paints itself, with others in it. RControl is one, and this is all that the window
// system knows of it.
//
// Whatever is painted a second time keeps its image, and so does the part around it. What is behind a part
// that has changed comes from there, and nothing else is painted.
class RWindowPart : public REventTarget {
public:
    virtual RWindowPart* GetParent() const noexcept = 0;
    // Its children from the bottom up; null behind the last one.
    virtual RWindowPart* GetPart(size_t index) const noexcept = 0;

    virtual bool IsVisible() const noexcept = 0;  // if its ancestors are
    virtual RSize GetSize() const noexcept = 0;   // as it is now
    virtual RPoint GetWindowPosition() const noexcept = 0;
    // What its ancestors don't cut off, in its own coordinates.
    virtual const RRect& GetVisibleRect() const noexcept = 0;
    // False: it paints nothing, and its children stand directly on its parent.
    virtual bool HasImage() const noexcept { return true; }

    // Repaints a part of it, soon.
    virtual void InvalidateRect(const RRect& area) = 0;

    // Draws it onto what is behind it, inside the bitmap's clip rectangle. The bitmap is as large as the
    // part.
    virtual void PaintImage(RBitmap& background) = 0;
    // It and its children are done, whichever of them had to be painted. No part may be deleted now.
    virtual void OnPainted() {}
    virtual void OnTimer() {}

    // Frees its image and paints all of it the next time. For what can't be seen any more.
    void ReleaseImage() noexcept {
        image.Clear();
        paintedSize = {};
    }

private:
    friend class RNativeWindow;

    RRect waitingArea;    // for the next painting
    RPoint waitingPlace;  // where the part stood in the window when the system last heard of it
    RSize paintedSize;
    RBitmap image;  // empty until it is needed
};
