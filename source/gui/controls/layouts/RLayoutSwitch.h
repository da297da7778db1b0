#pragma once

#include "gui/controls/layouts/RLayout.h"

// Pages of which only one is visible at a time. At first, that is the first one that isn't hidden. The layout
// has enough space for each of them.
class RLayoutSwitch final : public RLayout {
public:
    using RLayout::RLayout;

    void AddControl(RControl& control) override;
    void SelectControl(RControl* selected, bool updateOwner = true);  // null hides them all

    RRect Arrange(const RRect& area) override;
    void AddNeeds(RLayoutNeeds& needs, RLayoutSizes sizes) override;
    RStretch GetStretch() const override;

private:
    RControl* FindVisible() const;  // null: none
};
