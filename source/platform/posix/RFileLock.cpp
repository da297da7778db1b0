#include "platform/RFileLock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>

RFileLock::Attempt RFileLock::Try() {
    const int file = open(std::filesystem::path(path).c_str(), O_RDONLY | O_CREAT | O_CLOEXEC, 0666);
    if (file < 0) return Attempt::Impossible;
    if (flock(file, LOCK_EX | LOCK_NB) == 0) {
        handle = file;
        return Attempt::Done;
    }
    const bool isBusy = errno == EWOULDBLOCK;
    close(file);
    return isBusy ? Attempt::Busy : Attempt::Impossible;
}

void RFileLock::Unlock() {
    if (handle != none) close(static_cast<int>(handle));
    handle = none;
}
