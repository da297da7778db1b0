#pragma once

#include <atomic>
#include <cstdint>

#include "platform/RSystemThread.h"

// Lets one thread at a time play a plug-in. Some hosts begin to render while they still play: who comes to a
// block that is under way gets no turn, and nobody waits.
//
//     const RBlockTurn turn(player);
//     if (!turn) return Silence();
class [[nodiscard]] RBlockTurn {
public:
    using Player = std::atomic<uint64_t>;  // the thread that has the turn; 0: none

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
    bool isFirst = false;  // and not within another turn of this thread
    bool hasTurn = false;
};
