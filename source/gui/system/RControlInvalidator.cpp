#include "gui/system/RControlInvalidator.h"

#include <algorithm>
#include <vector>

#include "foundation/threads/RSynchronizerLock.h"
#include "gui/system/RWindowPart.h"
#include "gui/system/RWindows.h"

namespace {

// All that live. The lock is held while one of them posts, so none can go meanwhile.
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

// Each has one repaint under way at most: the thread of the windows may be busy for a long time.
void RControlInvalidator::ProcessAll() {
    const RSynchronizerLock guard(GetInvalidators().lock);
    for (RControlInvalidator* const invalidator : GetInvalidators().all)
        if (invalidator->isDirty && !invalidator->isPosted.exchange(true))
            invalidator->invalidate.Post({invalidator});
}

// In this order, a mark that comes now is either served by this repaint or leads to the next one.
void RControlInvalidator::OnInvalidate() {
    isPosted = false;
    isDirty = false;
    control.InvalidateRect(RRect::FromCorner({}, control.GetSize()));
}
