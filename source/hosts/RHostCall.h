#pragma once

#include "foundation/RException.h"
#include "platform/RFloatingPointScope.h"

// Runs the code for one call by the host, with the floating-point settings that our code expects. No
// exception leaves it.
//
//     return RAnswerHost("RHostAdapter::getTail", 0, [&] { return plugin->GetTail(); });
//
// The second argument is the result after a failure.
template <class Answer, class Work>
Answer RAnswerHost(const char* operation, Answer afterFailure, const Work& work) noexcept {
    const RFloatingPointScope ownSettings;
    Answer answer = afterFailure;
    RGuard(operation, [&] { answer = work(); });
    return answer;
}

template <class Work>
void RAnswerHost(const char* operation, const Work& work) noexcept {
    RAnswerHost(operation, 0, [&] { return work(), 0; });
}
