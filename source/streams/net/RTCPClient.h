#pragma once

#include <array>

#include "platform/RSocket.h"
#include "streams/RStream.h"

// A TCP connection as a stream: what is written goes to the server, and reading waits for what it sends.
// RWebSettings tells how long, and how long an exchange may take in all.
class RTCPClient final : public RStream {
public:
    void Connect(const RString& host, uint16_t port);    // the host as a name, or as "192.168.0.1"
    void Reconnect(const RString& host, uint16_t port);  // within the same exchange
    void Close() { socket.Close(); }

    void Write(const void* data, int32_t count) override;
    int32_t Read(void* buffer, int32_t count) override;  // fewer bytes only when the server has closed
    bool IsOpen() override { return socket.IsOpen(); }

private:
    int32_t GetTimeLeft() const;

    RSocket socket;
    std::array<char, 4096> received;  // and not yet read: what stands from `next` to `end`
    int32_t next = 0;
    int32_t end = 0;
    int64_t startTime = 0;  // of the exchange
};

RString RIPv4ToText(uint32_t address);
