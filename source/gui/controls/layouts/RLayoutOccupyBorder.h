#pragma once

#include "gui/controls/layouts/RLayout.h"

// Keeps the borders of the area free. It holds no controls.
class RLayoutOccupyBorder final : public RLayout {
public:
    RLayoutOccupyBorder(RControl& layoutOwner, int32_t leftWidth, int32_t topHeight, int32_t rightWidth,
                        int32_t bottomHeight) noexcept
        : RLayout(layoutOwner), left(leftWidth), top(topHeight), right(rightWidth), bottom(bottomHeight) {}

    void AddControl(RControl& control) override;
    RRect Arrange(const RRect& area) override;
    void AddNeeds(RLayoutNeeds& needs, RLayoutSizes sizes) override;
    RStretch GetStretch() const override { return {}; }

private:
    int32_t left;
    int32_t top;
    int32_t right;
    int32_t bottom;
};
