#include <winsock2.h>
#include <ws2tcpip.h>

#include <cstdint>

namespace {

constexpr int sendFlags = 0;

// Windows counts these calls, and shuts its sockets down at the last StopSockets().
bool StartSockets() {
    WSADATA data;
    return WSAStartup(MAKEWORD(2, 2), &data) == 0;
}

void StopSockets() {
    WSACleanup();
}

void SetNonBlocking(intptr_t handle) {
    u_long on = 1;
    ioctlsocket(static_cast<SOCKET>(handle), FIONBIO, &on);
}

bool IsConnecting() {
    return WSAGetLastError() == WSAEWOULDBLOCK;
}

void CloseSocket(intptr_t handle) {
    closesocket(static_cast<SOCKET>(handle));
}

}  // namespace

#include "platform/RSocket.inl"
