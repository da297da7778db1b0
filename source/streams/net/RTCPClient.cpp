#include "streams/net/RTCPClient.h"

#include <algorithm>
#include <array>
#include <bit>

#include "foundation/RThrow.h"
#include "foundation/texts/RFormatter.h"
#include "platform/RClock.h"
#include "streams/net/RWebSettings.h"

void RTCPClient::Connect(const RString& host, uint16_t port) {
    startTime = RClock::GetMilliseconds();
    Reconnect(host, port);
}

void RTCPClient::Reconnect(const RString& host, uint16_t port) {
    next = end = 0;
    if (!socket.IsAvailable()) RThrow(RException::Network, "WinSock could not be initialized.");
    if (!socket.Open()) RThrow(RException::Network, "Could not create TCP socket.");
    const auto address = host.IsEmpty() ? std::nullopt : socket.Resolve(host.ConvertToUTF8());
    if (!address) RThrow(RException::Network, "Could not resolve network name \"{0}\".", host);
    if (!socket.Connect(*address, port, GetTimeLeft()))
        RThrow(RException::Network, "Could not connect to a TCP server (host {0}, port {1}, code {2}).",
               RIPv4ToText(*address), port, -1);
}

void RTCPClient::Write(const void* data, int32_t count) {
    if (!IsOpen()) RThrow(RException::Network, "Could not write to socket stream.");
    const char* const bytes = static_cast<const char*>(data);
    for (int32_t done = 0; done < count;) {
        const int32_t sent = socket.Send(bytes + done, count - done, GetTimeLeft());
        if (sent <= 0 && done == 0)
            RThrow(RException::Network, "All data were not sent before target disconnected.");
        if (sent <= 0) RThrow(RException::Network, "Not all data have been sent.");
        done += sent;
    }
}

int32_t RTCPClient::Read(void* buffer, int32_t count) {
    if (!IsOpen()) RThrow(RException::Network, "The network socket stream has not been initialized.");
    char* const bytes = static_cast<char*>(buffer);
    int32_t done = 0;
    while (done < count) {
        if (next == end) {
            const int32_t receivedCount = socket.Receive(received.data(), received.size(), GetTimeLeft());
            if (receivedCount < 0) RThrow(RException::Network, "The server does not answer.");
            if (receivedCount == 0) break;
            next = 0;
            end = receivedCount;
        }
        const int32_t piece = std::min(count - done, end - next);
        std::copy_n(received.data() + next, piece, bytes + done);
        next += piece;
        done += piece;
    }
    return done;
}

int32_t RTCPClient::GetTimeLeft() const {
    const int64_t left = startTime + RWebSettings::exchangeMilliseconds - RClock::GetMilliseconds();
    if (left <= 0) RThrow(RException::Network, "The server does not answer.");
    return static_cast<int32_t>(std::min<int64_t>(left, RWebSettings::answerMilliseconds));
}

RString RIPv4ToText(uint32_t address) {
    const auto bytes = std::bit_cast<std::array<uint8_t, 4>>(address);
    return RFormat("{0}.{1}.{2}.{3}", bytes[0], bytes[1], bytes[2], bytes[3]);
}
