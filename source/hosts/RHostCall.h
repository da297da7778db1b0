#pragma once

#include "foundation/RException.h"
#include "platform/RFloatingPointScope.h"

// Runs the code for one call by the host, with the floating-point settings that our code expects. No
// exception leaves it.
//
//     return RHandleHostCall("RHostAdapter::getTail", 0, [&] { return plugin->GetTail(); });
//
// The second argument is the result after a failure.
template <class Result, class Work>
Result RHandleHostCall(const char* operation, Result resultOnFailure, const Work& work) noexcept {
    const RFloatingPointScope ownSettings;
    Result result = resultOnFailure;
    RGuard(operation, [&] { result = work(); });
    return result;
}

template <class Work>
void RHandleHostCall(const char* operation, const Work& work) noexcept {
    RHandleHostCall(operation, 0, [&] { return work(), 0; });
}
