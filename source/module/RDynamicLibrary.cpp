#include "module/RDynamicLibrary.h"

#include <cstddef>
#include <new>

#include "foundation/RThrow.h"
#include "foundation/events/REventLockGuard.h"
#include "module/RModule.h"
#include "module/RModuleReference.h"

namespace {

// The library that loaded this one may call services at any time, so this RModuleReference is never
// destroyed.
void KeepModule() {
    alignas(RModuleReference) static std::byte storage[sizeof(RModuleReference)];
    [[maybe_unused]] static const RModuleReference* const reference = new (storage) RModuleReference;
}

}  // namespace

RModule* RLibraryDLLInitialize(const RLibraryHandover* handover) noexcept {
    RModule* module = nullptr;
    RGuard("RLibraryDLLInitialize", [&] {
        if (handover && handover->memory) RMemoryFunctions::shared = *handover->memory;
        if (handover && handover->eventLock) REventLockGuard::UseLock(*handover->eventLock);
        KeepModule();
        module = RGetModule();
    });
    return module;
}

RDynamicLibrary::RDynamicLibrary(const RString& libraryPath) : library(libraryPath.ToWide()) {
    using Initialize = RModule*(const RLibraryHandover*);
    auto* const initialize = reinterpret_cast<Initialize*>(library.Find("RLibraryDLLInitialize"));
    if (!initialize) return;
    const RLibraryHandover handover{&RMemoryFunctions::shared, &REventLockGuard::GetLock(), libraryPath};
    module = initialize(&handover);
    const RModule* const thisModule = RGetModule();
    if (module && thisModule && thisModule->windows)
        CallService("RWindowsConfiguration", {thisModule->windows.get()});
}

void RDynamicLibrary::CheckLoaded() const {
    if (!library.IsLoaded()) RThrow("Dynamic link library has not been loaded.");
}

int64_t RDynamicLibrary::CallService(const RString& service, RTaggedValueBlock arguments) const {
    CheckLoaded();
    if (!module) RThrow("The library does not support Talvore service access.");
    return module->CallService(service, arguments);
}
