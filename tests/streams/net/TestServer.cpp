#include "streams/net/TestServer.h"

#include "platform/RClock.h"

#ifdef _WIN32
#include <winsock2.h>
using socklen_t = int;
#define MSG_NOSIGNAL 0
#else
#include <arpa/inet.h>
#include <sys/select.h>
#include <sys/socket.h>
#include <unistd.h>
#define closesocket close
#endif

namespace {

// Reads the header, and as many bytes after it as it announces.
std::string ReadRequest(intptr_t client) {
    std::string request;
    size_t length = std::string::npos;
    char byte;
    while (request.size() < length && recv(client, &byte, 1, 0) == 1) {
        request += byte;
        if (length != std::string::npos || !request.ends_with("\r\n\r\n")) continue;
        length = request.size();
        if (const size_t field = request.find("Content-Length: "); field != std::string::npos)
            length += std::stoul(request.substr(field + 16));
    }
    return request;
}

}  // namespace

TestServer::TestServer(std::vector<Reply> givenReplies) : replies(std::move(givenReplies)) {
    listener = static_cast<intptr_t>(socket(AF_INET, SOCK_STREAM, 0));
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof(address);
    bind(listener, reinterpret_cast<sockaddr*>(&address), size);
    listen(listener, 8);
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
    port = ntohs(address.sin_port);
    thread = std::thread(&TestServer::Run, this);
}

const std::vector<std::string>& TestServer::GetRequests() {
    stopping = true;
    if (thread.joinable()) {
        thread.join();
        closesocket(listener);
    }
    return requests;
}

bool TestServer::WaitForClient() const {
    while (!stopping) {
        fd_set ready;
        FD_ZERO(&ready);
        FD_SET(listener, &ready);
        timeval limit{0, 20'000};
        if (select(static_cast<int>(listener) + 1, &ready, nullptr, nullptr, &limit) > 0) return true;
    }
    return false;
}

void TestServer::Run() {
    std::vector<intptr_t> hanging;
    for (const Reply& reply : replies) {
        if (!WaitForClient()) break;
        const auto client = static_cast<intptr_t>(accept(listener, nullptr, nullptr));
        requests.push_back(ReadRequest(client));
        if (reply.milliseconds > 0) RClock::AdvanceForTests(reply.milliseconds);
        send(client, reply.bytes.data(), static_cast<int>(reply.bytes.size()), MSG_NOSIGNAL);
        if (reply.end == Hangs) {
            hanging.push_back(client);
            continue;
        }
        if (reply.end == Resets) {
            const linger now{1, 0};
            setsockopt(client, SOL_SOCKET, SO_LINGER, reinterpret_cast<const char*>(&now), sizeof(now));
        }
        closesocket(client);
    }
    while (!stopping)
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    for (const intptr_t client : hanging)
        closesocket(client);
}
