#pragma once

#include <cstdint>
#include <optional>
#include <string>

// A TCP connection over IPv4. Addresses are in network byte order: the first byte in memory is the first
// number of "192.168.0.1". Timeouts are in milliseconds. In Resolve, only the system's own timeout applies.
class RSocket {
public:
    RSocket();
    ~RSocket();
    RSocket(const RSocket&) = delete;
    RSocket& operator=(const RSocket&) = delete;

    bool IsAvailable() const noexcept { return available; }  // false: the system's sockets failed to start
    std::optional<uint32_t> Resolve(const std::string& host) const;

    bool Open();
    bool IsOpen() const noexcept { return handle != none; }
    bool Connect(uint32_t address, uint16_t port, int32_t timeout);
    void Close();

    // Both return the number of bytes transferred, 0 if the other side has closed the connection, or -1
    // after an error or a timeout.
    int32_t Send(const void* data, int32_t count, int32_t timeout);
    int32_t Receive(void* buffer, int32_t count, int32_t timeout);

private:
    static constexpr intptr_t none = -1;

    bool Wait(bool forSending, int32_t timeout) const;

    intptr_t handle = none;
    bool available;
};
