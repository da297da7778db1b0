#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <map>
#include <mutex>

#include "adapter/RRequestThread.h"
#include "plugin/RAudioPlugin.h"

// Work that the audio thread requests but can't do itself, such as loading another preset. Normally a
// separate thread does it as soon as possible. While the host renders to a file, the audio thread does it
// itself, at the exact frame. The owner calls Start when everything has been created, and Stop before
// deleting anything.
class RRequests {
public:
    struct Work {
        std::function<void()> raiseEvents;  // those that MIDI has caused
        std::function<void(int32_t steps)> stepThroughPresets;
        std::function<void(int32_t slot)> selectSlot;
    };
    RRequests(const RAudioPlugin& ownerPlugin, Work requestedWork);

    void Start() { thread.Start(); }
    void Stop() { thread.Stop(); }

    // Call these without any lock, on the audio thread or on another one that delivers MIDI. `frame` is a
    // position in the next block.
    void RaiseEvents() noexcept { thread.Wake(); }
    void StepThroughPresets(int32_t steps, int32_t frame) noexcept;
    void SelectSlot(int32_t slot, int32_t frame) noexcept;
    // Call on the audio thread before a block, or before a part of it that starts at this frame. While
    // rendering, does the work that is due, each request at its frame. Returns the frame of the next request;
    // INT32_MAX: none.
    int32_t Perform(int32_t frame) noexcept;

private:
    struct Request {
        int32_t steps = 0;
        int32_t slot = -1;  // -1: none
    };
    void Schedule(const Request& request, int32_t frame) noexcept;
    void LeaveToThread(const Request& request) noexcept;
    void Execute(const Request& request);

    const RAudioPlugin& plugin;
    const Work work;
    // The requests of a render, by frame. Only a render makes any, so otherwise nothing locks the mutex.
    std::multimap<int32_t, Request> dueRequests;
    std::mutex dueMutex;
    std::atomic<int32_t> dueCount = 0;
    std::atomic<int32_t> steps = 0;           // for the thread, like the slot
    std::atomic<int32_t> requestedSlot = -1;  // -1: none
    RRequestThread thread{[this] { Execute({steps.exchange(0), requestedSlot.exchange(-1)}); }};
};
