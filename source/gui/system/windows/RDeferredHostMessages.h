#pragma once

#include <vector>

struct tagMSG;

// Keeps messages that arrive while a message loop of ours runs, but that only the host's own loop can handle.
// They are posted again when our loop has ended.
class RDeferredHostMessages {
public:
    RDeferredHostMessages() = default;
    ~RDeferredHostMessages();
    RDeferredHostMessages(const RDeferredHostMessages&) = delete;
    RDeferredHostMessages& operator=(const RDeferredHostMessages&) = delete;

    bool Defer(const tagMSG& message);  // returns false if our loop can dispatch the message
    bool ShouldQuit() const noexcept { return shouldQuit; }

private:
    std::vector<tagMSG> deferred;
    bool shouldQuit = false;
};
