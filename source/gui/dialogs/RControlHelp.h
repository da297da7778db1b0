#pragma once

#include <vector>

#include "foundation/texts/RString.h"

class RControl;

// The help texts of a control, translated and with mark-up.
struct RControlHelp {
    RString info;         // what it is for
    RString kind;         // name of this kind of control
    RString description;  // what this kind of control does
    std::vector<RString> actions;

    // If a control belongs to its parent (usesParentHelp), add the control first and then the parent, whose
    // texts replace those of the control. Only the actions of both are kept.
    void Add(const RControl& control);
};

// Returns the visible children in reading order: the buttons in the caption come first.
std::vector<RControl*> RGetVisibleParts(const RControl& control);

// Returns the help texts of everything in a control. If a child has none, the texts of its own children are
// used. Equal texts, for example of similar buttons, are returned once.
std::vector<RString> RCollectHelpOfParts(const RControl& control);
