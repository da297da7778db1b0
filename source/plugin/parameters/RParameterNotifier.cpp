#include "plugin/parameters/RParameterNotifier.h"

#include <limits>
#include <utility>

// Collects changes for this long, to show them together. The coarse clock of Windows can make it 30 ms.
constexpr int32_t pauseMilliseconds = 15;

RParameterNotifier::RParameterNotifier(const RHostParameters& hostParameters) : parameters(hostParameters) {
    update.Connect(this, &RParameterNotifier::ShowChanges);
}

void RParameterNotifier::Start() {
    messenger.SetPriority(RThread::Priority::Lowest);
    messenger.Start();
    // Any value may have changed since the last Stop, so this shows all of them. It does so at once, because
    // otherwise the editor would repaint everything right after opening.
    shownValues.clear();
    ShowChanges();
}

void RParameterNotifier::Stop() {
    messenger.Stop();
    update.ClearQueue();
}

int32_t RParameterNotifier::Messenger::Thread() {
    while (Rest(-1) && Rest(pauseMilliseconds))
        notifier.update.Post({});
    return 0;
}

void RParameterNotifier::ShowChanges() {
    hasChanges.exchange(false);  // must come first, so that later values count as changes
    constexpr double unknown = std::numeric_limits<double>::quiet_NaN();  // NaN differs from all values
    shownValues.resize(static_cast<size_t>(parameters.Count()), unknown);
    auto shownValue = shownValues.begin();
    bool hasNewValues = false;
    for (const std::unique_ptr<RAutomationAdapter>& adapter : parameters.GetAdapters()) {
        bool isNew = false;
        for (int32_t index = 0; index < adapter->GetParameterCount(); ++index) {
            const double value = adapter->GetCurrent(index);
            isNew |= std::exchange(*shownValue++, value) != value;
        }
        if (isNew) adapter->changed.Fire({adapter.get()});
        hasNewValues |= isNew;
    }
    if (hasNewValues) changed.Fire({this});
}
