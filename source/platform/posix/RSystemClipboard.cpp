#include "platform/RSystemClipboard.h"

#include <algorithm>
#include <mutex>
#include <vector>

// A clipboard within this process only, which is enough to test its callers in the native build.
namespace {

struct Clipboard {
    std::mutex lock;
    std::vector<std::u16string> formats;
    int32_t format = 0;
    std::string bytes;
};

Clipboard& GetClipboard() {
    static Clipboard clipboard;
    return clipboard;
}

}  // namespace

int32_t RSystemClipboard::RegisterFormat(const std::u16string& name) {
    constexpr int32_t firstNumber = 0xC000;
    Clipboard& clipboard = GetClipboard();
    const std::lock_guard guard(clipboard.lock);
    const auto found = std::find(clipboard.formats.begin(), clipboard.formats.end(), name);
    const auto index = static_cast<int32_t>(found - clipboard.formats.begin());
    if (found == clipboard.formats.end()) clipboard.formats.push_back(name);
    return firstNumber + index;
}

RSystemClipboard::Result RSystemClipboard::Set(int32_t format, const std::string& bytes) {
    Clipboard& clipboard = GetClipboard();
    const std::lock_guard guard(clipboard.lock);
    clipboard.format = format;
    clipboard.bytes = bytes;
    return Result::Done;
}

RSystemClipboard::Result RSystemClipboard::Get(int32_t format, std::string& bytes) {
    Clipboard& clipboard = GetClipboard();
    const std::lock_guard guard(clipboard.lock);
    if (clipboard.format != format || clipboard.bytes.empty()) return Result::NoData;
    bytes = clipboard.bytes;
    return Result::Done;
}
