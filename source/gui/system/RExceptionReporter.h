#pragma once

#include <functional>
#include <vector>

#include "foundation/RException.h"
#include "foundation/events/REvent.h"

// Handles exceptions that no caller could catch, for example from event handlers, timers and painting. The
// user is shown the reason after the current event has been processed.
//
//     RExceptionReporter::Guard("RWindowProc", isUserAction, [&] { answer = HandleMessage(...); });
//
// Failures of the user's own actions are shown each time. Other failures may occur again and again, so only
// their first few reasons are shown, and each only once.
class RExceptionReporter final : public REventTarget {
public:
    RExceptionReporter() { reported.Connect(this, &RExceptionReporter::Show); }

    // The user is shown the message of an RException. Any other exception is a bug, so it is also reported to
    // developers.
    template <class Work>
    static void Guard(const char* operation, bool isUserAction, const Work& work) noexcept {
        RGuard(operation, [&] {
            try {
                work();
            } catch (const RException& failure) {
                Report(failure.GetMessageText(), isUserAction);
            } catch (...) {
                Report({}, isUserAction);
                throw;
            }
        });
    }

    std::function<void(const RString& reason)> show;  // shows a message; may wait until the user has answered

private:
    static void Report(const RString& reason, bool isUserAction);  // an empty reason means that it is unknown
    void Add(const RString& reason, bool isUserAction);
    void Show(const ROnStringParams& reason) const;

    REvent<ROnStringParams> reported;
    std::vector<RString> backgroundFailures;  // reasons of failures that the user didn't cause
};
