#pragma once

#include <atomic>
#include <cstdint>
#include <functional>

#include "adapter/RRequestThread.h"
#include "plugin/RAudioPlugin.h"

// What the audio thread asks for and cannot do itself, such as loading another preset. On a stage a thread
// does it as soon as it can; a render waits for it, and has it at its frame. Whoever owns them starts them
// when all is there, and stops them before anything goes.
class RRequests {
public:
    struct Work {
        std::function<void()> raiseEvents;  // that MIDI has caused
        std::function<void(int32_t steps)> stepThroughPresets;
        std::function<void(int32_t slot)> selectSlot;
    };
    RRequests(const RAudioPlugin& askingPlugin, Work requestedWork);

    void Start() { thread.Start(); }
    void Stop() { thread.Stop(); }

    // On the audio thread, without any lock. The frame is one of the next block.
    void RaiseEvents() noexcept { thread.Wake(); }
    void StepThroughPresets(int32_t steps, int32_t frame) noexcept;
    void SelectSlot(int32_t slot, int32_t frame) noexcept;
    // Before a block or a part of it, from this frame on: does what is due in a render. Gives the frame of
    // the next request; INT32_MAX: there is none.
    int32_t Perform(int32_t frame) noexcept;

private:
    void Ask(int32_t frame) noexcept;
    void Fulfil();

    const RAudioPlugin& plugin;
    const Work work;
    std::atomic<int32_t> steps = 0;
    std::atomic<int32_t> wantedSlot = -1;       // -1: none
    std::atomic<int32_t> dueFrame = INT32_MAX;  // in a render; INT32_MAX: none
    RRequestThread thread{[this] { Fulfil(); }};
};
