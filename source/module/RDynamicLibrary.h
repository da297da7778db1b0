#pragma once

#include <cstdint>

#include "foundation/RMemoryFunctions.h"
#include "foundation/RTaggedValue.h"
#include "foundation/texts/RString.h"
#include "platform/RLock.h"
#include "platform/RSystemLibrary.h"

class RModule;

// Libraries of the maker's that work side by side in one process share their memory functions and the lock of
// their events, and offer services by name. Whoever loads one hands it this block first:
struct RLibraryHandover {
    const RMemoryFunctions* memory;
    RSynchronizer* eventLock;
    RString libraryPath;
};
static_assert(sizeof(RLibraryHandover) == 32);

// What each of them exports for that. It gives its module object, which stays until the library is unloaded;
// null when it fails.
extern "C" RModule* RLibraryDLLInitialize(const RLibraryHandover* handover) noexcept;

// Another such library, loaded by this one.
class RDynamicLibrary {
public:
    explicit RDynamicLibrary(const RString& libraryPath);

    void CheckLoaded() const;  // throws when the system could not load it

    // -1 when it has no such service. Throws when it offers none at all.
    int64_t CallService(const RString& service, RTaggedValueBlock arguments = {}) const;

private:
    const RSystemLibrary library;
    RModule* module = nullptr;
};
