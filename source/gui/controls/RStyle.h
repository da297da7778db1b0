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

// The state of a scroll bar, for styles to draw. The visible page has `page` units, and lies between minimum
// and maximum, both inclusive.
struct RScrollRange {
    int32_t minimum = 0;
    int32_t maximum = 0;
    int32_t page = 1;
    int32_t step = 1;
    int32_t position = 0;
    std::optional<int32_t> dragOffset = {};  // during a drag: pixels from the thumb's start to the pointer

    // Returns the nearest position at which the page is inside the range.
    int32_t Limit(int64_t requested) const noexcept {
        const int64_t last = std::max<int64_t>(minimum, int64_t{maximum} - page + 1);
        return static_cast<int32_t>(std::clamp<int64_t>(requested, minimum, last));
    }
};

// The mark of a check box. `picture` replaces the mark of the style.
struct RCheckMark {
    RCheckBoxState state = RCheckBoxState::Off;
    bool isRadioButton = false;
    const RBitmap* picture = nullptr;
    uint8_t pictureAlpha = 255;
};

// The state of a list item, for RStyle::PaintItem.
struct RItemFlags {
    enum : uint8_t { Enabled = 4, Selected = 8 };
};

struct RStyleInfo {
    RString name;
    RString description;
    RString notice;
};

// Defines how controls look, and therefore how large they are and where the mouse hits them. Controls don't
// draw frames, captions, scroll bars or list rows themselves, but call the style of their window.
//
// Call LoadDefinition before using a style. It can be called again at any time, but all windows have to be
// laid out again afterwards.
class RStyle : public REventTarget {
public:
    // The style of all windows that have none of their own. The caller of SetDefault keeps ownership, and
    // deletes the style after the last window.
    static RStyle& GetDefault() noexcept { return *defaultStyle; }
    static void SetDefault(RStyle* style) noexcept { defaultStyle = style; }

    // --- Loading and saving ------------------------------------------------------------------------------

    virtual RStyleInfo GetInfo() const = 0;
    virtual void LoadResources(RStream& stream) = 0;
    virtual void SaveResources(RStream& stream) const = 0;
    virtual void LoadDefinition() = 0;

    // The user's settings.
    virtual void LoadSettings(const RXMLItem& /*settings*/) {}
    virtual void StoreSettings(RXMLItem& /*settings*/) const {}

    virtual RString GetStylesFolder() const;  // the folder with all styles of this class
    RString stylesFolder;                     // replaces the default folder, unless empty

    // --- Resources ---------------------------------------------------------------------------------------

    virtual const RBitmap& GetIcon(RStdIcon icon) = 0;
    virtual const RBitmap& GetBitmap(RStdBitmap bitmap) = 0;
    // Returns a picture for a particular window, by its name in look/pictures ("Eqpeak", "MultiBandMute1")
    // and scaled to the style's size. Throws if there is none. GetMask returns its alpha channel.
    virtual std::shared_ptr<const RBitmap> GetPicture(const RString& name) = 0;
    std::shared_ptr<const RAlphaMask> GetMask(const RString& name);
    virtual RFont& GetFont(RStdFont font) = 0;
    virtual RCursor& GetCursor(RStdCursor cursor) = 0;
    virtual int32_t GetStdSpace(RStdSpace space) const = 0;
    // Returns the colour for a control in the given RPaintState. Without a control, returns the plain colour.
    virtual RColor GetColor(RStdColor color, const RControl* control, uint8_t paintState) const = 0;
    virtual uint8_t GetTextShadowAlpha(const RControl& /*control*/) const { return 255; }

    // --- Sizes -------------------------------------------------------------------------------------------

    // Convert lengths in code, which are pixels at the style's normal size, to the current size.
    virtual int32_t ScaleX(int32_t pixels) const { return pixels; }
    virtual int32_t ScaleY(int32_t pixels) const { return pixels; }

    // The initial and the smallest size of a control of this type. Both include frame and caption.
    virtual RSize GetDefaultSize(const RControl& control) const = 0;
    virtual RSize GetMinimalSize(const RControl& control) const = 0;
    // The thickness of the frame: x at the left and right, y at the top and bottom. Children may need a
    // larger distance than the content.
    virtual RPoint GetBorderSize(const RControl& control, bool forChildren) const = 0;
    // Measured from the top of the control: the caption replaces the frame there. 0 without a caption.
    virtual int32_t GetCaptionHeight(const RControl& control) const = 0;
    virtual int32_t MeasureCaptionWidth(RControl& /*control*/) { return 0; }        // for title and buttons
    virtual RRect GetCaptionArea(const RControl& /*control*/) const { return {}; }  // for title and buttons

    // Computed from the functions above.
    RSize GetMinimalClientSize(const RControl& control) const;
    RSize GetOuterSize(const RControl& control, RSize clientSize) const;
    int32_t OuterFromClientSize(const RControl& control, RAxis axis, int32_t size) const;
    int32_t ClientFromOuterSize(const RControl& control, RAxis axis, int32_t size) const;
    virtual RRect GetFrameRect(const RControl& control, bool forChildren) const;  // the area inside the frame
    int32_t GetCollapsedHeight(const RControl& control) const;

    // Points are in the control's coordinates.
    virtual bool IsPointInControl(const RControl& control, RPoint point) const;
    virtual bool IsPointInCaption(const RControl& control, RPoint point) const;
    // Fills in the outline of a window that isn't rectangular, at its current size.
    virtual void GetWindowShape(const RWindow& /*window*/, RAlphaMask& /*shape*/) const {}

    // --- Changes and events ------------------------------------------------------------------------------

    // Called when the size, position or caption of a control has changed.
    virtual void UpdateControl(RControl& control) = 0;
    virtual bool PreprocessEvent(RControl& /*control*/, const RSystemEvent& /*event*/) { return false; }

    // --- Painting ----------------------------------------------------------------------------------------

    virtual void PaintControl(RControl& control, RDrawer& drawer) = 0;
    virtual void AdjustContentRect(const RControl& /*control*/, RRect& /*content*/) const {}

    // Controls that show a value call these instead of PaintControl. Positions are from 0 to 1.
    virtual void PaintCheckBox(RControl& control, RDrawer& drawer, const RCheckMark& check) = 0;
    // Paints the dial of a rotator or knob, with a ring from `zero` to `position`.
    virtual void PaintDial(RControl& control, RDrawer& drawer, double zero, double position) = 0;
    // Paints a tracker or progress bar, filled between two positions, and maybe a box for the value text.
    virtual void PaintTracker(RControl& control, RDrawer& drawer, double from, double to,
                              bool hasValueBox) = 0;
    virtual void PaintScrollBar(RControl& control, RDrawer& drawer, const RScrollRange& range) = 0;

    // Paint parts of controls, such as list items and tabs.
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

    // Hit tests. For points beside a tracker's line, the position is below 0 or above 1.
    virtual double GetTrackerValueAt(const RControl& tracker, bool hasValueBox, int32_t x) const = 0;
    virtual RRect GetTrackerRect(const RControl& tracker) const = 0;  // the value box, or empty if none fits
    // Returns the position to scroll to after an event of the left button or a mouse move.
    virtual int32_t HandleScrollBarEvent(const RControl& scrollBar, RScrollRange& range,
                                         const RSystemEvent& event) const = 0;
    virtual RStdCursor HitTestScrollBar(const RControl& scrollBar, const RScrollRange& range,
                                        RPoint point) const = 0;

private:
    static RStyle* defaultStyle;
};
