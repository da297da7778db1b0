#include "plugin/parameters/RParameterDisplay.h"

#include <limits>
#include <utility>

// Changes that come close together are shown together. The clock of Windows can make 30 of this.
constexpr int32_t pauseMilliseconds = 15;

RParameterDisplay::RParameterDisplay(const RHostParameters& hostParameters) : parameters(hostParameters) {
    news.Connect(this, &RParameterDisplay::ShowNews);
}

void RParameterDisplay::Start() {
    messenger.SetPriority(RThread::Priority::Lowest);
    messenger.Start();
    // Whatever was set while nobody looked. It is shown at once, or the editor would paint all of it again as
    // soon as it is open.
    shown.clear();
    ShowNews();
}

void RParameterDisplay::Stop() {
    messenger.Stop();
    news.ClearQueue();
}

int32_t RParameterDisplay::Messenger::Thread() {
    while (Rest(-1) && Rest(pauseMilliseconds))
        display.news.Post({});
    return 0;
}

void RParameterDisplay::ShowNews() {
    hasNews.exchange(false);  // first: what is set from here on is news again
    constexpr double unknown = std::numeric_limits<double>::quiet_NaN();  // differs from all values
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
