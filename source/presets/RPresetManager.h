#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "foundation/events/REvent.h"
#include "presets/RPresetMixture.h"
#include "presets/RPresetStore.h"
#include "values/RPresetPlace.h"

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
        // For presets that have pictures in place of names: which of them are for this object.
        std::function<bool(const RXMLItem& settings)> fits = {};
        // For one that stores it with its settings itself.
        RPresetPlace* currentPreset = nullptr;
        bool isExchanged = false;  // with other users, by RPresetExchange
    };
    RPresetManager(const RString& name, Target presetTarget) : store(name), target(std::move(presetTarget)) {}
    ~RPresetManager() override { ends.Fire({this}); }
    RPresetManager(const RPresetManager&) = delete;
    RPresetManager& operator=(const RPresetManager&) = delete;

    const RPresetStore& GetStore() const noexcept { return store; }
    bool IsExchanged() const noexcept { return target.isExchanged; }

    // The place of the present preset in RCollectPresets of the whole file; somewhere else when others have
    // changed that. The object keeps it with its settings.
    int32_t GetCurrentPresetIndex() const { return RReadField(current->index); }
    void StoreCurrentPresetIndex(const RStoreContext& context) { current->Store(context); }
    // The present preset in a file that the store has read; null: it isn't there any more.
    const RXMLItem* FindCurrentPreset(const RXMLItem& file) const;
    void SetCurrentPreset(const RPresetPlace& place);

    // Whether the user sees it in the list of presets. Those that he doesn't see are neither stepped to nor
    // chosen by chance, nor are they in a mixture.
    bool IsListed(const RXMLItem& preset) const;

    // False when there are no presets, or none that can be read. A damaged preset throws; stepping passes it
    // over and throws when all are. Where the present preset is gone, stepping goes on from its neighbours;
    // before any was loaded, it begins with the first or the last one.
    bool LoadPresetByOffset(int32_t offset);  // goes round
    bool LoadRandomPreset();
    // One of a file that the store has read. Stepping goes on from there, or else from where it was.
    void LoadPreset(const RXMLItem& preset, bool goesThere = true);
    // Gives the weight of the mixture; 0 when there was nothing to mix.
    int32_t GenerateRandomSettingsFromPresets();
    // The same for those who load it themselves, with a lock held for more than that.
    RPresetMixture MixPresets() const;
    bool CanMix() const;  // there are two of them at least

    // Without a name, the new preset is one of those that have none.
    void AddCurrentAsPreset(const RString& name);
    // The same from a list of presets, for who can't wait: other programs may hold the file. It takes the
    // settings as they are, and gives the work that saves them, for any thread, even when the manager is
    // gone. The user goes on from what he has saved: the answer is for SetCurrentPreset. The folder or the
    // preset is one of a file that the store has read.
    using Item = std::shared_ptr<const RXMLItem>;
    using Saving = std::function<RPresetPlace()>;
    [[nodiscard]] Saving AddPreset(const Item& folder, const RString& name) const;
    [[nodiscard]] Saving ReplacePreset(const Item& preset) const;

    // For an editor, on the GUI thread: a preset has been loaded.
    REvent<ROnNotifyParams> presetLoaded;
    RCallback<ROnNotifyParams> ends;  // what shows them closes

private:
    std::shared_ptr<const RXMLItem> ReadOrNothing() const;
    RPresetFilter GetFilter() const {
        return [this](const RXMLItem& preset) { return IsListed(preset); };
    }
    RPresetPlace GetPlace() const {
        return {GetCurrentPresetIndex(), RReadField(current->key), RReadField(current->settingsKey),
                RReadField(current->isOfSong)};
    }
    void Apply(RXMLItem& settings, const RPresetPlace& place);
    RXMLItem Save(const RString& name) const;

    RPresetStore store;
    Target target;
    RPresetPlace ownPlace;
    RPresetPlace* const current = target.currentPreset ? target.currentPreset : &ownPlace;
};
