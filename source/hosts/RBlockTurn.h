#pragma once

#include <atomic>
#include <cstdint>

#include "platform/RSystemThread.h"

// Lets only one thread at a time process sound with a plug-in. Some hosts start to render while they are
// still playing. A thread that calls during another one's block gets no turn, and no thread has to wait.
//
//     const RBlockTurn turn(player);
//     if (!turn) return Silence();
class [[nodiscard]] RBlockTurn {
public:
    using Player = std::atomic<uint64_t>;  // id of the thread that has the turn; 0: none

    explicit RBlockTurn(Player& present) noexcept : player(present) {
        uint64_t before = 0;
        const uint64_t own = RGetThreadId();
        isFirst = player.compare_exchange_strong(before, own);
        hasTurn = isFirst || before == own;
    }
    ~RBlockTurn() {
        if (isFirst) player = 0;
    }
    RBlockTurn(const RBlockTurn&) = delete;
    RBlockTurn& operator=(const RBlockTurn&) = delete;

    explicit operator bool() const noexcept { return hasTurn; }

private:
    Player& player;
    bool isFirst = false;  // false within another turn of the same thread
    bool hasTurn = false;
};
