#pragma once

#include <functional>
#include <utility>

#include "gui/forms/RSetting.h"
#include "values/RAtomicValue.h"

class RControl;

// Called after the user has changed a field of a model, with the control that was used. Some fields are host
// parameters, so the callback can notify the host (RTellHost).
using ROnFieldEdit = std::function<void(RControl& control, const void* field)>;

// Makes the setting of a row that edits such a field. `finish` updates whatever depends on the field, before
// the host is notified. `tellHost` must outlive the row.
template <class T>
RSetting RLinkField(RControl& control, RAtomicValue<T>& field, const ROnFieldEdit& tellHost,
                    std::function<void()> finish) {
    return {[&field] { return static_cast<double>(field.Get()); },
            [&control, &field, finish = std::move(finish), &tellHost](double number) {
                field = static_cast<T>(number);
                finish();
                if (tellHost) tellHost(control, &field);
            }};
}
