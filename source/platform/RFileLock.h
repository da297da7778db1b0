#pragma once

#include <cstdint>
#include <string>
#include <utility>

#include "platform/RLock.h"

// A lock between processes: everyone who locks the same file path waits for the others, threads
// of one process included. The system releases it if its process ends or crashes. The empty
// lock file is never deleted.
class RFileLock final : public RSynchronizer {
public:
    explicit RFileLock(std::u16string filePath) : path(std::move(filePath)) {}
    ~RFileLock() { Unlock(); }
    RFileLock(const RFileLock&) = delete;
    RFileLock& operator=(const RFileLock&) = delete;

    // Returns 2 immediately if the system can't open the lock file: then there is no way to keep others out.
    int32_t Lock(int32_t timeoutMilliseconds) override;
    void Unlock() override;

private:
    enum class Attempt { Done, Busy, Impossible };
    Attempt Try();

    static constexpr intptr_t none = -1;

    const std::u16string path;
    intptr_t handle = none;
};
