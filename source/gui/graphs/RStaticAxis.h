#pragma once

#include "gui/controls/RControl.h"
#include "gui/graphs/RGraphAxis.h"

// The texts of an axis, to be placed beside a control that shows its values. The axis runs along the longer
// side of this control and fills its whole length.
//
//     auto& scale = panel.Add<RStaticAxis>("dB", RGraphAxis::ForLevels());
class RStaticAxis : public RControl {
public:
    RStaticAxis(RControl& newParent, const RString& newName, RGraphAxis newAxis);

    RGraphAxis axis;  // after changes, call Update
    // True if the control that it describes is on its left or above it, false if it is on its right or below
    // it.
    bool isRightOrBelow = false;
    bool hasTicks = true;

    void UpdateGeometry() override;
    void PaintContent(RDrawer& drawer) override;
    RStretch GetStretch() const override { return {true, true}; }

private:
    bool IsUpright() const { return GetClientRect().Height() >= GetClientRect().Width(); }
};
