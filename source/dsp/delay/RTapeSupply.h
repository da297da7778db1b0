#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <vector>

#include "foundation/threads/RThread.h"

// A piece of tape: memory for some sound (see RTape).
struct RTapePiece {
    static constexpr int32_t sampleCount = 8192;

    static RTapePiece* Make() noexcept;  // null without memory
    static void Delete(RTapePiece* piece) noexcept;

    alignas(32) float samples[sampleCount];
    RTapePiece* earlier;
    RTapePiece* later;
};

// Fetches memory for delay lines that grow while sound runs, because the audio thread must not ask the system
// for any. One thread does so for the whole process (RGetSharedThread). It sleeps until somebody orders.
// Without a thread, customers get their memory themselves.
class RTapeSupply final : public RThread {
public:
    // Pieces on their way from one thread to another: any thread adds some, one takes them all.
    class Pieces {
    public:
        void Add(RTapePiece* piece) noexcept;
        RTapePiece* TakeAll() noexcept { return first.exchange(nullptr, std::memory_order_acquire); }

    private:
        std::atomic<RTapePiece*> first = nullptr;
    };

    // What passes between a tape and the supply.
    struct Account {
        std::atomic<int32_t> ordered = 0;
        Pieces delivered;
        Pieces returned;
    };

    ~RTapeSupply() override;

    void Open(Account& account);
    void Close(Account& account);

    // On the audio thread.
    void Order(Account& account, int32_t count) noexcept;
    void Return(Account& account, RTapePiece* piece) noexcept;

    // At once. Tapes are prepared while sound waits, so some pieces lie ready for that; only when there are
    // no more does this ask the system. Null without memory.
    RTapePiece* Take() noexcept;

private:
    // Enough for five more bands of a stereo delay.
    static constexpr int32_t mostReady = 96;

    int32_t Thread() override;
    void ServeAll() noexcept;
    static bool Serve(Account& account) noexcept;
    void MakeReady() noexcept;

    std::mutex mutex;
    std::vector<Account*> accounts;

    std::mutex readyMutex;  // never held while memory is fetched
    RTapePiece* ready = nullptr;
    std::atomic<int32_t> readyCount = 0;
};
