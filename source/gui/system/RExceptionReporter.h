#pragma once

#include <functional>

#include "foundation/RException.h"
#include "foundation/events/REvent.h"

// Handles exceptions from event handlers, which no caller could catch. If an action of the user has failed, a
// message shows the reason after the current event has been processed.
//
//     RExceptionReporter::Guard("RWindowProc", isUserAction, [&] { answer = HandleMessage(...); });
//
// Other work, such as timers and painting, could fail again and again, so it runs within RGuard.
class RExceptionReporter final : public REventTarget {
public:
    RExceptionReporter() { reported.Connect(this, &RExceptionReporter::Show); }

    // Any exception other than an RException is a bug, so it is also reported to developers.
    template <class Work>
    static void Guard(const char* operation, bool isUserAction, const Work& work) noexcept {
        RGuard(operation, [&] {
            try {
                work();
            } catch (const RException& failure) {
                if (isUserAction) Report(failure.GetMessageText());
            } catch (...) {
                if (isUserAction) Report({});
                throw;
            }
        });
    }

    std::function<void(const RString& reason)> show;  // shows a message; may wait until the user has answered

private:
    static void Report(const RString& reason);  // an empty reason means that it is unknown
    void Show(const ROnStringParams& reason) const;

    REvent<ROnStringParams> reported;
};
