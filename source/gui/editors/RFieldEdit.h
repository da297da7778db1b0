#pragma once

#include <functional>
#include <utility>

#include "gui/forms/RSetting.h"
#include "values/RStoreContext.h"

class RControl;

// Hears of each field of a model that the user has changed, and with which control: hosts know some of them
// as parameters (RTellHost).
using ROnFieldEdit = std::function<void(RControl& control, const void* field)>;

// For the row of such a field. `finish` makes what follows from it, before the host hears of the change.
template <RPlainField T>
RSetting RLinkField(RControl& control, T& field, const ROnFieldEdit& tellHost, std::function<void()> finish) {
    return {[&field] { return static_cast<double>(RReadField(field)); },
            [&control, &field, finish = std::move(finish), &tellHost](double number) {
                RWriteField(field, static_cast<T>(number));
                finish();
                if (tellHost) tellHost(control, &field);
            }};
}
