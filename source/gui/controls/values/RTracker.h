#pragma once

#include "gui/controls/values/RControlValue.h"

// A slider. The right button resets it, or drags the upper end of an interval. Alt selects the upper end for
// the wheel, for keys and for fine steps. Ctrl or the middle button drag in fine steps.
class RTracker : public RControlValue {
public:
    RTracker(RControl& newParent, const RString& newName, std::shared_ptr<RValue> newValue = {},
             std::shared_ptr<RValue> newMaximum = {});

    // A box for the text at the right end, if the style has one. The two texts of an interval don't fit in.
    bool hasValueBox;

    const RControlUsage* GetUsage() const override;
    void AdjustRects(RRect& frame, RRect& client) override;
    void Paint(RDrawer& drawer) override;
    void PaintContent(RDrawer& drawer) override;
    bool OnEvent(const RSystemEvent& event) override;
    RStdCursor GetCursor(RPoint point) override;
    RStretch GetStretch() const override { return {true, false}; }

protected:
    double GetPositionAt(RPoint point) const override;
    bool IsOnText(RPoint point) const override;
    RValue* GetTarget(const RSystemEvent& event) const override;
    int32_t GetStepsPerNotch() const override { return 4; }
    int32_t GetStepsPerPixel(const RSystemEvent&) const override { return 1; }
};
