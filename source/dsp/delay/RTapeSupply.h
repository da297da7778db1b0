#pragma once

#include <array>
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <memory>

#include "foundation/threads/RThread.h"

// A piece of tape: memory for some sound (see RTape).
struct RTapePiece {
    static constexpr int32_t sampleCount = 4096;

    RTapePiece* later;
    alignas(32) float samples[sampleCount];
};

// Keeps pieces ready for all tapes of the process, because the audio thread must not allocate memory. The
// thread of this class makes new pieces, and deletes those that were returned.
class RTapeSupply final : public RThread {
public:
    // Returns the supply of the process. It exists as long as any tape holds the pointer.
    static std::shared_ptr<RTapeSupply> Get();

    RTapeSupply() { Refill(12); }  // enough for the first sound; the thread makes the rest
    ~RTapeSupply() override;

    // Call these on any thread. Take returns null if there is no memory. It only allocates a piece itself if
    // the thread is late, for example when a host renders faster than real time.
    RTapePiece* Take() noexcept;
    void Return(RTapePiece* first, RTapePiece* last) noexcept;  // all pieces from the first to the last

private:
    int32_t Thread() override;
    void Refill(size_t count) noexcept;
    void DeleteReturned() noexcept;

    std::array<std::atomic<RTapePiece*>, 2048> ready{};  // taken from the front
    // The number of pieces to keep ready: enough for all delays of an instance, and one for each tape,
    // because all instances of a song start at once.
    std::atomic<size_t> readyCount = 48;
    std::atomic<RTapePiece*> returned = nullptr;
};
