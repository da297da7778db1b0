#include "adapter/RRequests.h"

#include <utility>

#include "foundation/RException.h"

RRequests::RRequests(const RAudioPlugin& askingPlugin, Work requestedWork)
    : plugin(askingPlugin), work(std::move(requestedWork)) {}

void RRequests::StepThroughPresets(int32_t newSteps, int32_t frame) noexcept {
    if (newSteps == 0) return;
    steps += newSteps;
    Ask(frame);
}

void RRequests::SelectSlot(int32_t slot, int32_t frame) noexcept {
    wantedSlot = slot;
    Ask(frame);
}

void RRequests::Ask(int32_t frame) noexcept {
    if (plugin.IsRendering())
        dueFrame = frame;
    else
        thread.Wake();
}

int32_t RRequests::Perform(int32_t frame) noexcept {
    if (plugin.IsRendering() && dueFrame > frame) return dueFrame;
    if (dueFrame.exchange(INT32_MAX) == INT32_MAX) return INT32_MAX;
    if (plugin.IsRendering())
        RGuard("Requests", [this] { Fulfil(); });
    else
        thread.Wake();
    return INT32_MAX;
}

void RRequests::Fulfil() {
    work.raiseEvents();
    const int32_t presentSteps = steps.exchange(0);
    if (presentSteps != 0) work.stepThroughPresets(presentSteps);
    const int32_t slot = wantedSlot.exchange(-1);
    if (slot >= 0) work.selectSlot(slot);
}
