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
    if (plugin.IsRendering())
        RGuard("Requests", [&] { dueRequests.emplace(frame, request); });
    else
        LeaveToThread(request);
}

void RRequests::LeaveToThread(const Request& request) noexcept {
    steps += request.steps;
    if (request.slot >= 0) requestedSlot = request.slot;
    thread.Wake();
}

int32_t RRequests::Perform(int32_t frame) noexcept {
    const bool isRendering = plugin.IsRendering();
    while (!dueRequests.empty()) {
        const int32_t dueFrame = dueRequests.begin()->first;
        if (isRendering && dueFrame > frame) return dueFrame;
        const auto due = dueRequests.extract(dueRequests.begin());
        if (isRendering)
            RGuard("Requests", [&] { Execute(due.mapped()); });
        else
            LeaveToThread(due.mapped());
    }
    return INT32_MAX;
}

void RRequests::Execute(const Request& request) {
    work.raiseEvents();
    if (request.steps != 0) work.stepThroughPresets(request.steps);
    if (request.slot >= 0) work.selectSlot(request.slot);
}
