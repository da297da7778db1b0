#pragma once

#include <atomic>
#include <cstdint>
#include <string>
#include <thread>
#include <vector>

#include "platform/RSocket.h"

// A web server on this machine, on a port of its own. It takes one request for each reply that it was given.
class TestServer {
public:
    enum End { Closes, Hangs, Resets };
    struct Reply {
        std::string bytes;
        End end = Closes;
        int64_t milliseconds = 0;  // that it takes on the clock of the test
    };

    explicit TestServer(std::vector<Reply> givenReplies);
    ~TestServer() { GetRequests(); }

    uint16_t GetPort() const { return port; }
    const std::vector<std::string>& GetRequests();  // ends the server

private:
    void Run();
    bool WaitForClient() const;

    RSocket system;  // keeps the sockets of Windows going
    std::vector<Reply> replies;
    std::vector<std::string> requests;
    std::atomic<bool> stopping = false;
    intptr_t listener;
    uint16_t port;
    std::thread thread;
};
