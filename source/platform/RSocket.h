#pragma once

#include <cstdint>
#include <optional>
#include <string>

// A TCP connection over IPv4. Addresses are as they travel: the first byte in memory is the first number of
// "192.168.0.1". Time-outs are in milliseconds; only the system's look-up of names keeps its own.
class RSocket {
public:
    RSocket();
    ~RSocket();
    RSocket(const RSocket&) = delete;
    RSocket& operator=(const RSocket&) = delete;

    bool IsAvailable() const noexcept { return available; }  // the system has sockets for us
    std::optional<uint32_t> Resolve(const std::string& host) const;

    bool Open();
    bool IsOpen() const noexcept { return handle != none; }
    bool Connect(uint32_t address, uint16_t port, int32_t timeout);
    void Close();

    // These give the number of bytes, 0 when the other side has closed, and -1 when the connection failed or
    // nothing happened in time.
    int32_t Send(const void* data, int32_t count, int32_t timeout);
    int32_t Receive(void* buffer, int32_t count, int32_t timeout);

private:
    static constexpr intptr_t none = -1;

    bool Wait(bool forRoomToSend, int32_t timeout) const;

    intptr_t handle = none;
    bool available;
};
