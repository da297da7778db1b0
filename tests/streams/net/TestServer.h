#pragma once

#include <atomic>
#include <cstdint>
#include <string>
#include <thread>
#include <vector>

#include "platform/RSocket.h"

// A web server for tests, on a free port of this machine. It takes one request for each of the given replies.
class TestServer {
public:
    enum End { Closes, Hangs, Resets };
    struct Reply {
        std::string bytes;
        End end = Closes;
        int64_t milliseconds = 0;  // how long the reply takes, on the clock of the test
    };

    explicit TestServer(std::vector<Reply> givenReplies);
    ~TestServer() { GetRequests(); }

    uint16_t GetPort() const { return port; }
    const std::vector<std::string>& GetRequests();  // also stops the server

private:
    void Run();
    bool WaitForClient() const;

    RSocket system;  // keeps the socket library of Windows initialized
    std::vector<Reply> replies;
    std::vector<std::string> requests;
    std::atomic<bool> stopping = false;
    intptr_t listener;
    uint16_t port;
    std::thread thread;
};
