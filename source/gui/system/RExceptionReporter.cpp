#include "gui/system/RExceptionReporter.h"

#include <algorithm>

#include "foundation/texts/RTranslate.h"
#include "gui/system/RWindows.h"

void RExceptionReporter::Report(const RString& reason, bool isByUser) {
    if (!RWindows::Exist()) return;
    RWindows::Get().exceptionReporter.Add(
        reason.IsEmpty() ? RTranslate("Something unexpected has gone wrong.") : reason, isByUser);
}

void RExceptionReporter::Add(const RString& reason, bool isByUser) {
    constexpr size_t mostRepeating = 4;
    if (!isByUser) {
        if (repeating.size() == mostRepeating) return;
        if (std::find(repeating.begin(), repeating.end(), reason) != repeating.end()) return;
        repeating.push_back(reason);
    }
    reported.Post({{this}, reason});
    RWindows::GetSystem().WakeUp();
}

void RExceptionReporter::Show(const ROnStringParams& reason) const {
    if (const auto showNow = show) RGuard("RExceptionReporter", [&] { showNow(reason.text); });
}
