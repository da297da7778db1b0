#include "foundation/RException.h"

#include "foundation/RFormatter.h"
#include "platform/RSystemError.h"

RString RGetLastErrorText() {
    const std::u16string text = RGetSystemErrorText();
    return text.empty() ? RString("No error description available.") : RString::FromWideText(text);
}

void (*RExceptionListener)(const RString& report) = nullptr;

void RReportException(const char* operation) noexcept {
    if (RExceptionListener) RExceptionListener(RFormat("SYSTEM EXCEPTION! {0}", operation));
}
