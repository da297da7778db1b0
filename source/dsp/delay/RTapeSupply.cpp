#include "dsp/delay/RTapeSupply.h"

#include <algorithm>
#include <mutex>
#include <new>
#include <utility>

#include "foundation/RException.h"
#include "vector/dispatch/RVecMemory.h"

namespace {

// Returns null if there is no memory. The piece is cleared, since the system gives memory only when it is
// written to.
RTapePiece* Make() noexcept {
    void* const memory = RVecAlloc(sizeof(RTapePiece));
    return memory ? new (memory) RTapePiece{} : nullptr;
}

}  // namespace

std::shared_ptr<RTapeSupply> RTapeSupply::Get() {
    static std::mutex mutex;
    static std::weak_ptr<RTapeSupply> current;
    const std::lock_guard guard(mutex);
    std::shared_ptr<RTapeSupply> supply = current.lock();
    if (supply) {
        const auto tapeCount = static_cast<size_t>(supply.use_count());
        supply->readyCount = std::clamp(tapeCount, supply->readyCount.load(), supply->ready.size());
        supply->Wake();
        return supply;
    }
    supply = std::make_shared<RTapeSupply>();
    RGuard("RTapeSupply", [&] { supply->Start(); });  // without a thread, Take allocates
    current = supply;
    return supply;
}

RTapeSupply::~RTapeSupply() {
    Stop();
    DeleteReturned();
    for (const auto& piece : ready)
        RVecFree(piece);
}

RTapePiece* RTapeSupply::Take() noexcept {
    for (size_t i = 0; i < ready.size(); ++i) {
        RTapePiece* const piece = ready[i] ? ready[i].exchange(nullptr) : nullptr;
        if (!piece) continue;
        if (i >= readyCount / 2) Wake();
        return piece;
    }
    return Make();
}

void RTapeSupply::Return(RTapePiece* first, RTapePiece* last) noexcept {
    last->later = returned;
    while (!returned.compare_exchange_weak(last->later, first)) {
    }
    Wake();
}

int32_t RTapeSupply::Thread() {
    do {
        DeleteReturned();
        Refill(readyCount);
    } while (Rest(-1));
    return 0;
}

void RTapeSupply::Refill(size_t count) noexcept {
    for (size_t i = 0; i < count; ++i)
        if (!ready[i]) ready[i] = Make();
}

void RTapeSupply::DeleteReturned() noexcept {
    for (RTapePiece* piece = returned.exchange(nullptr); piece;)
        RVecFree(std::exchange(piece, piece->later));
}
