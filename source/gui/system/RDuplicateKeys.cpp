#include "gui/system/RDuplicateKeys.h"

#include <algorithm>
#include <array>

#include "platform/RClock.h"

namespace {

struct Brought {
    RSystemEvent::Type type = RSystemEvent::MouseMove;
    int32_t keyCode = 0;
    char16_t character = 0;
    int64_t end = 0;  // the auto-repeat of a held key comes later than that
};

std::array<Brought, 8> lastOnes;  // a key can have three events: press, character and release
size_t next = 0;

}  // namespace

void RDuplicateKeys::Note(const RSystemEvent& key) {
    constexpr int32_t timeoutMilliseconds = 20;
    lastOnes[next] = {key.type, key.keyCode, key.character, RClock::GetMilliseconds() + timeoutMilliseconds};
    next = (next + 1) % lastOnes.size();
}

bool RDuplicateKeys::IsDuplicate(const RSystemEvent& key) {
    const auto same = std::find_if(lastOnes.begin(), lastOnes.end(), [&](const Brought& brought) {
        return brought.type == key.type && brought.keyCode == key.keyCode &&
               brought.character == key.character && brought.end >= RClock::GetMilliseconds();
    });
    if (same == lastOnes.end()) return false;
    *same = {};
    return true;
}

void RDuplicateKeys::Forget() {
    lastOnes = {};
}
