#pragma once

#include <cstdint>
#include <deque>

#include "plugin/RAudioPluginEditor.h"

class RWindow;

// Keys that the host offers to the editor before it takes them for its shortcuts. The editor wants them only
// while somebody types in it, or while a dialog or a menu of it is open.
//
// Some hosts offer a key that the system brings to the editor as well, a moment later. That one tells the
// character better than a host does: where somebody types, the host's waits and counts only if nothing else
// comes. Elsewhere the host's counts, and it learns at once whether that was of use.
class RHostKeys {
public:
    using Key = RAudioPlugin::REditor::Key;

    explicit RHostKeys(RWindow& keyWindow) : window(keyWindow) {}

    bool Handle(const Key& key);  // true: it is not the host's
    void DeliverWaiting();        // to be called every few milliseconds
    void Clear() noexcept { waiting.clear(); }

private:
    struct Waiting {
        Key key;
        int64_t due;
        uint32_t keyCount;  // of the system, when it came
    };

    RWindow* GetTarget();
    static bool Deliver(RWindow& target, const Key& key);

    RWindow& window;
    std::deque<Waiting> waiting;
};
