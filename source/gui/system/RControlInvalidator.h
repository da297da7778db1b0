#pragma once

#include <atomic>

#include "foundation/events/REvent.h"

class RWindowPart;

// Lets other threads, the one of the sound included, ask for a control to be repainted:
//
//     RControlInvalidator invalidator(meter);
//     invalidator.InvalidateAll();  // on any thread
//
// The control is repainted within some 60 ms, once for all that was asked meanwhile. It has to outlive its
// invalidator.
class RControlInvalidator : public REventTarget {
public:
    explicit RControlInvalidator(RWindowPart& invalidatedControl);
    ~RControlInvalidator() override;

    void InvalidateAll() noexcept;

    // Posts the repaints that were asked for. A thread of RWindows does that.
    static void ProcessAll();

private:
    void OnInvalidate();

    RWindowPart& control;
    std::atomic<bool> isDirty = false;
    std::atomic<bool> isPosted = false;
    REvent<ROnNotifyParams> invalidate;
};
