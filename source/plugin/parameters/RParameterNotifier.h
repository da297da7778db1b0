#pragma once

#include <atomic>
#include <cstdint>
#include <vector>

#include "foundation/events/REvent.h"
#include "foundation/threads/RThread.h"
#include "plugin/parameters/RHostParameters.h"

// Keeps the editor up to date with the parameters, whatever changes them: automation, modulators, other
// controls. Between Start and Stop, an adapter with new values fires its `changed` on the GUI thread within
// 50 ms, provided that this thread processes its events every 10 ms. Without new values nothing runs.
class RParameterNotifier final : public REventTarget {
public:
    explicit RParameterNotifier(const RHostParameters& hostParameters);
    ~RParameterNotifier() override { Stop(); }

    // Call on the GUI thread when the editor opens and when it closes. Stop must come before anything that
    // the adapters use is deleted.
    void Start();
    void Stop();

    // Call after setting a value, on any thread. Neither waits nor allocates.
    void MarkChanged() noexcept {
        if (!hasChanges.exchange(true)) messenger.Wake();
    }
    // A cheaper MarkChanged for values that are set again in the next block. The GUI thread may just miss one
    // of them, which doesn't matter then.
    void MarkModulated() noexcept {
        if (!hasChanges.load(std::memory_order_relaxed)) MarkChanged();
    }

    // Fires for the values that have changed since the last call. Call it on the GUI thread before controls
    // read all values by themselves. Otherwise it would miss that a value returns to the one before.
    void ShowChanges();

    // Fired on the GUI thread after all adapters with new values: for windows that show many parameters.
    RCallback<ROnNotifyParams> changed;

private:
    class Messenger final : public RThread {
    public:
        explicit Messenger(RParameterNotifier& owner) : notifier(owner) {}
        ~Messenger() override { Stop(); }

    private:
        int32_t Thread() override;

        RParameterNotifier& notifier;
    };

    const RHostParameters& parameters;
    std::vector<double> shownValues;  // the values that the editor shows, by parameter index
    std::atomic<bool> hasChanges = false;
    REvent<ROnNotifyParams> update;
    Messenger messenger{*this};
};
