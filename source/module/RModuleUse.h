#pragma once

class RModule;

// Keeps the RModule alive. The first RModuleUse creates it and the last one destroys it, for all plug-in
// formats and on any thread.
//
//     const RModuleUse module;
class RModuleUse {
public:
    RModuleUse();  // throws if the RModule can't be created
    ~RModuleUse();
    RModuleUse(const RModuleUse&) = delete;
    RModuleUse& operator=(const RModuleUse&) = delete;
};

// Returns the module, or null if there is no RModuleUse. Only for code that runs while one exists.
RModule* RGetModule() noexcept;

// Destroys the module while the system unloads the library. Remaining users can't run any more.
void RDestroyModuleInstance() noexcept;
