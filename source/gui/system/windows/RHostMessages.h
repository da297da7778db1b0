#pragma once

#include <vector>

struct tagMSG;

// The host's messages that come up while a loop of ours runs, and that only its own loop can handle. They go
// back to it when ours is over.
class RHostMessages {
public:
    RHostMessages() = default;
    ~RHostMessages();
    RHostMessages(const RHostMessages&) = delete;
    RHostMessages& operator=(const RHostMessages&) = delete;

    bool Keep(const tagMSG& message);  // false when it is for a window
    bool ShallQuit() const noexcept { return shallQuit; }

private:
    std::vector<tagMSG> kept;
    bool shallQuit = false;
};
