#pragma once

#include <string>

#include "presets/RPresetItems.h"
#include "presets/RPresetManager.h"
#include "streams/TestDisk.h"
#include "streams/xml/Parse.h"

// Returns the names of all presets, in order.
inline std::string Names(const RXMLItem& presets) {
    std::string names;
    for (const RXMLItem* const preset : RCollectPresets(presets))
        names += (names.empty() ? "" : " ") + preset->GetAttribute("name", "-").ConvertToUTF8();
    return names;
}

inline RXMLItem* FindPreset(const RXMLItem& presets, const RString& name) {
    for (RXMLItem* const preset : RCollectPresets(presets))
        if (preset->GetAttribute("name") == name) return preset;
    return nullptr;
}

// An object with presets, whose settings are a single text.
class Tunable {
public:
    RString tune = "new";
    RPresetManager presets{"Test",
                           {.load =
                                [this](RXMLItem& settings) {
                                    tune = settings.GetRequiredAttribute("Tune");
                                    presets.StoreCurrentPresetIndex(RStoreContext::Load(settings));
                                },
                            .save =
                                [this](RXMLItem& settings) {
                                    settings.SetAttribute("Tune", tune);
                                    presets.StoreCurrentPresetIndex(RStoreContext::Save(settings));
                                },
                            .isExchanged = true}};

    void Keep(const RString& newTune) {
        tune = newTune;
        presets.AddCurrentAsPreset(newTune);
    }
};
