#pragma once

#include "gui/controls/values/RControlValue.h"

// A dial that is turned by dragging it up and down, in fine steps with Ctrl or the middle button. The right
// button resets it.
class RRotator : public RControlValue {
public:
    RRotator(RControl& newParent, const RString& newName, std::shared_ptr<RValue> newValue = {});

    const RControlUsage* GetUsage() const override;
    void Paint(RDrawer& drawer) override;
    bool OnEvent(const RSystemEvent& event) override;
    RStdCursor GetCursor(RPoint point) override;
};

// A dial with its title and its value beside it.
class RKnob : public RRotator {
public:
    RKnob(RControl& newParent, const RString& newName, std::shared_ptr<RValue> newValue = {});

    void SetTitle(RContentDataRef newTitle);

    RSize GetMinimalContentSize() override;
    void PaintContent(RDrawer& drawer) override;
    RStretch GetStretch() const override { return {true, false}; }

protected:
    bool IsOnText(RPoint point) const override;

private:
    RContentDataRef MakeTitle() const;

    RContentDataRef title;
};
