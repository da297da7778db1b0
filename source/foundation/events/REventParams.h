#pragma once

#include <cstdint>

#include "foundation/RObject.h"
#include "foundation/texts/RString.h"

class REventProcessor;

// What every handler learns. Who raises an event names himself: changed.Post({this}), and with more to tell
// chosen.Post({{this}, item}).
struct ROnNotifyParams {
    RObject* sender = nullptr;
    REventProcessor* processor = nullptr;  // the queue it came through; null when it was fired
};

template <class T>
struct ROnItemParams : ROnNotifyParams {
    T item{};
};

struct ROnStringParams : ROnNotifyParams {
    RString text;
};
