#pragma once

struct HHOOK__;

// While it lives, whoever types in a window of ours gets all keys, also those that the host has shortcuts on:
// its message loop looks for shortcuts before it hands a message on. On the thread of the windows.
class RKeyboardHook {
public:
    RKeyboardHook();
    ~RKeyboardHook();
    RKeyboardHook(const RKeyboardHook&) = delete;
    RKeyboardHook& operator=(const RKeyboardHook&) = delete;

private:
    HHOOK__* const handle;
};
