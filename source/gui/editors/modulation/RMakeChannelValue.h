#pragma once

#include <memory>

#include "values/RValue.h"

// The MIDI channels as one chooses them, "All" first.
std::shared_ptr<RValue> RMakeChannelValue();
