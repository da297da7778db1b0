#pragma once

#include <atomic>
#include <cstdint>
#include <vector>

#include "foundation/events/REvent.h"
#include "foundation/threads/RThread.h"
#include "plugin/parameters/RHostParameters.h"

// Keeps the editor in step with the parameters, whoever sets them: automation, modulators, other controls.
// While it is on, an adapter with new values fires its `changed` on the GUI thread within 50 ms, provided
// that the GUI thread runs its events every 10 ms. Without new values nothing runs.
class RParameterDisplay final : public REventTarget {
public:
    explicit RParameterDisplay(const RHostParameters& hostParameters);
    ~RParameterDisplay() override { Stop(); }

    // On the GUI thread, when the editor opens and when it closes. That is before anything behind the
    // adapters goes.
    void Start();
    void Stop();

    // On any thread, after a value was set. It neither waits nor allocates.
    void NoteChange() noexcept {
        if (!hasNews.exchange(true)) messenger.Wake();
    }
    // For values that are set again in the next block, so that it does no harm when the GUI thread just
    // misses one: it costs next to nothing.
    void NoteModulation() noexcept {
        if (!hasNews.load(std::memory_order_relaxed)) NoteChange();
    }

    // On the GUI thread, once after all adapters that had something new: for windows that show many of them.
    RCallback<ROnNotifyParams> changed;

private:
    class Messenger final : public RThread {
    public:
        explicit Messenger(RParameterDisplay& owner) : display(owner) {}
        ~Messenger() override { Stop(); }

    private:
        int32_t Thread() override;

        RParameterDisplay& display;
    };

    void ShowNews();

    const RHostParameters& parameters;
    std::vector<double> shown;  // the values that the editor has, by number
    std::atomic<bool> hasNews = false;
    REvent<ROnNotifyParams> news;
    Messenger messenger{*this};
};
