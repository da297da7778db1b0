#pragma once

#include <cstdint>
#include <vector>

#include "foundation/texts/RString.h"
#include "values/RStoreContext.h"

// A short list of complete settings, which a simple editor offers in place of all controls. It comes from a
// file beside the user's presets; without that file, the list is empty.
class RActivePresets {
public:
    // Reads the file "<product>presets.active".
    void Load(const RString& productName);

    int32_t Count() const noexcept { return static_cast<int32_t>(presets.size()); }
    const RString& GetName(int32_t preset) const { return presets[static_cast<size_t>(preset)].name; }
    RXMLItem GetSettings(int32_t preset) const;  // throws when they are damaged

    // Stores this within the plug-in's settings. If it is missing there, loading shows the whole editor.
    void Store(const RStoreContext& context);

    int32_t current = 0;
    bool isWholeEditorShown = false;

private:
    struct Preset {
        RString name;
        RString settings;  // a packed document
    };
    std::vector<Preset> presets;
};
