#pragma once

class RModule;

// Keeps the module object alive. It is made for the first user and goes with the last one, whatever the
// format of their hosts and on whichever threads they come and go.
//
//     const RModuleUse module;
class RModuleUse {
public:
    RModuleUse();  // throws when the object can't be made
    ~RModuleUse();
    RModuleUse(const RModuleUse&) = delete;
    RModuleUse& operator=(const RModuleUse&) = delete;
};

// For all that belongs to a user. Null when there is none.
RModule* RGetModule() noexcept;

// While the system unloads the library: whoever still uses the object can't do so any more.
void RDestroyModuleInstance() noexcept;
