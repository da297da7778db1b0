#pragma once

#include <cstdint>
#include <thread>
#include <utility>

// Does the same again and again on a thread of its own, for as long as the result lives. The work is told the
// number of the round.
template <class Work>
std::jthread Repeat(Work work) {
    return std::jthread([work = std::move(work)](const std::stop_token& isOver) mutable {
        for (int32_t round = 0; !isOver.stop_requested(); ++round)
            work(round);
    });
}
