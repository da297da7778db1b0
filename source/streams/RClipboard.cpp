#include "streams/RClipboard.h"

#include "foundation/RException.h"
#include "foundation/RTranslate.h"
#include "platform/RSystemClipboard.h"

using Result = RSystemClipboard::Result;

static void Check(Result result, const char* notOpened) {
    if (result == Result::Done) return;
    const RString reason = RGetLastErrorText();
    const char* const text = result == Result::NotOpened  ? notOpened
                             : result == Result::NoData   ? "No data present in clipboard. "
                             : result == Result::NoMemory ? "System memory error occured. "
                                                          : "Error accessing clipboard. ";
    throw RException(RTranslate(RString::FromStaticText(text)) + reason);
}

int32_t RRegisterClipboardFormat(const RString& name) {
    return RSystemClipboard::RegisterFormat(name.ToWide());
}

void RSetClipboardData(int32_t format, const RSharedBuffer& bytes) {
    if (!bytes->empty()) Check(RSystemClipboard::Set(format, *bytes), "Error opening system clipboard. ");
}

RSharedBuffer RGetClipboardData(int32_t format) {
    std::string bytes;
    Check(RSystemClipboard::Get(format, bytes), "Error accessing clipboard. ");
    return std::make_shared<const std::string>(std::move(bytes));
}
