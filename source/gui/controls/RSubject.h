#pragma once

#include <functional>

#include "gui/controls/RWindow.h"

// What somebody asks his user about. While the question is open, the host may load another song, MIDI may
// select another slot, a band may move: the answer must not reach what has taken its place.
//
//     const RSubject subject(owner);
//     const bool isYes = AskQuestion(...);
//     if (isYes && subject.Check()) Reset();
class RSubject {
public:
    // Gives what tells whether the subject is still the same.
    using Watch = std::function<std::function<bool()>()>;
    // For the window, and for those that it owns.
    static void Set(RWindow& window, Watch watch);

    explicit RSubject(RControl& asking);

    // The owner lives, and is about the same as it was.
    bool IsPresent() const { return owner && isSame(); }
    // Throws, for the user to read, when only the latter has changed.
    bool Check() const;
    static RString GetRefusal();

private:
    RControlPointer<> owner;
    std::function<bool()> isSame;
};
