#pragma once

#include <functional>
#include <vector>

#include "foundation/RException.h"
#include "foundation/events/REvent.h"

// What is thrown where nobody is left to catch it: by the handler of an event, a timer, something that
// paints. The user reads why it has failed, once the present event is over.
//
//     RFailures::Guard("RWindowProc (messages)", isByUser, [&] { answer = HandleMessage(...); });
//
// He reads of everything that he has done himself. What comes by itself may come again and again, so he reads
// of each such reason once, and of a few at most.
class RFailures final : public REventTarget {
public:
    RFailures() { reported.Connect(this, &RFailures::Show); }

    // RException tells the user why. Everything else that is thrown is a mistake of ours: developers hear of
    // it as well.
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

    std::function<void(const RString& reason)> show;  // in a message, which may wait for its answer

private:
    static void Report(const RString& reason, bool isByUser);  // without a reason: we don't know it
    void Add(const RString& reason, bool isByUser);
    void Show(const ROnStringParams& reason) const;

    REvent<ROnStringParams> reported;
    std::vector<RString> repeating;  // those that came by themselves
};
