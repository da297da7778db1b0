#pragma once

#include <cstdint>
#include <deque>

#include "plugin/RAudioPluginEditor.h"

class RWindow;

// Handles the keys that the host offers to the editor before it uses them as shortcuts. The editor takes them
// only while the user is typing in it, or while one of its dialogs or menus is open.
//
// Some hosts offer a key that the system sends to the editor as well, a moment later. The system's event has
// the more reliable character. So while the user is typing, the host's key waits, and is used only if no
// event from the system follows. Otherwise the host's key is used immediately, and the host learns whether
// the editor had a use for it.
class RHostKeys {
public:
    using Key = RAudioPlugin::REditor::Key;

    explicit RHostKeys(RWindow& keyWindow) : window(keyWindow) {}

    bool Handle(const Key& key);  // true: the host must not use the key itself
    void DeliverWaiting();        // to be called every few milliseconds
    void Clear() noexcept { waiting.clear(); }

private:
    struct Waiting {
        Key key;
        int64_t due;
        uint32_t keyCount;  // RWindowSystem::GetKeyCount when the key came
    };

    RWindow* GetTarget();
    static bool Deliver(RWindow& target, const Key& key);

    RWindow& window;
    std::deque<Waiting> waiting;
};
