#pragma once

#include "gui/controls/values/RControlValue.h"

// Selects one of several choices: a click shows all, and two buttons select the next and the previous one.
class RSwitcher : public RControlValue {
public:
    RSwitcher(RControl& newParent, const RString& newName, std::shared_ptr<RValue> newValue = {});

    const RControlUsage* GetUsage() const override;
    void Click(RPoint point) override;
    bool OnEvent(const RSystemEvent& event) override;
    RStdCursor GetCursor(RPoint point) override;
    RStretch GetStretch() const override { return {true, false}; }

protected:
    const RRect& GetContentRect() const override { return GetClientRect(); }

private:
    void AddButton(const RString& buttonName, RStdIcon icon, int32_t step);
    void StepChoice(int32_t count);
};
