#pragma once

#include <vector>

#include "foundation/RObject.h"

class RCallbackBase;

// Base class for objects whose member functions handle events. The destructor disconnects the object from all
// events, even in the middle of a notification. Destroy it on the thread on which its handlers run.
class REventTarget : public RObject {
public:
    REventTarget() = default;
    ~REventTarget() override;
    REventTarget(const REventTarget&) = delete;
    REventTarget& operator=(const REventTarget&) = delete;

private:
    friend RCallbackBase;

    std::vector<RCallbackBase*> connections;  // each callback once, however many handlers it has here
};
