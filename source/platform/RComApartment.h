#pragma once

#include <cstdint>

// Initialises COM on the current thread for as long as this object exists. The system's file dialogs hang
// without it. If the host has already initialised the thread in another mode, that mode stays.
class RComApartment {
public:
    RComApartment();
    ~RComApartment();  // does nothing on any other thread
    RComApartment(const RComApartment&) = delete;
    RComApartment& operator=(const RComApartment&) = delete;

private:
    uint64_t thread = 0;  // the thread on which COM must be released; 0: none
};
