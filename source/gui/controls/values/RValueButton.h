#pragma once

#include "gui/controls/values/RControlValue.h"

// The text of a value over a bar. It is dragged up and down; of a value with few choices, a click shows them.
class RValueButton : public RControlValue {
public:
    RValueButton(RControl& newParent, const RString& newName, std::shared_ptr<RValue> newValue = {});

    bool cyclesChoices = false;  // a click takes the next choice instead, and the right button the one before

    const RControlUsage* GetUsage() const override;
    void Click(RPoint point) override;
    bool OnEvent(const RSystemEvent& event) override;
    RStdCursor GetCursor(RPoint point) override;
    RStretch GetStretch() const override { return {true, false}; }

private:
    bool IsClicked() const { return HasChoices() && (cyclesChoices || GetValue()->GetCount() < 20); }
};
