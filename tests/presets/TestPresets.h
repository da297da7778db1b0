#pragma once

#include <algorithm>
#include <string>

#include "presets/RPresetItems.h"
#include "presets/RPresetManager.h"
#include "streams/RMemoryStream.h"
#include "streams/TestDisk.h"

// Parses a document written as text, with apostrophes in place of quotation marks.
inline RXMLItem Parse(std::string text) {
    std::replace(text.begin(), text.end(), '\'', '"');
    RMemoryStream document;
    document.AttachBuffer(text.data(), static_cast<int32_t>(text.size()));
    RXMLItem item;
    if (!item.LoadFromStream(document)) throw RException("An empty document.");
    return item;
}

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
