#pragma once

#include "gui/controls/buttons/RCheckBox.h"

// A container for other controls, either with a frame from the style or invisible.
class RPanel : public RControl {
public:
    explicit RPanel(RControl& newParent, const RString& newName = {}, bool hasFrame = true)
        : RControl(newParent, newName) {
        SetControlType(hasFrame ? RControlType::Panel : RControlType::Empty);
        isTabStop = false;
        isPassive = true;
    }

    RCheckBoxGroup choices;  // for check boxes in it that exclude each other
};
