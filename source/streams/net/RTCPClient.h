#pragma once

#include <array>

#include "platform/RSocket.h"
#include "streams/RStream.h"

// A TCP connection as a stream. Write sends data to the server, and Read waits for its answer. RWebSettings
// contains the time limits for each answer and for the whole exchange.
class RTCPClient final : public RStream {
public:
    void Connect(const RString& host, uint16_t port);    // `host` is a name, or an address like "192.168.0.1"
    void Reconnect(const RString& host, uint16_t port);  // keeps the time limit of the first connection
    void Close() { socket.Close(); }

    void Write(const void* data, int32_t count) override;
    int32_t Read(void* buffer, int32_t count) override;  // reads fewer bytes only if the server has closed
    bool IsOpen() override { return socket.IsOpen(); }

private:
    int32_t GetTimeLeft() const;

    RSocket socket;
    std::array<char, 4096> received;  // the bytes from `next` to `end` have not been read yet
    int32_t next = 0;
    int32_t end = 0;
    int64_t startTime = 0;  // when the exchange started
};

RString RIPv4ToText(uint32_t address);
