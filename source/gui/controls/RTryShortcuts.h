#pragma once

#include "gui/controls/RControl.h"

// Offers a key to the shortcuts of a control; true when it has one for it. The release of the key belongs to
// that one, too.
bool RTryShortcuts(RControl& control, const RSystemEvent& event, bool isPreview);
