#pragma once

#include <vector>

#include "foundation/threads/RSynchronizerLock.h"

// A queue of items for the host. Any thread can add to it; the audio thread takes them and passes them on.
// Take doesn't allocate.
template <class T>
class ROutgoingQueue {
public:
    ROutgoingQueue() {
        waiting.reserve(reservedCount);
        taken.reserve(reservedCount);
    }

    void Push(const T& item) {
        const RSynchronizerLock guard(lock);
        if (waiting.size() < maximalCount) waiting.push_back(item);
    }

    // Returns all waiting items in their order. The result is valid until the next call, which has to be on
    // the same thread.
    std::vector<T>& Take() {
        taken.clear();
        const RSynchronizerLock guard(lock);
        taken.swap(waiting);
        return taken;
    }

private:
    static constexpr size_t reservedCount = 256;
    static constexpr size_t maximalCount = 100'000;  // limits the memory if a host never processes

    RLock lock;
    std::vector<T> waiting;
    std::vector<T> taken;
};
