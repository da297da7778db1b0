#include "gui/system/RExceptionReporter.h"

#include <algorithm>

#include "foundation/texts/RTranslate.h"
#include "gui/system/RWindows.h"

void RExceptionReporter::Report(const RString& reason, bool isUserAction) {
    if (!RWindows::Exist()) return;
    RWindows::Get().exceptionReporter.Add(
        reason.IsEmpty() ? RTranslate("Something unexpected has gone wrong.") : reason, isUserAction);
}

void RExceptionReporter::Add(const RString& reason, bool isUserAction) {
    constexpr size_t maximalBackgroundFailures = 4;
    if (!isUserAction) {
        if (backgroundFailures.size() == maximalBackgroundFailures) return;
        if (std::find(backgroundFailures.begin(), backgroundFailures.end(), reason) !=
            backgroundFailures.end())
            return;
        backgroundFailures.push_back(reason);
    }
    reported.Post({{this}, reason});
    RWindows::GetSystem().WakeUp();
}

void RExceptionReporter::Show(const ROnStringParams& reason) const {
    if (const auto showNow = show) RGuard("RExceptionReporter", [&] { showNow(reason.text); });
}
