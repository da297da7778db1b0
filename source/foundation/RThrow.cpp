#include "foundation/RThrow.h"

#include "platform/RSystemError.h"

RString RGetLastErrorText() {
    const std::u16string text = RGetSystemErrorText();
    return text.empty() ? RString("No error description available.") : RString::FromWideText(text);
}

void RThrowInvalidContents(const RString& detail) {
    throw RException(RTranslate("Invalid file contents. ") + RTranslate(detail), RException::InvalidData);
}

void RThrowNotImplemented(const RString& service) {
    RThrow(RException::NotImplemented, "Service \"{0}\" is not implemented.", service);
}
