#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "foundation/events/REvent.h"
#include "presets/RPresetMixture.h"
#include "presets/RPresetStore.h"
#include "values/RStoreContext.h"

// Lets an object have presets: a plug-in, a band, a modulator, a drawn shape. It steps through them, loads
// any or a mixture of them, and keeps the object's present settings as a new one.
//
//     RPresetManager presets{"Varnelle", {.load = [this](RXMLItem& settings) { LoadSettings(settings); },
//                                         .save = [this](RXMLItem& settings) { SaveSettings(settings); }}};
//     presets.LoadPresetByOffset(1);
//
// On any thread but that of the sound, and without any lock: it reads the file anew each time.
class RPresetManager : public RObject {
public:
    // The object. It takes its locks itself, for as long as it changes, and throws when it can't load
    // settings.
    struct Target {
        std::function<void(RXMLItem& settings)> load;
        std::function<void(RXMLItem& settings)> save;
        // For one that keeps the place of its preset itself, as "CurrentPresetIndex" of its settings.
        int32_t* presetIndex = nullptr;
    };
    RPresetManager(const RString& name, Target presetTarget) : store(name), target(std::move(presetTarget)) {}
    RPresetManager(const RPresetManager&) = delete;
    RPresetManager& operator=(const RPresetManager&) = delete;

    const RPresetStore& GetStore() const noexcept { return store; }

    // The place of the present preset in RCollectPresets of the whole file; somewhere else when others have
    // changed that. The object keeps it with its settings.
    int32_t GetCurrentPresetIndex() const { return RReadField(*currentIndex); }
    void StoreCurrentPresetIndex(const RStoreContext& context);

    // False when there are no presets, or none that can be read. A damaged preset throws; stepping passes it
    // over and throws when all are.
    bool LoadPresetByOffset(int32_t offset);  // goes round
    bool LoadRandomPreset();
    // One of a file that the store has read. Stepping goes on from there, or else from where it was.
    void LoadPreset(const RXMLItem& preset, bool goesThere = true);
    // Gives the weight of the mixture; 0 when there was nothing to mix.
    int32_t GenerateRandomSettingsFromPresets();
    // The same for those who load it themselves, with a lock held for more than that.
    RPresetMixture MixPresets() const;

    // These save. Without a name the preset is one of those that have none.
    void AddCurrentAsPreset(const RString& name);
    // The same from a list of presets, where the user goes on from what he has just saved: that is the
    // present preset now. The folder or the preset is one of a file that the store has read.
    void AddPreset(const RXMLItem& folder, const RString& name);
    void ReplacePreset(const RXMLItem& preset);

    // For an editor, on the GUI thread: a preset has been loaded.
    REvent<ROnNotifyParams> presetLoaded;
    REvent<ROnNotifyParams> presetsChanged;  // by the user, who may have none any more, or the first ones

private:
    std::shared_ptr<const RXMLItem> ReadOrNothing() const;
    void Load(const RXMLItem& preset, int32_t index);
    void Apply(RXMLItem& settings, int32_t index);
    RXMLItem Save(const RString& name) const;

    RPresetStore store;
    Target target;
    int32_t ownIndex = 0;
    int32_t* const currentIndex = target.presetIndex ? target.presetIndex : &ownIndex;
};
