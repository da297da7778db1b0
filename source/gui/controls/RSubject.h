#pragma once

#include <functional>

#include "gui/controls/RWindow.h"

// What a dialog asks the user about. While the dialog is open, the host may load another song, MIDI may
// select another slot, or a band may move. The answer must not be applied to what has replaced the subject.
//
//     const RSubject subject(owner);
//     const bool isYes = AskQuestion(...);
//     if (isYes && subject.Check()) Reset();
class RSubject {
public:
    // Returns a function that tells whether the subject is still the same as now.
    using Watch = std::function<std::function<bool()>()>;
    // Sets the watch for a window and all windows that it owns.
    static void Set(RWindow& window, Watch watch);

    explicit RSubject(RControl& asking);

    // True if the owner still exists and its subject is still the same.
    bool IsPresent() const { return owner && isSame(); }
    // Returns IsPresent, but throws a message for the user if only the subject has changed.
    bool Check() const;
    static RString GetRefusal();

private:
    RControlPointer<> owner;
    std::function<bool()> isSame;
};
