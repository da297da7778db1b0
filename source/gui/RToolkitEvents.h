#pragma once

#include <cstdint>

#include "foundation/events/REventParams.h"

// Event parameters of controls, in addition to those that every event has.

struct ROnClickParams : ROnNotifyParams {
    int32_t x = 0;  // in the window, not in the control
    int32_t y = 0;
};

struct ROnMenuParams : ROnNotifyParams {
    RObject* menu = nullptr;  // null when `item` belongs to the menu bar itself
    RObject* item = nullptr;
};

struct ROnPluginParameterChangeParams : ROnNotifyParams {
    RObject* control = nullptr;
    int32_t parameterIndex = 0;
};
