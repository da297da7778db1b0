#include "adapter/RRequests.h"

#include <utility>

#include "foundation/RException.h"

RRequests::RRequests(const RAudioPlugin& ownerPlugin, Work requestedWork)
    : plugin(ownerPlugin), work(std::move(requestedWork)) {}

void RRequests::StepThroughPresets(int32_t newSteps, int32_t frame) noexcept {
    if (newSteps != 0) Schedule({.steps = newSteps}, frame);
}

void RRequests::SelectSlot(int32_t slot, int32_t frame) noexcept {
    Schedule({.slot = slot}, frame);
}

void RRequests::Schedule(const Request& request, int32_t frame) noexcept {
    if (!plugin.IsRendering()) return LeaveToThread(request);
    RGuard("Requests", [&] {
        const std::lock_guard guard(dueMutex);
        dueRequests.emplace(frame, request);
        ++dueCount;
    });
}

void RRequests::LeaveToThread(const Request& request) noexcept {
    steps += request.steps;
    if (request.slot >= 0) requestedSlot = request.slot;
    thread.Wake();
}

int32_t RRequests::Perform(int32_t frame) noexcept {
    const bool isRendering = plugin.IsRendering();
    while (dueCount > 0) {
        std::unique_lock guard(dueMutex);
        const auto next = dueRequests.begin();
        if (isRendering && next->first > frame) return next->first;
        const Request due = dueRequests.extract(next).mapped();
        --dueCount;
        guard.unlock();
        if (isRendering)
            RGuard("Requests", [&] { Execute(due); });
        else
            LeaveToThread(due);
    }
    return INT32_MAX;
}

void RRequests::Execute(const Request& request) {
    work.raiseEvents();
    if (request.steps != 0) work.stepThroughPresets(request.steps);
    if (request.slot >= 0) work.selectSlot(request.slot);
}
