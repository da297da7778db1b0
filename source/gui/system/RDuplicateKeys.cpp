#include "gui/system/RDuplicateKeys.h"

#include <algorithm>
#include <array>

#include "platform/RClock.h"

namespace {

struct NotedKey {
    RSystemEvent::Type type = RSystemEvent::MouseMove;
    int32_t keyCode = 0;
    char16_t character = 0;
    int64_t end = 0;  // the auto-repeat of a held key comes later than that
};

std::array<NotedKey, 8> recentKeys;  // a key can have three events: press, character and release
size_t next = 0;

}  // namespace

void RDuplicateKeys::Note(const RSystemEvent& key) {
    constexpr int32_t timeoutMilliseconds = 20;
    recentKeys[next] = {key.type, key.keyCode, key.character,
                        RClock::GetMilliseconds() + timeoutMilliseconds};
    next = (next + 1) % recentKeys.size();
}

bool RDuplicateKeys::IsDuplicate(const RSystemEvent& key) {
    const auto same = std::find_if(recentKeys.begin(), recentKeys.end(), [&](const NotedKey& noted) {
        return noted.type == key.type && noted.keyCode == key.keyCode && noted.character == key.character &&
               noted.end >= RClock::GetMilliseconds();
    });
    if (same == recentKeys.end()) return false;
    *same = {};
    return true;
}

void RDuplicateKeys::Forget() {
    recentKeys = {};
}
