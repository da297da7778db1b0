#include "streams/RClipboard.h"

#include <cstring>

#include "foundation/RThrow.h"
#include "platform/RSystemClipboard.h"

using Result = RSystemClipboard::Result;

static void Check(Result result, const RString& notOpened) {
    if (result == Result::Done) return;
    if (result == Result::NotOpened) RThrowSystemError(notOpened);
    if (result == Result::NoData) RThrow("No data present in clipboard.");  // the system sets no error then
    if (result == Result::NoMemory) RThrowSystemError("System memory error occurred.");
    RThrowSystemError("Error accessing clipboard.");
}

int32_t RRegisterClipboardFormat(const RString& name) {
    return RSystemClipboard::RegisterFormat(name.ToWide());
}

void RSetClipboardData(int32_t format, const RSharedBuffer& bytes) {
    if (!bytes->empty()) Check(RSystemClipboard::Set(format, *bytes), "Error opening system clipboard.");
}

RSharedBuffer RGetClipboardData(int32_t format) {
    std::string bytes;
    Check(RSystemClipboard::Get(format, bytes), "Error accessing clipboard.");
    return std::make_shared<const std::string>(std::move(bytes));
}

constexpr int32_t wideTextFormat = 13;
constexpr int32_t narrowTextFormat = 1;

void RSetClipboardText(const RString& text) {
    const std::u16string units = text.ToWide();
    const char* const bytes = reinterpret_cast<const char*>(units.c_str());
    const size_t byteCount = (units.size() + 1) * sizeof(char16_t);  // the format includes the final 0
    RSetClipboardData(wideTextFormat, std::make_shared<const std::string>(bytes, byteCount));
}

RString RGetClipboardText() {
    try {
        const RSharedBuffer bytes = RGetClipboardData(wideTextFormat);
        std::u16string units(bytes->size() / sizeof(char16_t), u'\0');
        std::memcpy(units.data(), bytes->data(), units.size() * sizeof(char16_t));
        return RString::FromWideText(units.c_str());
    } catch (const RException&) {
        return RString::FromCText(RGetClipboardData(narrowTextFormat)->c_str());
    }
}
