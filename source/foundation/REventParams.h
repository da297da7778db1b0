#pragma once

#include <cstdint>

#include "foundation/RObject.h"
#include "foundation/RString.h"

class REventProcessor;

// What every handler learns. Who raises an event names himself: changed.Post({this}), and with more to tell
// clicked.Post({{this}, x, y}).
struct ROnNotifyParams {
    RObject* sender = nullptr;
    REventProcessor* processor = nullptr;  // the queue it came through; null when it was fired
};

struct ROnClickParams : ROnNotifyParams {
    int32_t x = 0;
    int32_t y = 0;
};

template <class T>
struct ROnItemParams : ROnNotifyParams {
    T item{};
};

struct ROnMenuParams : ROnNotifyParams {
    RObject* menu = nullptr;  // null when `item` belongs to the menu bar itself
    RObject* item = nullptr;
};

struct ROnStringParams : ROnNotifyParams {
    RString text;
};

struct ROnPluginParameterChangeParams : ROnNotifyParams {
    RObject* control = nullptr;
    int32_t parameterIndex = 0;
};
