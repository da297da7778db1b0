#pragma once

#include "gui/RGeometry.h"

class RNativeWindow;

// Returns how much of an embedded window its host can show. Empty if unknown, as off the screen.
RSize RGetHostClientSize(const RNativeWindow& window);
