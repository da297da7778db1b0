#include "gui/system/RExceptionReporter.h"

#include "foundation/texts/RTranslate.h"
#include "gui/system/RWindows.h"

void RExceptionReporter::Report(const RString& reason) {
    if (!RWindows::Exist()) return;
    RExceptionReporter& reporter = RWindows::Get().exceptionReporter;
    reporter.reported.Post(
        {{&reporter}, reason.IsEmpty() ? RTranslate("Something unexpected has gone wrong.") : reason});
    RWindows::GetSystem().WakeUp();
}

void RExceptionReporter::Show(const ROnStringParams& reason) const {
    if (const auto showNow = show) RGuard("RExceptionReporter", [&] { showNow(reason.text); });
}
