#include "adapter/RPreviousNextPresetController.h"

#include <utility>

#include "modulators/RMIDIControllers.h"

namespace {

constexpr double lowerThird = 1.0 / 3;
constexpr double upperThird = 2.0 / 3;

}  // namespace

RPreviousNextPresetController::Trigger RPreviousNextPresetController::MakeTrigger(const RString& direction,
                                                                                  int32_t step) {
    return {{.name = "Preset trigger - " + direction,
             .value = RParameterValue::MakeFloat(0, 1, 0),
             .isRandomizable = false,
             .compatibilityOrder = 73},
            step};
}

int32_t RPreviousNextPresetController::ProcessController(int32_t eventChannel, int32_t eventController,
                                                         double value) noexcept {
    if (!Accepts(eventChannel) || controller != eventController) return 0;
    const double before = std::exchange(lastValue, value);
    if (before >= lowerThird && value < lowerThird) return -1;
    return before < upperThird && value >= upperThird;
}

int32_t RPreviousNextPresetController::ProcessNote(int32_t eventChannel, bool isOn) const noexcept {
    return Accepts(eventChannel) && (controller == AnyNote || (controller == NoteOn && isOn));
}

int32_t RPreviousNextPresetController::ProcessTriggers() noexcept {
    int32_t steps = 0;
    for (Trigger& trigger : triggers) {
        const double value = trigger.parameter.GetValue();
        if (std::exchange(trigger.lastValue, value) < upperThird && value >= upperThird)
            steps += trigger.step;
    }
    return steps;
}

void RPreviousNextPresetController::Store(const RStoreContext& context) {
    const RStoreContext subContext = context.GetSubItem("PreviousNextPresetController");
    subContext.Store("Enabled", isEnabled, false);
    subContext.Store("Controller", controller, 0);
    subContext.Store("Channel", channel, 0);
}
