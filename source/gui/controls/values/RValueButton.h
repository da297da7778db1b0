#pragma once

#include "gui/controls/values/RControlValue.h"

// Shows the text of a value over a bar. Drags up and down change it. If there are few choices, a click shows
// them.
class RValueButton : public RControlValue {
public:
    RValueButton(RControl& newParent, const RString& newName, std::shared_ptr<RValue> newValue = {});

    bool cyclesChoices = false;  // a click selects the next choice instead, a right click the previous one

    const RControlUsage* GetUsage() const override;
    void Click(RPoint point) override;
    bool OnEvent(const RSystemEvent& event) override;
    RStdCursor GetCursor(RPoint point) override;
    RStretch GetStretch() const override { return {true, false}; }

private:
    bool HandlesClicks() const { return HasChoices() && (cyclesChoices || GetValue()->GetCount() < 20); }
};
