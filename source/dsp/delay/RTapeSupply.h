#pragma once

#include <array>
#include <atomic>
#include <cstddef>
#include <cstdint>

#include "foundation/threads/RThread.h"

// A piece of tape: memory for some sound (see RTape).
struct RTapePiece {
    static constexpr int32_t sampleCount = 8192;

    RTapePiece* later;
    alignas(32) float samples[sampleCount];
};

// Keeps pieces ready for all tapes of the process, because the audio thread must not allocate memory. The
// thread sleeps until many have been taken.
class RTapeSupply final : public RThread {
public:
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

    std::array<std::atomic<RTapePiece*>, 96> ready{};  // taken from the front
    std::atomic<RTapePiece*> returned = nullptr;
};
