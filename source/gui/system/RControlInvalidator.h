#pragma once

#include <atomic>

#include "foundation/events/REvent.h"

class RWindowPart;

// Lets any thread, including the audio thread, request a repaint of a control:
//
//     RControlInvalidator invalidator(meter);
//     invalidator.InvalidateAll();  // on any thread
//
// The control is repainted within about 60 ms, once for all requests until then. It must outlive the
// invalidator.
class RControlInvalidator : public REventTarget {
public:
    explicit RControlInvalidator(RWindowPart& invalidatedControl);
    ~RControlInvalidator() override;

    void InvalidateAll() noexcept;

    // Posts the requested repaints. Called by a thread of RWindows.
    static void ProcessAll();

private:
    void OnInvalidate();

    RWindowPart& control;
    std::atomic<bool> isDirty = false;
    std::atomic<bool> isPosted = false;
    REvent<ROnNotifyParams> invalidate;
};
