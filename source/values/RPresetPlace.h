#pragma once

#include "values/RStoreContext.h"

// Which of its presets an object has. It keeps that with its settings, for its preset manager.
struct RPresetPlace {
    int32_t index = 0;  // among all presets of the file, as that was
    int64_t key = 0;    // of its folders and its name: RGetPresetKey. 0: old versions kept the index only
    int64_t settingsKey = 0;  // of what it holds, which finds it under another name: RGetSettingsKey
    bool isOfSong = false;    // else there is none until one is loaded

    void Store(const RStoreContext& context) {
        const RString indexName = "CurrentPresetIndex";
        if (!context.saving && !context.item->FindAttribute(indexName)) return;
        if (!context.saving) RWriteField(isOfSong, true);
        context.Store(indexName, index);
        context.Store("CurrentPresetKey", key, 0);
        context.Store("CurrentPresetSettingsKey", settingsKey, 0);
    }
};
