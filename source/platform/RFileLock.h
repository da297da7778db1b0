#pragma once

#include <cstdint>
#include <string>
#include <utility>

#include "platform/RLock.h"

// A lock between programs: whoever names the same file waits for the others, threads of one program included.
// A program that ends, however it does, releases it. The file is empty and stays.
class RFileLock final : public RSynchronizer {
public:
    explicit RFileLock(std::u16string filePath) : path(std::move(filePath)) {}
    ~RFileLock() { Unlock(); }
    RFileLock(const RFileLock&) = delete;
    RFileLock& operator=(const RFileLock&) = delete;

    // Gives 2 at once when the system can't open the file: then nobody can be kept out.
    int32_t Lock(int32_t timeoutMilliseconds) override;
    void Unlock() override;

private:
    enum class Attempt { Done, Busy, Impossible };
    Attempt Try();

    static constexpr intptr_t none = -1;

    const std::u16string path;
    intptr_t handle = none;
};
