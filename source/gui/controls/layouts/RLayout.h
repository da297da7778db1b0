#pragma once

#include <algorithm>
#include <vector>

#include "foundation/RObject.h"
#include "gui/RToolkitEnums.h"
#include "gui/controls/layouts/RAxis.h"

class RControl;

// The axes along which a control or a layout can use more space than it needs.
struct RStretch {
    bool horizontal = false;
    bool vertical = false;

    friend RStretch operator|(RStretch a, RStretch b) noexcept {
        return {a.horizontal || b.horizontal, a.vertical || b.vertical};
    }
    friend bool operator==(RStretch, RStretch) noexcept = default;
};

inline bool& RAlong(RAxis axis, RStretch& stretch) noexcept {
    return axis == RAxis::Horizontal ? stretch.horizontal : stretch.vertical;
}
inline bool RAlong(RAxis axis, const RStretch& stretch) noexcept {
    return axis == RAxis::Horizontal ? stretch.horizontal : stretch.vertical;
}

// The control sizes that a layout measures with.
enum class RLayoutSizes {
    Current,  // the current sizes
    Minimal   // the sizes to which the controls could shrink
};

// The space that the layouts of a control need. Each layout adds its own needs, from the first to the last.
struct RLayoutNeeds {
    RSize taken;     // by strips at the sides, with the space after them
    RSize required;  // in the area that the strips leave over
    RSize minimum;   // the size that this area has in any case
    // The space after the last strip, which isn't needed if nothing follows.
    RSize trailingSpace;

    // For a layout that fills the rest of the area, and needs this size there.
    void Require(RSize size) noexcept {
        required = required.Union(size);
        trailingSpace = {};
    }
    // Adds a strip of this thickness along the axis. The strip uses the length that was required by the
    // layouts before it, and only the rest increases the total.
    void AddStrip(RAxis axis, int32_t thickness, int32_t space) noexcept {
        RAlong(axis, taken) += thickness + space;
        const int32_t left = RAlong(axis, required) - (thickness + space);
        trailingSpace = RMakeSize(axis, std::clamp(-left, 0, std::max(space, 0)), 0);
        RAlong(axis, required) = std::max(left, 0);
    }
};

// Places some children of a control. A layout takes its part of the control's client area and leaves the rest
// to the next layout. RControl::AddLayout creates one. The requests of each placed control are fields of that
// control: layoutRatio and the like.
class RLayout : public RObject {
public:
    explicit RLayout(RControl& layoutOwner) noexcept : owner(layoutOwner) {}
    ~RLayout() override;
    RLayout(const RLayout&) = delete;
    RLayout& operator=(const RLayout&) = delete;

    virtual void AddControl(RControl& control);  // a child of the owner, which leaves its previous layout
    // Also called when a control is deleted.
    virtual void RemoveControl(RControl& control);
    const std::vector<RControl*>& GetControls() const noexcept { return controls; }

    // Places the controls and returns what is left of the area.
    virtual RRect Arrange(const RRect& area) = 0;
    virtual void AddNeeds(RLayoutNeeds& needs, RLayoutSizes sizes) = 0;
    virtual RStretch GetStretch() const = 0;

    // Places a control in a cell. It fills the cell if it is plastic, and along axes with a layoutRatio.
    // Otherwise it is aligned by its layoutPlacement.
    static void Place(RControl& control, const RRect& cell);

    // The space between controls: a distance of the style, plus pixels at the style's normal size, which may
    // be negative.
    RStdSpace standardSpace = RStdSpace::DefLayoutSpace;
    int32_t additionalSpace = 0;
    // Replaces the layoutMargin of added controls; -1 keeps their own.
    RPoint defaultMargin{-1, -1};

protected:
    int32_t GetSpace() const;  // 0 without controls
    int32_t GetDefaultSpace() const;

    // Returns the length of a control along an axis, including its borders.
    static int32_t GetExtent(const RControl& control, RAxis axis, RLayoutSizes sizes);
    // Returns the length of a plastic control along an axis, in a cell of this size across the axis.
    static int32_t GetPlasticExtent(RControl& control, RAxis axis, int32_t cellCrossSize);
    // Sets the control to that length. Returns the length including its borders.
    static int32_t FitPlastic(RControl& control, RAxis axis, int32_t cellCrossSize);
    static void SetMinimalExtent(RControl& control, RAxis axis, int32_t extent);

    RControl& owner;
    std::vector<RControl*> controls;
};
