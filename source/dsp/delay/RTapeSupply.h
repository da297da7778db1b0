#pragma once

#include <atomic>
#include <cstdint>
#include <memory_resource>
#include <mutex>
#include <vector>

#include "foundation/threads/RThread.h"

// A piece of tape: memory for some sound (see RTape). The sound lies elsewhere, so that one gets along many
// pieces quickly.
struct RTapePiece {
    static constexpr int32_t sampleCount = 8192;

    float* samples = nullptr;
    // Where its sound begins and ends, in frames.
    int32_t first = 0;
    int32_t end = 0;
    RTapePiece* earlier = nullptr;
    RTapePiece* later = nullptr;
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

    void Delete(RTapePiece* piece) noexcept;

private:
    // Enough for five more bands of a stereo delay.
    static constexpr int32_t mostReady = 96;

    int32_t Thread() override;
    void ServeAll() noexcept;
    bool Serve(Account& account) noexcept;
    void MakeReady() noexcept;
    RTapePiece* Make() noexcept;  // null without memory

    struct Memory final : std::pmr::memory_resource {
        void* do_allocate(size_t bytes, size_t) override;
        void do_deallocate(void* memory, size_t, size_t) override;
        bool do_is_equal(const memory_resource& other) const noexcept override { return this == &other; }
    };
    Memory memory;
    std::mutex piecesMutex;
    std::pmr::unsynchronized_pool_resource pieces{&memory};

    std::mutex mutex;
    std::vector<Account*> accounts;

    std::mutex readyMutex;  // never held while memory is fetched
    RTapePiece* ready = nullptr;
    std::atomic<int32_t> readyCount = 0;
};
