#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "foundation/events/REvent.h"
#include "presets/RPresetMixture.h"
#include "presets/RPresetStore.h"
#include "values/RStoreContext.h"

// Manages the presets of an object: a plug-in, a band, a modulator, a drawn shape. Steps through them, loads
// one of them or a mixture, and saves the object's current settings as a new one.
//
//     RPresetManager presets{"Varnelle", {.load = [this](RXMLItem& settings) { LoadSettings(settings); },
//                                         .save = [this](RXMLItem& settings) { SaveSettings(settings); }}};
//     presets.LoadPresetByOffset(1);
//
// Call on any thread. Hold no lock, because most calls read the presets from their file.
class RPresetManager : public RObject {
public:
    // The object that has the presets. Its functions take their locks themselves, only while the object
    // changes. `load` throws if the settings can't be loaded.
    struct Target {
        std::function<void(RXMLItem& settings)> load;
        std::function<void(RXMLItem& settings)> save;
        // For an object that stores "CurrentPresetIndex" together with its settings.
        RAtomicValue<int32_t>* currentPresetIndex = nullptr;
        bool isExchanged = false;  // with other users, by RPresetExchange
    };
    RPresetManager(const RString& name, Target presetTarget) : store(name), target(std::move(presetTarget)) {}
    ~RPresetManager() override { destroyed.Fire({this}); }
    RPresetManager(const RPresetManager&) = delete;
    RPresetManager& operator=(const RPresetManager&) = delete;

    const RPresetStore& GetStore() const noexcept { return store; }
    bool IsExchanged() const noexcept { return target.isExchanged; }

    // The index of the current preset among all presets of the file (RCollectPresets). It is out of date if
    // others have changed the file. The object stores it with its settings.
    int32_t GetCurrentPresetIndex() const { return *currentIndex; }
    void SetCurrentPresetIndex(int32_t index) { *currentIndex = index; }
    void StoreCurrentPresetIndex(const RStoreContext& context) {
        context.Store("CurrentPresetIndex", *currentIndex);
    }

    // Return false if there are no presets, or the file can't be read. If a preset is damaged, they throw and
    // leave the object as it is.
    bool LoadPresetByOffset(int32_t offset);  // wraps around
    bool LoadRandomPreset();
    // Loads a preset from a file that the store has read. With `makesCurrent`, stepping continues from there.
    void LoadPreset(const RXMLItem& preset, bool makesCurrent = true);
    // Loads a mixture of presets. Returns its weight, or 0 if there was nothing to mix.
    int32_t GenerateRandomSettingsFromPresets();
    // Returns the mixture without loading it, for callers that load it together with other changes.
    RPresetMixture MixPresets() const;

    // The name may be empty: some presets have a picture instead.
    void AddCurrentAsPreset(const RString& name);
    // For lists of presets, which can't wait while other programs hold the file. These functions take the
    // settings as they are now, and return a function that saves them. It may run on any thread, even after
    // the manager has been deleted. Pass its result to SetCurrentPresetIndex, so that stepping continues from
    // the saved preset. `folder` and `preset` are items of a file that the store has read.
    using Item = std::shared_ptr<const RXMLItem>;
    using SaveFunction = std::function<int32_t()>;
    [[nodiscard]] SaveFunction AddPreset(const Item& folder, const RString& name) const;
    [[nodiscard]] SaveFunction ReplacePreset(const Item& preset) const;

    // Posted to the GUI thread, for editors, when a preset has been loaded, and after an exchange.
    REvent<ROnNotifyParams> presetLoaded;
    REvent<ROnNotifyParams> exchanged;
    RCallback<ROnNotifyParams> destroyed;  // windows that show the presets close then

private:
    std::shared_ptr<const RXMLItem> ReadOrEmpty() const;
    void Apply(RXMLItem& settings, int32_t index);
    RXMLItem Save(const RString& name) const;

    RPresetStore store;
    Target target;
    RAtomicValue<int32_t> ownIndex = 0;
    RAtomicValue<int32_t>* const currentIndex =
        target.currentPresetIndex ? target.currentPresetIndex : &ownIndex;
};
