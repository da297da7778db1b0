#pragma once

#include <array>
#include <cstdint>

#include "plugin/effects/RPluginParameter.h"
#include "plugin/midi/RMIDIProcessorBase.h"
#include "values/RStoreContext.h"

// Steps through the presets on stage: with a MIDI controller of the user's choice, or two parameters that the
// host moves up. The Process functions return how many presets to advance: -1, 0 or 1. For the audio thread.
class RPreviousNextPresetController {
public:
    // When a controller falls into the lower third of its range, it selects the previous preset; when it
    // rises into the upper third, the next one. `eventController` can also be a RMIDIMessage. Values range
    // from 0 to 1, and channels count from 0.
    int32_t ProcessController(int32_t eventChannel, int32_t eventController, double value) noexcept;
    // Notes always select the next preset.
    int32_t ProcessNote(int32_t eventChannel, bool isOn) const noexcept;
    // Call before each block.
    int32_t ProcessTriggers() noexcept;

    void Store(const RStoreContext& context);

    RAtomicValue<bool> isEnabled = false;
    RAtomicValue<int32_t> controller = 0;  // or a RMIDIMessage
    RAtomicValue<int32_t> channel = 0;     // from 1; 0: any

    struct Trigger {
        RPluginParameter parameter;
        int32_t step;
        double lastValue = 0;
    };
    std::array<Trigger, 2> triggers{MakeTrigger("previous", -1), MakeTrigger("next", 1)};

private:
    static Trigger MakeTrigger(const RString& direction, int32_t step);
    bool Accepts(int32_t eventChannel) const noexcept {
        return isEnabled && (channel == 0 || RMIDIProcessorBase::MatchesChannel(eventChannel, channel - 1));
    }

    double lastValue = 0.5;
};
