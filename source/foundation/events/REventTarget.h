#pragma once

#include <vector>

#include "foundation/RObject.h"

class RCallbackBase;

// An object whose member functions handle events. When it dies, every event forgets it, also in the middle
// of a notification. Destroy it on the thread on which its handlers run.
class REventTarget : public RObject {
public:
    REventTarget() = default;
    ~REventTarget() override;
    REventTarget(const REventTarget&) = delete;
    REventTarget& operator=(const REventTarget&) = delete;

private:
    friend RCallbackBase;

    std::vector<RCallbackBase*> connections;  // each once, however many handlers it holds here
};
