#pragma once

#include "gui/controls/RControl.h"
#include "gui/graphs/RGraphAxis.h"

// The texts of an axis, beside something that shows its values: along its longer side, over its whole length.
//
//     auto& scale = panel.Add<RStaticAxis>("dB", RGraphAxis::OfLevels());
class RStaticAxis : public RControl {
public:
    RStaticAxis(RControl& newParent, const RString& newName, RGraphAxis newAxis);

    RGraphAxis axis;  // after changes, call Update
    // What it describes is at its left, or above it; otherwise at its right, or below.
    bool isBehind = false;
    bool hasTicks = true;

    void UpdateGeometry() override;
    void PaintContent(RDrawer& drawer) override;
    RStretch GetStretch() const override { return {true, true}; }

private:
    bool IsUpright() const { return GetClientRect().Height() >= GetClientRect().Width(); }
};
