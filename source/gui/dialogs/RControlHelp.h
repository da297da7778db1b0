#pragma once

#include <vector>

#include "foundation/texts/RString.h"

class RControl;

// What there is to tell about a control, translated and as mark-up.
struct RControlHelp {
    RString info;         // what it is for
    RString kind;         // what controls like this one are called
    RString description;  // of the kind
    std::vector<RString> actions;

    // Controls that belong to the one around them are added before it: what that says of itself replaces what
    // they say, but for the actions.
    void Add(const RControl& control);
};

// What is in a control, as one reads it: the buttons in its caption come first.
std::vector<RControl*> RGetVisibleParts(const RControl& control);

// The infos of all that is in a control. Who has none hands on those of what is in him, and like buttons with
// the same one count once.
std::vector<RString> RCollectHelpOfParts(const RControl& control);
