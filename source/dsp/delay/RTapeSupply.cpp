#include "dsp/delay/RTapeSupply.h"

#include <algorithm>
#include <new>
#include <utility>

#include "vector/dispatch/RVecMemory.h"

void* RTapeSupply::Memory::do_allocate(size_t bytes, size_t) {
    void* const allocated = RVecAlloc(static_cast<int64_t>(bytes));
    return allocated ? allocated : throw std::bad_alloc();
}

void RTapeSupply::Memory::do_deallocate(void* allocated, size_t, size_t) {
    RVecFree(allocated);
}

RTapePiece* RTapeSupply::Make() noexcept {
    auto* const samples = static_cast<float*>(RVecAlloc(RTapePiece::sampleCount * sizeof(float)));
    if (!samples) return nullptr;
    // Cleared, since the system gives memory only when it is written to.
    std::fill_n(samples, RTapePiece::sampleCount, 0.0f);
    try {
        const std::lock_guard guard(piecesMutex);
        return new (pieces.allocate(sizeof(RTapePiece))) RTapePiece{.samples = samples};
    } catch (const std::bad_alloc&) {
        RVecFree(samples);
        return nullptr;
    }
}

void RTapeSupply::Delete(RTapePiece* piece) noexcept {
    RVecFree(piece->samples);
    const std::lock_guard guard(piecesMutex);
    pieces.deallocate(piece, sizeof(RTapePiece));
}

void RTapeSupply::Pieces::Add(RTapePiece* piece) noexcept {
    piece->later = first.load(std::memory_order_relaxed);
    while (!first.compare_exchange_weak(piece->later, piece, std::memory_order_release,
                                        std::memory_order_relaxed)) {
    }
}

RTapeSupply::~RTapeSupply() {
    Stop();
    while (ready)
        Delete(std::exchange(ready, ready->later));
}

void RTapeSupply::Add(Client& client) {
    const std::lock_guard guard(mutex);
    clients.push_back(&client);
}

void RTapeSupply::Remove(Client& client) {
    const std::lock_guard guard(mutex);
    std::erase(clients, &client);
}

void RTapeSupply::Request(Client& client, int32_t count) noexcept {
    client.requested += count;
    Wake();
}

void RTapeSupply::Return(Client& client, RTapePiece* piece) noexcept {
    client.returned.Add(piece);
    Wake();
}

RTapePiece* RTapeSupply::Take() noexcept {
    constexpr int32_t portion = 16;
    const auto takeReady = [this]() -> RTapePiece* {
        const std::unique_lock guard(readyMutex, std::try_to_lock);
        return guard && ready ? std::exchange(ready, ready->later) : nullptr;
    };
    RTapePiece* const piece = takeReady();
    if (!piece) return Make();
    if (--readyCount % portion == 0) Wake();
    return piece;
}

void RTapeSupply::MakeReady() noexcept {
    while (readyCount < maximalReadyCount) {
        RTapePiece* const piece = Make();
        if (!piece) return;
        const std::lock_guard guard(readyMutex);
        piece->later = std::exchange(ready, piece);
        ++readyCount;
    }
}

int32_t RTapeSupply::Thread() {
    do {
        ServeAll();
        MakeReady();
    } while (Rest(-1));
    return 0;
}

void RTapeSupply::ServeAll() noexcept {
    const std::lock_guard guard(mutex);
    for (bool isAnyLeft = true; isAnyLeft;) {
        isAnyLeft = false;
        for (Client* const client : clients)
            isAnyLeft |= Serve(*client);
    }
}

// Delivers a few pieces at a time, so that no tape waits long for its first ones. Returns true if more are
// requested.
bool RTapeSupply::Serve(Client& client) noexcept {
    for (RTapePiece* piece = client.returned.TakeAll(); piece;)
        Delete(std::exchange(piece, piece->later));
    constexpr int32_t portion = 8;
    const int32_t count = std::min(client.requested.load(), portion);
    for (int32_t i = 0; i < count; ++i) {
        RTapePiece* const piece = Make();
        if (!piece) {
            client.requested = 0;
            return false;
        }
        client.delivered.Add(piece);
    }
    return client.requested.fetch_sub(count) > count;
}
