#pragma once

#include "gui/RGeometry.h"

class RNativeWindow;

// So much of an embedded window its host shows at most. Empty when nobody knows, as off the screen.
RSize RGetHostRoom(const RNativeWindow& window);
