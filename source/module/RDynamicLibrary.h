#pragma once

#include <cstdint>

#include "foundation/RMemoryFunctions.h"
#include "foundation/RTaggedValue.h"
#include "foundation/texts/RString.h"
#include "platform/RLock.h"
#include "platform/RSystemLibrary.h"

class RModule;

// Libraries of the same maker that are loaded into one process share their memory functions and the lock of
// their events, and offer services by name. A library that loads another one first passes it this block:
struct RLibraryHandover {
    const RMemoryFunctions* memory;
    RSynchronizer* eventLock;
    RString libraryPath;
};
static_assert(sizeof(RLibraryHandover) == 32);

// Every such library exports this function. It returns the module object, which exists until the library is
// unloaded, or null if it fails.
extern "C" RModule* RLibraryDLLInitialize(const RLibraryHandover* handover) noexcept;

// Loads another such library and calls its services.
class RDynamicLibrary {
public:
    explicit RDynamicLibrary(const RString& libraryPath);

    void CheckLoaded() const;  // throws if the system could not load the library

    // Returns -1 if the library doesn't have this service. Throws if it offers no services at all.
    int64_t CallService(const RString& service, RTaggedValueBlock arguments = {}) const;

private:
    const RSystemLibrary library;
    RModule* module = nullptr;
};
