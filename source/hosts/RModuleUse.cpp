#include "hosts/RModuleUse.h"

#include <cstdint>

#include "foundation/RSynchronizerLock.h"
#include "module/RModule.h"
#include "platform/RLock.h"

namespace {

// Never deleted: hosts may end with plug-ins alive.
struct Users {
    RLock lock;
    int32_t count = 0;
};

Users& GetUsers() {
    static Users& users = *new Users;
    return users;
}

}  // namespace

RModuleUse::RModuleUse() {
    Users& users = GetUsers();
    const RSynchronizerLock guard(users.lock);
    if (users.count == 0) REnsureModuleInstance();
    ++users.count;
}

RModuleUse::~RModuleUse() {
    Users& users = GetUsers();
    const RSynchronizerLock guard(users.lock);
    if (--users.count == 0) RDestroyModuleInstance();
}
