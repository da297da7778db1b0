#pragma once

#include <vector>

#include "gui/controls/tabs/RSelector.h"

// Vertical tabs, each of which stands for a whole set of settings.
class RSettingsTabs final : public RSelector {
public:
    RSettingsTabs(RControl& newParent, const RString& newName, std::vector<RString> setNames);

    RSize GetMinimalContentSize() override { return {}; }
    void PaintContent(RDrawer& drawer) override;

private:
    const std::vector<RString> names;
};
