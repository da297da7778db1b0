#include "presets/RShapePresets.h"

#include <utility>

#include "foundation/threads/RSynchronizerLock.h"

namespace {

// `store` carries a shape from or to an item. It works on a copy: the sound may wait for the lock.
template <class Shape, class Store>
RPresetManager Make(const RString& name, Shape& shape, RSynchronizer* lock, std::function<void()> onLoaded,
                    Store store) {
    const auto copyShape = [&shape, lock] {
        const RSynchronizerLock guard(lock);
        return shape;
    };
    RPresetManager::Target target;
    target.load = [=, &shape, onLoaded = std::move(onLoaded)](RXMLItem& settings) {
        Shape loaded = copyShape();
        store(loaded, RStoreContext{false, &settings});
        {
            const RSynchronizerLock guard(lock);
            std::swap(shape, loaded);
        }
        onLoaded();
    };
    target.save = [=](RXMLItem& settings) {
        Shape present = copyShape();
        store(present, RStoreContext{true, &settings});
    };
    return RPresetManager(name, std::move(target));
}

}  // namespace

RPresetManager RMakeShapePresets(RSignalGenerator& generator) {
    return RPresetManager("RSignalGenerator", {.load = [&](RXMLItem& settings) { generator.Load(settings); },
                                               .save = [&](RXMLItem& settings) { generator.Save(settings); },
                                               .presetIndex = &generator.currentPresetIndex});
}

RPresetManager RMakeShapePresets(REnvelope& envelope, RSynchronizer* lock, std::function<void()> onLoaded) {
    return Make("renvelope", envelope, lock, std::move(onLoaded),
                [](REnvelope& shape, const RStoreContext& context) {
                    shape.Store(context);
                    if (!context.saving) return;
                    // For the pictures in the list of presets.
                    context.item->SetAttributeDouble("minx", shape.minX);
                    context.item->SetAttributeDouble("maxx", shape.maxX);
                    context.item->SetAttributeDouble("miny", shape.minY);
                    context.item->SetAttributeDouble("maxy", shape.maxY);
                });
}

RPresetManager RMakeShapePresets(RStepSequence& steps, RSynchronizer* lock, std::function<void()> onLoaded) {
    return Make("RStepSequence", steps, lock, std::move(onLoaded),
                [](RStepSequence& shape, const RStoreContext& context) { shape.StorePreset(context, true); });
}
