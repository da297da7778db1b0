#pragma once

#include "values/RStoreContext.h"

// A point that the user drags in a graph, such as a band of an equalizer.
struct RPullPoint {
    void Store(const RStoreContext& context) {
        context.Store("x", x);
        context.Store("y", y);
        context.Store("enabled", enabled, true);
    }

    double x = 0;
    double y = 0;
    bool enabled = true;
};
