#include "gui/system/RControlInvalidator.h"

#include <vector>

#include "foundation/threads/RSynchronizerLock.h"
#include "gui/system/RWindowPart.h"
#include "gui/system/RWindows.h"

namespace {

// All existing invalidators. The lock is held while one of them posts, so it can't be destroyed then.
struct Invalidators {
    RLock lock;
    std::vector<RControlInvalidator*> all;
};
Invalidators& GetInvalidators() {
    static Invalidators invalidators;
    return invalidators;
}

}  // namespace

RControlInvalidator::RControlInvalidator(RWindowPart& invalidatedControl) : control(invalidatedControl) {
    invalidate.Connect(this, &RControlInvalidator::OnInvalidate);
    const RSynchronizerLock guard(GetInvalidators().lock);
    GetInvalidators().all.push_back(this);
}

RControlInvalidator::~RControlInvalidator() {
    const RSynchronizerLock guard(GetInvalidators().lock);
    std::erase(GetInvalidators().all, this);
}

void RControlInvalidator::InvalidateAll() noexcept {
    if (!isDirty.exchange(true)) RWindows::SetEventsPending();
}

// Each invalidator has at most one repaint in the queue, because the GUI thread may be busy for a long time.
void RControlInvalidator::ProcessAll() {
    const RSynchronizerLock guard(GetInvalidators().lock);
    for (RControlInvalidator* const invalidator : GetInvalidators().all)
        if (invalidator->isDirty && !invalidator->isPosted.exchange(true))
            invalidator->invalidate.Post({invalidator});
}

// In this order, a request that arrives now is either covered by this repaint or leads to another one.
void RControlInvalidator::OnInvalidate() {
    isPosted = false;
    isDirty = false;
    control.InvalidateRect(RRect::FromCorner({}, control.GetSize()));
}
