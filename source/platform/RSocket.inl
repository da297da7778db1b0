// The shared part of RSocket. RSocket.cpp in posix/ and windows/ defines the rest, and then includes this.
#include "platform/RSocket.h"

RSocket::RSocket() : available(StartSockets()) {}

RSocket::~RSocket() {
    Close();
    if (available) StopSockets();
}

std::optional<uint32_t> RSocket::Resolve(const std::string& host) const {
    addrinfo hints{};
    hints.ai_family = AF_INET;
    hints.ai_socktype = SOCK_STREAM;
    addrinfo* found = nullptr;
    if (getaddrinfo(host.c_str(), nullptr, &hints, &found) != 0) return std::nullopt;
    const uint32_t address = reinterpret_cast<const sockaddr_in*>(found->ai_addr)->sin_addr.s_addr;
    freeaddrinfo(found);
    return address;
}

bool RSocket::Open() {
    Close();
    handle = static_cast<intptr_t>(socket(AF_INET, SOCK_STREAM, IPPROTO_TCP));
    if (IsOpen()) SetNonBlocking(handle);
    return IsOpen();
}

void RSocket::Close() {
    if (IsOpen()) CloseSocket(handle);
    handle = none;
}

bool RSocket::Connect(uint32_t address, uint16_t port, int32_t timeout) {
    sockaddr_in target{};
    target.sin_family = AF_INET;
    target.sin_port = htons(port);
    target.sin_addr.s_addr = address;
    if (connect(handle, reinterpret_cast<const sockaddr*>(&target), sizeof(target)) == 0) return true;
    // Only wait if the connection is under way. Without a network, Windows fails at once, but lets us wait.
    if (!IsConnecting() || !Wait(true, timeout)) return false;
    int error = 0;
    socklen_t size = sizeof(error);
    getsockopt(handle, SOL_SOCKET, SO_ERROR, reinterpret_cast<char*>(&error), &size);
    sockaddr_in peer;
    size = sizeof(peer);
    return error == 0 && getpeername(handle, reinterpret_cast<sockaddr*>(&peer), &size) == 0;
}

int32_t RSocket::Send(const void* data, int32_t count, int32_t timeout) {
    if (!Wait(true, timeout)) return -1;
    return static_cast<int32_t>(send(handle, static_cast<const char*>(data), count, sendFlags));
}

int32_t RSocket::Receive(void* buffer, int32_t count, int32_t timeout) {
    if (!Wait(false, timeout)) return -1;
    return static_cast<int32_t>(recv(handle, static_cast<char*>(buffer), count, 0));
}

bool RSocket::Wait(bool forSending, int32_t timeout) const {
    fd_set ready;
    FD_ZERO(&ready);
    FD_SET(handle, &ready);
    fd_set failed = ready;  // Windows reports a refused connection here
    timeval limit{timeout / 1000, timeout % 1000 * 1000};
    return select(static_cast<int>(handle) + 1, forSending ? nullptr : &ready,
                  forSending ? &ready : nullptr, &failed, &limit) > 0;
}
