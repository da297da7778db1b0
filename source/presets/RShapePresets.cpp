#include "presets/RShapePresets.h"

#include <utility>

#include "foundation/threads/RSynchronizerLock.h"

RPresetManager RMakeShapePresets(RSignalGenerator& generator) {
    return RPresetManager("RSignalGenerator", {.load = [&](RXMLItem& settings) { generator.Load(settings); },
                                               .save = [&](RXMLItem& settings) { generator.Save(settings); },
                                               .currentPresetIndex = &generator.currentPresetIndex});
}

RPresetManager RMakeShapePresets(RStepSequence& steps, RSynchronizer* lock, std::function<void()> onLoaded) {
    const auto load = [&steps, lock, onLoaded = std::move(onLoaded)](RXMLItem& settings) {
        const auto loadInto = [&](RStepSequence& target) {
            target.StorePreset(RStoreContext::Load(settings), true);
        };
        RStepSequence attempt = steps;  // tries a copy first, so that a damaged preset changes nothing
        loadInto(attempt);
        {
            const RSynchronizerLock guard(lock);
            loadInto(steps);
        }
        onLoaded();
    };
    return RPresetManager("RStepSequence", {.load = load, .save = [&steps](RXMLItem& settings) {
                                                steps.StorePreset(RStoreContext::Save(settings), true);
                                            }});
}
