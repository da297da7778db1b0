#pragma once

#include <algorithm>
#include <vector>

#include "foundation/RObject.h"
#include "gui/RToolkitEnums.h"
#include "gui/controls/layouts/RAxis.h"

class RControl;

// Along which axes something can use more room than it needs.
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

// The sizes that a layout can count with.
enum class RLayoutSizes {
    Current,  // that the controls have
    Minimal   // that they could shrink to
};

// What the layouts of a control need, summed up from the first one to the last.
struct RLayoutNeeds {
    RSize taken;   // by strips at its sides, with the space behind them
    RSize wanted;  // of what the strips leave over
    RSize least;   // that this has in any case, so that nobody has to plan with less
    // The space behind the last strip, which nobody needs when nothing follows.
    RSize spare;

    // Something fills the rest, and needs so much of it.
    void Want(RSize size) noexcept {
        wanted = wanted.Union(size);
        spare = {};
    }
    // A strip across this axis takes what was wanted of it, before it needs more.
    void TakeStrip(RAxis axis, int32_t thickness, int32_t space) noexcept {
        RAlong(axis, taken) += thickness + space;
        const int32_t left = RAlong(axis, wanted) - (thickness + space);
        spare = RMakeSize(axis, std::clamp(-left, 0, std::max(space, 0)), 0);
        RAlong(axis, wanted) = std::max(left, 0);
    }
};

// Places some children of a control: it takes its part of the control's client area and leaves the rest to
// the layout behind it. RControl::AddLayout makes one. What each control wants stands in the control, under
// layoutRatio and the like.
class RLayout : public RObject {
public:
    explicit RLayout(RControl& layoutOwner) noexcept : owner(layoutOwner) {}
    ~RLayout() override;
    RLayout(const RLayout&) = delete;
    RLayout& operator=(const RLayout&) = delete;

    virtual void AddControl(RControl& control);  // a child of the owner; another layout that has it loses it
    // A control that dies calls it, too.
    virtual void RemoveControl(RControl& control);
    const std::vector<RControl*>& GetControls() const noexcept { return controls; }

    // Places the controls and gives what is left of the area.
    virtual RRect Arrange(const RRect& area) = 0;
    virtual void AddNeeds(RLayoutNeeds& needs, RLayoutSizes sizes) = 0;
    virtual RStretch GetStretch() const = 0;

    // Puts a control into a cell, where it grows, or stands as its layoutPlacement says.
    static void Place(RControl& control, const RRect& cell);

    // Between controls there is this space of the style, and so much more or less at normal size.
    RStdSpace standardSpace = RStdSpace::DefLayoutSpace;
    int32_t additionalSpace = 0;
    // What added controls get as their layoutBorder; -1 leaves them their own.
    RPoint defaultBorder{-1, -1};

protected:
    int32_t GetSpace() const;  // 0 when there is nobody
    int32_t GetUsualSpace() const;

    // What a control takes of an axis, with its borders.
    static int32_t GetExtent(const RControl& control, RAxis axis, RLayoutSizes sizes);
    // How long a plastic control gets along an axis, in a cell that is so large across it.
    static int32_t GetPlasticExtent(RControl& control, RAxis axis, int32_t cellAcross);
    // Gives it that size. What it takes of the axis is more: it has borders.
    static int32_t FitPlastic(RControl& control, RAxis axis, int32_t cellAcross);
    static void SetMinimalExtent(RControl& control, RAxis axis, int32_t extent);

    RControl& owner;
    std::vector<RControl*> controls;
};
