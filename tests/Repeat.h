#pragma once

#include <cstdint>
#include <thread>
#include <utility>

// Calls `work` again and again on a thread of its own, until the returned object is destroyed. `work` gets
// the number of the round, from 0.
template <class Work>
std::jthread Repeat(Work work) {
    return std::jthread([work = std::move(work)](const std::stop_token& isOver) mutable {
        for (int32_t round = 0; !isOver.stop_requested(); ++round)
            work(round);
    });
}
