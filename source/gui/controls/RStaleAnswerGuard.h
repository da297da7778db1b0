#pragma once

#include <functional>

#include "gui/controls/RWindow.h"

// Guards against answers that come too late: while a dialog is open, the host may load another song, MIDI may
// select another slot, or a band may move. The answer must not be applied to what has replaced the subject of
// the question.
//
//     const RStaleAnswerGuard guard(owner);
//     const bool isYes = AskQuestion(...);
//     if (isYes && guard.Check()) Reset();
class RStaleAnswerGuard {
public:
    // Returns a function that tells whether the subject is still the same as now.
    using Watch = std::function<std::function<bool()>()>;
    // Sets the watch for a window and all windows that it owns.
    static void Set(RWindow& window, Watch watch);

    explicit RStaleAnswerGuard(RControl& newOwner);

    // True if the owner still exists and its subject is still the same.
    bool IsValid() const { return owner && isUnchanged(); }
    // Returns IsValid, but throws a message for the user if only the subject has changed.
    bool Check() const;
    static RString GetStaleMessage();

private:
    RControlPointer<> owner;
    std::function<bool()> isUnchanged;
};
