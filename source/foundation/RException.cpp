#include "foundation/RException.h"

#include "foundation/texts/RFormatter.h"

void (*RExceptionListener)(const RString& report) = nullptr;

void RReportException(const char* operation) noexcept {
    if (RExceptionListener) RExceptionListener(RFormat("SYSTEM EXCEPTION! {0}", operation));
}
