#pragma once

#include <algorithm>
#include <memory>
#include <optional>

#include "foundation/events/REventTarget.h"
#include "foundation/texts/RString.h"
#include "gui/RGeometry.h"
#include "gui/RToolkitEnums.h"
#include "gui/controls/layouts/RAxis.h"
#include "gui/raster/RColor.h"

class RAlphaMask;
class RBitmap;
class RControl;
class RDrawer;
class RFont;
class RStream;
class RWindow;
class RXMLItem;
struct RCursor;
struct RSystemEvent;

// A scroll bar as its style knows it: a page of so much can begin anywhere from the minimum up to the
// maximum, which belongs to the range.
struct RScrollRange {
    int32_t minimum = 0;
    int32_t maximum = 0;
    int32_t page = 1;
    int32_t step = 1;
    int32_t position = 0;
    std::optional<int32_t> grabbedAt = {};  // while the thumb is dragged: where, in pixels from its beginning

    // The nearest position at which the page stays in the range.
    int32_t Limit(int64_t wanted) const noexcept {
        const int64_t last = std::max<int64_t>(minimum, int64_t{maximum} - page + 1);
        return static_cast<int32_t>(std::clamp<int64_t>(wanted, minimum, last));
    }
};

// What a check box shows besides its frame. Without a picture of its own it has that of the style.
struct RShownCheck {
    RCheckBoxState state = RCheckBoxState::Off;
    bool isRadioButton = false;
    const RBitmap* picture = nullptr;
    uint8_t pictureAlpha = 255;
};

// What a list tells the style of an item that it paints.
struct RItemFlags {
    enum : uint8_t { Enabled = 4, Selected = 8 };
};

struct RStyleInfo {
    RString name;
    RString description;
    RString notice;
};

// How controls look, and what follows from that: how large they are and where one hits them. A control asks
// the style of its window for all of it, and draws no frame, caption, scroll bar or row of a list itself.
//
// A style can be used once it has loaded its definition. It may do so again at any time: the windows then are
// to be laid out anew.
class RStyle : public REventTarget {
public:
    // Of all windows that have none of their own. Whoever makes it also deletes it, after the last window.
    static RStyle& GetDefault() noexcept { return *defaultStyle; }
    static void SetDefault(RStyle* style) noexcept { defaultStyle = style; }

    // --- Itself ------------------------------------------------------------------------------------------

    virtual RStyleInfo GetInfo() const = 0;
    virtual void LoadResources(RStream& stream) = 0;
    virtual void SaveResources(RStream& stream) const = 0;
    virtual void LoadDefinition() = 0;

    // What the user has chosen.
    virtual void LoadSettings(const RXMLItem& /*settings*/) {}
    virtual void StoreSettings(RXMLItem& /*settings*/) const {}

    virtual RString GetStylesFolder() const;  // where styles of its kind are
    RString stylesFolder;                     // instead of the usual one

    // --- What it lends -----------------------------------------------------------------------------------

    virtual const RBitmap& GetIcon(RStdIcon icon) = 0;
    virtual const RBitmap& GetBitmap(RStdBitmap bitmap) = 0;
    // What single windows need, by its name in look/pictures and as large as the style wants it: "Eqpeak",
    // "MultiBandMute1". Throws when there is none. A mask covers what the picture covers.
    virtual std::shared_ptr<const RBitmap> GetPicture(const RString& name) = 0;
    std::shared_ptr<const RAlphaMask> GetMask(const RString& name);
    virtual RFont& GetFont(RStdFont font) = 0;
    virtual RCursor& GetCursor(RStdCursor cursor) = 0;
    virtual int32_t GetStdSpace(RStdSpace space) const = 0;
    // For a control in one of its paint states. Without a control, the plain colour.
    virtual RColor GetColor(RStdColor color, const RControl* control, uint8_t paintState) const = 0;
    virtual uint8_t GetTextShadowAlpha(const RControl& /*control*/) const { return 255; }

    // --- Sizes -------------------------------------------------------------------------------------------

    // Lengths in the program's code are those of a style of normal size.
    virtual int32_t ScaleX(int32_t pixels) const { return pixels; }
    virtual int32_t ScaleY(int32_t pixels) const { return pixels; }

    // What a control of this kind begins with, and what it can't do without. Frame and caption included.
    virtual RSize GetDefaultSize(const RControl& control) const = 0;
    virtual RSize GetMinimalSize(const RControl& control) const = 0;
    // How thick the frame is at the sides, and above and below. Children may have to stay further inside than
    // the content.
    virtual RPoint GetBorderSize(const RControl& control, bool forChildren) const = 0;
    // From the top of the control, in place of the frame there; 0 without a caption.
    virtual int32_t GetCaptionHeight(const RControl& control) const = 0;
    virtual int32_t MeasureCaptionWidth(RControl& /*control*/) { return 0; }  // its title beside its buttons
    virtual RRect GetCaptionArea(const RControl& /*control*/) const {
        return {};
    }  // where both of them stand

    // What follows from these.
    RSize GetMinimalClientSize(const RControl& control) const;
    RSize GetOuterSize(const RControl& control, RSize clientSize) const;
    int32_t OuterFromClientSize(const RControl& control, RAxis axis, int32_t size) const;
    int32_t ClientFromOuterSize(const RControl& control, RAxis axis, int32_t size) const;
    virtual RRect GetFrameRect(const RControl& control, bool forChildren) const;  // what is inside the frame
    int32_t GetCollapsedHeight(const RControl& control) const;

    // In the control's coordinates.
    virtual bool IsPointInControl(const RControl& control, RPoint point) const;
    virtual bool IsPointInCaption(const RControl& control, RPoint point) const;
    // The outline of a window that is no rectangle, in its present size.
    virtual void GetWindowShape(const RWindow& /*window*/, RAlphaMask& /*shape*/) const {}

    // --- Controls come and go ----------------------------------------------------------------------------

    // The control has another size, place or caption.
    virtual void UpdateControl(RControl& control) = 0;
    virtual bool PreprocessEvent(RControl& /*control*/, const RSystemEvent& /*event*/) { return false; }

    // --- Painting ----------------------------------------------------------------------------------------

    virtual void PaintControl(RControl& control, RDrawer& drawer) = 0;
    virtual void AdjustContentRect(const RControl& /*control*/, RRect& /*content*/) const {}

    // Controls that show a value paint themselves with these instead. Places in a range go from 0 to 1.
    virtual void PaintCheckBox(RControl& control, RDrawer& drawer, const RShownCheck& check) = 0;
    // The dial of rotators and knobs; what it shows is counted from zero.
    virtual void PaintDial(RControl& control, RDrawer& drawer, double zero, double position) = 0;
    // Trackers and progress bars, filled between two places; the value's text may have a box at the end.
    virtual void PaintTracker(RControl& control, RDrawer& drawer, double from, double to,
                              bool hasValueBox) = 0;
    virtual void PaintScrollBar(RControl& control, RDrawer& drawer, const RScrollRange& range) = 0;

    // Parts of controls that have some.
    virtual void PaintItem(RControl& control, RDrawer& drawer, const RRect& area, uint8_t itemFlags,
                           bool isCurrent) = 0;
    virtual void PaintItemCheck(RControl& control, RDrawer& drawer, const RRect& area,
                                RCheckBoxState state) = 0;
    virtual void PaintTreeButton(RControl& control, RDrawer& drawer, const RRect& area, RPoint center,
                                 bool isOpen) = 0;
    virtual void PaintTreeLines(RControl& control, RDrawer& drawer, RPoint from, RPoint to) = 0;
    virtual void PaintTab(RControl& control, RDrawer& drawer, const RRect& area, bool isSelected) = 0;
    virtual void PaintMenuBarItem(RControl& control, RDrawer& drawer, const RRect& area, bool isOpen,
                                  bool isEnabled) = 0;
    virtual void PaintSplitter(RControl& control, RDrawer& drawer, const RRect& area, RAxis axis,
                               bool isPressed) = 0;

    // Where the mouse is on them. Outside a tracker's line, places are below 0 or above 1.
    virtual double GetTrackerValueAt(const RControl& tracker, bool hasValueBox, int32_t x) const = 0;
    virtual RRect GetTrackerRect(const RControl& tracker) const = 0;  // its value box; empty without room
    // Gives the position that the user wants by an event of the left button or a move of the mouse.
    virtual int32_t HandleScrollBarEvent(const RControl& scrollBar, RScrollRange& range,
                                         const RSystemEvent& event) const = 0;
    virtual RStdCursor HitTestScrollBar(const RControl& scrollBar, const RScrollRange& range,
                                        RPoint point) const = 0;

private:
    static RStyle* defaultStyle;
};
