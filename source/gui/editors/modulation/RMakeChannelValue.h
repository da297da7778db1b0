#pragma once

#include <memory>

#include "values/RValue.h"

// Makes a value to choose a MIDI channel. Its first entry is "All".
std::shared_ptr<RValue> RMakeChannelValue();
