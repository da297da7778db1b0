#pragma once

#include <cstdint>
#include <memory>

// Create one in every function through which a host or the system calls into the GUI:
//
//     const RWindowsCall call;
//
// It keeps everything that the windows share alive, even if the host deletes its last plug-in while a menu is
// open. It also admits only one thread at a time, because some hosts open each editor on a separate thread.
class [[nodiscard]] RWindowsCall {
public:
    static constexpr int32_t usualPatience = 3000;

    // Waits until no other thread is in the GUI. After `patienceMilliseconds` it continues all the same,
    // because the other thread is probably waiting for this one.
    explicit RWindowsCall(int32_t patienceMilliseconds = usualPatience);
    ~RWindowsCall();
    RWindowsCall(const RWindowsCall&) = delete;
    RWindowsCall& operator=(const RWindowsCall&) = delete;

    // Admits other threads while this one waits for the next event.
    class [[nodiscard]] Pause {
    public:
        Pause() noexcept;
        ~Pause();
        Pause(const Pause&) = delete;
        Pause& operator=(const Pause&) = delete;

    private:
        int32_t depth = 0;  // number of calls that this thread was in
    };

private:
    std::shared_ptr<const void> shared;
    const bool hasTurn;
};
