#pragma once

#include <functional>
#include <vector>

#include "foundation/RException.h"
#include "foundation/events/REvent.h"

// Handles exceptions that no caller could catch, for example from event handlers, timers and painting. The
// user is shown the reason after the current event has been processed.
//
//     RExceptionReporter::Guard("RWindowProc (messages)", isByUser, [&] { answer = HandleMessage(...); });
//
// Failures of the user's own actions are shown each time. Other failures may occur again and again, so only
// their first few reasons are shown, and each only once.
class RExceptionReporter final : public REventTarget {
public:
    RExceptionReporter() { reported.Connect(this, &RExceptionReporter::Show); }

    // The user is shown the message of an RException. Any other exception is a bug, so it is also reported to
    // developers.
    template <class Work>
    static void Guard(const char* operation, bool isByUser, const Work& work) noexcept {
        RGuard(operation, [&] {
            try {
                work();
            } catch (const RException& failure) {
                Report(failure.GetMessageText(), isByUser);
            } catch (...) {
                Report({}, isByUser);
                throw;
            }
        });
    }

    std::function<void(const RString& reason)> show;  // shows a message; may wait until the user has answered

private:
    static void Report(const RString& reason, bool isByUser);  // an empty reason means that it is unknown
    void Add(const RString& reason, bool isByUser);
    void Show(const ROnStringParams& reason) const;

    REvent<ROnStringParams> reported;
    std::vector<RString> repeating;  // reasons of failures that the user didn't cause
};
