#pragma once

#include <cstdint>

// The system's components (COM) for the thread that makes this one: its file dialogs hang without them. Where
// the host has set up the thread in another way, that stays.
class RComApartment {
public:
    RComApartment();
    ~RComApartment();  // another thread than that one leaves them as they are
    RComApartment(const RComApartment&) = delete;
    RComApartment& operator=(const RComApartment&) = delete;

private:
    uint64_t thread = 0;  // that has something to give back
};
