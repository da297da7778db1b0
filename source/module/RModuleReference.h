#pragma once

class RModule;

// Keeps the RModule alive. The first RModuleReference creates it and the last one destroys it, for all
// plug-in formats and on any thread.
//
//     const RModuleReference module;
class RModuleReference {
public:
    RModuleReference();  // throws if the RModule can't be created
    ~RModuleReference();
    RModuleReference(const RModuleReference&) = delete;
    RModuleReference& operator=(const RModuleReference&) = delete;
};

// Returns the module, or null if there is no RModuleReference. Only for code that runs while one exists.
RModule* RGetModule() noexcept;

// Destroys the module while the system unloads the library. Remaining users can't run any more.
void RDestroyModuleInstance() noexcept;
