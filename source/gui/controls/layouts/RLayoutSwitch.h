#pragma once

#include "gui/controls/layouts/RLayout.h"

// Pages that lie over one another. One can be seen at a time, at first the first one that is not hidden, and
// each has room when its turn comes.
class RLayoutSwitch final : public RLayout {
public:
    using RLayout::RLayout;

    void AddControl(RControl& control) override;
    void SelectControl(RControl* selected, bool updateOwner = true);  // null hides them all

    RRect Arrange(const RRect& area) override;
    void AddNeeds(RLayoutNeeds& needs, RLayoutSizes sizes) override;
    RStretch GetStretch() const override;

private:
    RControl* FindShown() const;  // null: none
};
