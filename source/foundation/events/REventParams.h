#pragma once

#include <cstdint>

#include "foundation/RObject.h"
#include "foundation/texts/RString.h"

class REventProcessor;

// The parameters that every handler gets. The caller passes itself as the sender: changed.Post({this}), or
// with further parameters chosen.Post({{this}, item}).
struct ROnNotifyParams {
    RObject* sender = nullptr;
    REventProcessor* processor = nullptr;  // the queue that delivers it; null if it was fired
};

template <class T>
struct ROnItemParams : ROnNotifyParams {
    T item{};
};

struct ROnStringParams : ROnNotifyParams {
    RString text;
};
