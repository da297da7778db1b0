#include "plugin/parameters/RParameterNotifier.h"

#include <limits>
#include <utility>

// Collects changes for this long, to show them together. The coarse clock of Windows can make it 30 ms.
constexpr int32_t pauseMilliseconds = 15;

RParameterNotifier::RParameterNotifier(const RHostParameters& hostParameters) : parameters(hostParameters) {
    news.Connect(this, &RParameterNotifier::ShowNews);
}

void RParameterNotifier::Start() {
    messenger.SetPriority(RThread::Priority::Lowest);
    messenger.Start();
    // Any value may have changed since the last Stop, so this shows all of them. It does so at once, because
    // otherwise the editor would repaint everything right after opening.
    shown.clear();
    ShowNews();
}

void RParameterNotifier::Stop() {
    messenger.Stop();
    news.ClearQueue();
}

int32_t RParameterNotifier::Messenger::Thread() {
    while (Rest(-1) && Rest(pauseMilliseconds))
        notifier.news.Post({});
    return 0;
}

void RParameterNotifier::ShowNews() {
    hasNews.exchange(false);  // must come first, so that later values count as news
    constexpr double unknown = std::numeric_limits<double>::quiet_NaN();  // NaN differs from all values
    shown.resize(static_cast<size_t>(parameters.Count()), unknown);
    auto shownValue = shown.begin();
    bool isAnyNew = false;
    for (const std::unique_ptr<RAutomationAdapter>& adapter : parameters.GetAdapters()) {
        bool isNew = false;
        for (int32_t index = 0; index < adapter->GetParameterCount(); ++index) {
            const double value = adapter->GetShown(index);
            isNew |= std::exchange(*shownValue++, value) != value;
        }
        if (isNew) adapter->changed.Fire({adapter.get()});
        isAnyNew |= isNew;
    }
    if (isAnyNew) changed.Fire({this});
}
