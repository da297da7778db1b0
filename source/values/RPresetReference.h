#pragma once

#include "values/RStoreContext.h"

// The preset that an object was loaded from, stored with the object's settings for its preset manager.
struct RPresetReference {
    int32_t index = 0;        // among all presets of the file, when the preset was loaded
    int64_t key = 0;          // RGetPresetKey: identifies folders and name; 0: none, or from an old version
    int64_t settingsKey = 0;  // RGetSettingsKey: finds the preset if it was renamed or moved
    bool isRestored = false;  // loaded with a song; if not, the key 0 means that no preset was loaded yet

    void Store(const RStoreContext& context) {
        const RString indexName = "CurrentPresetIndex";
        if (!context.saving && !context.item->FindAttribute(indexName)) return;
        if (!context.saving) RWriteField(isRestored, true);
        context.Store(indexName, index);
        context.Store("CurrentPresetKey", key, 0);
        context.Store("CurrentPresetSettingsKey", settingsKey, 0);
    }
};
