#include <netdb.h>
#include <netinet/in.h>
#include <sys/ioctl.h>
#include <sys/select.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <cstdint>

namespace {

constexpr int sendFlags = MSG_NOSIGNAL;  // a lost connection is an error; SIGPIPE would end the program

bool StartSockets() {
    return true;
}

void StopSockets() {}

void SetNonBlocking(intptr_t handle) {
    int on = 1;
    ioctl(static_cast<int>(handle), FIONBIO, &on);
}

bool IsConnecting() {
    return errno == EINPROGRESS;
}

void CloseSocket(intptr_t handle) {
    close(static_cast<int>(handle));
}

}  // namespace

#include "platform/RSocket.inl"
