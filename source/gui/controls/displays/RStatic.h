#pragma once

#include "gui/controls/RControlContent.h"

// A label: shows a text, an image or both, and doesn't react to input.
class RStatic : public RControlContent {
public:
    // The label keeps its width unless shouldStretch is true.
    RStatic(RControl& newParent, const RString& newName, RContentDataRef newContent,
            bool shouldStretch = false);
};

// A label with wrapped text, whose height depends on its width.
class RStaticMultiLine : public RStatic {
public:
    RStaticMultiLine(RControl& newParent, const RString& newName, const RString& text, uint8_t textFlags = 0);
};

// Adds a control with a label before it to the parent's last layout. If there is no layout, creates a grid of
// two columns. The label is shown and hidden together with its control.
RStatic& RAddLabeledChild(RControl& parent, RContentDataRef label, RControl& child);
// Adds a control that needs no label, because it shows its name itself. In a grid, it covers both columns.
RControl& RAddUnlabeledChild(RControl& parent, RControl& child);
