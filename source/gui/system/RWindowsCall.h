#pragma once

#include <cstdint>
#include <memory>

// Stands around everything that a host or the system calls of the windows:
//
//     const RWindowsCall call;
//
// While it runs, what all windows share stays, also when the host deletes its last plug-in under an open
// menu. And one thread at a time has its turn, since some hosts open each editor on a thread of its own.
class [[nodiscard]] RWindowsCall {
public:
    static constexpr int32_t usualPatience = 3000;

    // Waits for its turn. After so many milliseconds it goes on without: then the thread that has the turn
    // waits for this one.
    explicit RWindowsCall(int32_t patienceMilliseconds = usualPatience);
    ~RWindowsCall();
    RWindowsCall(const RWindowsCall&) = delete;
    RWindowsCall& operator=(const RWindowsCall&) = delete;

    // While this thread waits for what happens next, others have their turn.
    class [[nodiscard]] Pause {
    public:
        Pause() noexcept;
        ~Pause();
        Pause(const Pause&) = delete;
        Pause& operator=(const Pause&) = delete;

    private:
        int32_t depth = 0;  // of the calls around it
    };

private:
    std::shared_ptr<const void> shared;
    const bool hasTurn;
};
