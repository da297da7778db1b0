#pragma once

#include <vector>

#include "foundation/threads/RSynchronizerLock.h"

// What waits for the audio thread to hand it to the host, from whichever thread. Taking it allocates nothing.
template <class T>
class ROutgoing {
public:
    ROutgoing() {
        waiting.reserve(usualCount);
        taken.reserve(usualCount);
    }

    void Push(const T& item) {
        const RSynchronizerLock guard(lock);
        if (waiting.size() < maximalCount) waiting.push_back(item);
    }

    // All that waits, in its order. Good until the next call, which is for the same thread.
    std::vector<T>& Take() {
        taken.clear();
        const RSynchronizerLock guard(lock);
        taken.swap(waiting);
        return taken;
    }

private:
    static constexpr size_t usualCount = 256;
    static constexpr size_t maximalCount = 100'000;  // for hosts that never process

    RLock lock;
    std::vector<T> waiting;
    std::vector<T> taken;
};
