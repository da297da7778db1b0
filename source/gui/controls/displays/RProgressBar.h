#pragma once

#include "gui/controls/RControl.h"

// Shows progress as a bar between two limits, with the percentage on it.
class RProgressBar : public RControl {
public:
    explicit RProgressBar(RControl& newParent, const RString& newName = {}, double newMinimum = 0,
                          double newMaximum = 100);

    void SetValue(double newValue);  // may lie beyond the limits
    double GetValue() const noexcept { return value; }
    // Returns 0 for the minimum and 1 for the maximum. If both are equal, returns 1.
    double GetFraction(double position) const noexcept;

    const RControlUsage* GetUsage() const override;
    void Paint(RDrawer& drawer) override;
    void PaintContent(RDrawer& drawer) override;

private:
    int32_t GetPercentage() const noexcept;

    double minimum;
    double maximum;
    double value = 0;
};
