#pragma once

struct HHOOK__;

// As long as this exists, text fields in our windows receive all keys, including those that are shortcuts of
// the host. Otherwise the host's message loop would handle shortcuts before it dispatches a message. This is
// only for the thread that creates it, so each embedded window has its own.
class RKeyboardHook {
public:
    RKeyboardHook();
    ~RKeyboardHook();
    RKeyboardHook(const RKeyboardHook&) = delete;
    RKeyboardHook& operator=(const RKeyboardHook&) = delete;

private:
    HHOOK__* const handle;
};
