#pragma once

#include <cstdint>
#include <memory>

// Create one in every function through which a host or the system calls into the GUI:
//
//     const RGUILock lock;
//
// It keeps everything that the windows share alive, even if the host deletes its last plug-in while a menu is
// open. It also admits only one thread at a time, because some hosts open each editor on a separate thread.
class [[nodiscard]] RGUILock {
public:
    static constexpr int32_t defaultTimeoutMilliseconds = 3000;

    // Waits until no other thread is in the GUI. After `timeoutMilliseconds` it continues all the same,
    // because the other thread is probably waiting for this one.
    explicit RGUILock(int32_t timeoutMilliseconds = defaultTimeoutMilliseconds);
    ~RGUILock();
    RGUILock(const RGUILock&) = delete;
    RGUILock& operator=(const RGUILock&) = delete;

    // Admits other threads while this one waits for the next event.
    class [[nodiscard]] Pause {
    public:
        Pause() noexcept;
        ~Pause();
        Pause(const Pause&) = delete;
        Pause& operator=(const Pause&) = delete;

    private:
        int32_t depth = 0;  // how many locks this thread held
    };

private:
    std::shared_ptr<const void> shared;
    const bool isLocked;
};
