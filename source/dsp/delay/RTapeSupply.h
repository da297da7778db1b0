#pragma once

#include <atomic>
#include <cstdint>
#include <memory_resource>
#include <mutex>
#include <vector>

#include "foundation/threads/RThread.h"

// A piece of tape: memory for some sound (see RTape). The samples are stored separately, so that searching
// through many pieces is fast.
struct RTapePiece {
    static constexpr int32_t sampleCount = 8192;

    float* samples = nullptr;
    // The range of recorded frames.
    int32_t first = 0;
    int32_t end = 0;
    RTapePiece* earlier = nullptr;
    RTapePiece* later = nullptr;
};

// Allocates memory for delay lines that grow while sound is processed, because the audio thread must not
// allocate any. One thread does this for the whole process (RGetSharedThread). It sleeps until a tape
// requests memory. If the thread cannot run, tapes allocate their pieces themselves, through Take.
class RTapeSupply final : public RThread {
public:
    // Passes pieces between threads. Any thread can add some, and one thread takes all of them.
    class Pieces {
    public:
        void Add(RTapePiece* piece) noexcept;
        RTapePiece* TakeAll() noexcept { return first.exchange(nullptr, std::memory_order_acquire); }

    private:
        std::atomic<RTapePiece*> first = nullptr;
    };

    // What a tape and the supply exchange.
    struct Client {
        std::atomic<int32_t> requested = 0;
        Pieces delivered;
        Pieces returned;
    };

    ~RTapeSupply() override;

    void Add(Client& client);
    void Remove(Client& client);

    // Call these on the audio thread.
    void Request(Client& client, int32_t count) noexcept;
    void Return(Client& client, RTapePiece* piece) noexcept;

    // Returns a piece at once, or null if there is no memory. The host waits while tapes are prepared, so
    // some pieces are kept ready for that. This allocates only when none of them is left.
    RTapePiece* Take() noexcept;

    void Delete(RTapePiece* piece) noexcept;

private:
    // Enough to prepare five more bands of a stereo delay.
    static constexpr int32_t maximalReadyCount = 96;

    int32_t Thread() override;
    void ServeAll() noexcept;
    bool Serve(Client& client) noexcept;
    void MakeReady() noexcept;
    RTapePiece* Make() noexcept;  // returns null if there is no memory

    struct Memory final : std::pmr::memory_resource {
        void* do_allocate(size_t bytes, size_t) override;
        void do_deallocate(void* memory, size_t, size_t) override;
        bool do_is_equal(const memory_resource& other) const noexcept override { return this == &other; }
    };
    Memory memory;
    std::mutex piecesMutex;
    std::pmr::unsynchronized_pool_resource pieces{&memory};

    std::mutex mutex;
    std::vector<Client*> clients;

    std::mutex readyMutex;  // never held while memory is allocated
    RTapePiece* ready = nullptr;
    std::atomic<int32_t> readyCount = 0;
};
