#include "module/RModuleReference.h"

#include <atomic>

#include "module/RLinkedPackage.h"
#include "module/RModule.h"
#include "platform/RSystemLibrary.h"
#include "platform/RSystemThread.h"
#include "streams/RFile.h"

namespace {

// These variables have no destructors: when a process ends, other libraries of the host may delete their
// plug-ins after the static objects of this library have been destroyed.
constinit std::atomic_flag isChanging;  // guards the other two; set for some milliseconds at most
constinit std::atomic<RModule*> instance = nullptr;
constinit int32_t userCount = 0;

class ChangeGuard {
public:
    ChangeGuard() {
        while (isChanging.test_and_set())
            RSleep(1);
    }
    ~ChangeGuard() { isChanging.clear(); }
};

}  // namespace

RModuleReference::RModuleReference() {
    const ChangeGuard guard;
    if (!instance) {
        const RString path = RString::FromWideText(RSystemLibrary::GetOwnPath());
        instance = new RModule(RGetLinkedPackage(), RFile::MakeAbsolutePath(path));
    }
    ++userCount;
}

RModuleReference::~RModuleReference() {
    if (RSystemLibrary::isBeingUnloaded) return;
    const ChangeGuard guard;
    if (--userCount == 0) delete instance.exchange(nullptr);
}

RModule* RGetModule() noexcept {
    return instance;
}

void RDestroyModuleInstance() noexcept {
    delete instance.exchange(nullptr);
}
