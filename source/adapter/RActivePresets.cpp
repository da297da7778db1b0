#include "adapter/RActivePresets.h"

#include "foundation/RException.h"
#include "presets/RPresetItems.h"
#include "streams/RFile.h"

void RActivePresets::Load(const RString& productName) {
    RXMLItem file;
    try {
        if (!file.LoadFromFile(
                RFile::CombinePath(RFile::GetSystemPath(RFile::UserData), productName + "presets.active")))
            return;
    } catch (const RException&) {
        return;  // usually there is no such file
    }
    const RString prefix = file.GetAttribute("NamePrefix");
    for (const auto& preset : file.GetSubItems())
        if (preset->GetName().EqualsNoCase("preset"))
            presets.push_back({prefix + preset->GetAttribute("Name"), preset->GetText()});
}

RXMLItem RActivePresets::GetSettings(int32_t preset) const {
    return RUnpackDocument(presets[static_cast<size_t>(preset)].settings);
}

void RActivePresets::Store(const RStoreContext& context) {
    if (!context.saving && !context.item->FindSubItem("ActivePreset")) {
        isWholeEditorShown = true;
        return;
    }
    const RStoreContext state = context.GetSubItem("ActivePreset");
    state.Store("Edit", isWholeEditorShown, false);
    state.Store("CurrentActivePreset", current, 0);
}
