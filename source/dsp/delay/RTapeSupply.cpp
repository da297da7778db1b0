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

void RTapeSupply::Open(Account& account) {
    const std::lock_guard guard(mutex);
    accounts.push_back(&account);
}

void RTapeSupply::Close(Account& account) {
    const std::lock_guard guard(mutex);
    std::erase(accounts, &account);
}

void RTapeSupply::Order(Account& account, int32_t count) noexcept {
    account.ordered += count;
    Wake();
}

void RTapeSupply::Return(Account& account, RTapePiece* piece) noexcept {
    account.returned.Add(piece);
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
    while (readyCount < mostReady) {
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
        for (Account* const account : accounts)
            isAnyLeft |= Serve(*account);
    }
}

// A little at a time, so that nobody waits for long. True when more is ordered.
bool RTapeSupply::Serve(Account& account) noexcept {
    for (RTapePiece* piece = account.returned.TakeAll(); piece;)
        Delete(std::exchange(piece, piece->later));
    constexpr int32_t portion = 8;
    const int32_t count = std::min(account.ordered.load(), portion);
    for (int32_t i = 0; i < count; ++i) {
        RTapePiece* const piece = Make();
        if (!piece) {
            account.ordered = 0;
            return false;
        }
        account.delivered.Add(piece);
    }
    return account.ordered.fetch_sub(count) > count;
}
