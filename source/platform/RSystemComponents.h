#pragma once

#include <cstdint>

// The system's components (COM) for the thread that makes this one: its file dialogs hang without them. Where
// the host has set up the thread in another way, that stays.
class RSystemComponents {
public:
    RSystemComponents();
    ~RSystemComponents();  // another thread than that one leaves them as they are
    RSystemComponents(const RSystemComponents&) = delete;
    RSystemComponents& operator=(const RSystemComponents&) = delete;

private:
    uint64_t thread = 0;  // that has something to give back
};
