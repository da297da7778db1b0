#pragma once

#include "gui/controls/RControlContent.h"

// Shows a text, a picture or both, and answers nothing: a label.
class RStatic : public RControlContent {
public:
    // It keeps its width unless it shall stretch.
    RStatic(RControl& newParent, const RString& newName, RContentDataRef newContent,
            bool shallStretch = false);
};

// A text that wraps where it has to, and takes the height that goes with its width.
class RStaticMultiLine : public RStatic {
public:
    RStaticMultiLine(RControl& newParent, const RString& newName, const RString& text, uint8_t textFlags = 0);
};

// Puts a control with a label in front of it into the parent's last layout. Without a layout, it gets a grid
// of two columns. The label comes and goes with its control.
RStatic& RAddLabeledChild(RControl& parent, RContentDataRef label, RControl& child);
// Beside such pairs: a control that shows its name itself takes the cells of both.
RControl& RAddUnlabeledChild(RControl& parent, RControl& child);
