#pragma once

#include "gui/controls/layouts/RLayout.h"

// Pages that lie over one another. One can be seen at a time, and each has room when its turn comes.
class RLayoutSwitch final : public RLayout {
public:
    using RLayout::RLayout;

    void SelectControl(RControl* selected, bool updateOwner = true);  // null hides them all

    RRect Arrange(const RRect& area) override;
    void AddNeeds(RLayoutNeeds& needs, RLayoutSizes sizes) override;
    RStretch GetStretch() const override;
};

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
