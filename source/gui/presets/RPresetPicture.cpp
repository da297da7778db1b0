#include "gui/presets/RPresetPicture.h"

#include "foundation/RException.h"
#include "foundation/texts/RTranslate.h"
#include "gui/forms/RMessages.h"
#include "presets/RPresetItems.h"

RContentDataRef RMakePresetContent(const RXMLItem& preset, const RPresetPicture& picture,
                                   const RControl& list) {
    if (!picture) {
        const RString* const name = preset.FindAttribute("name");
        if (!name) return {};
        return RContentDataRef::FromText(name->IsEmpty() ? RTranslate("Unnamed preset") : *name,
                                         RTextFlags::Middle | RTextFlags::SingleLine | RTextFlags::Dots);
    }
    try {
        return RContentDataRef({.image = picture(RDecodePreset(preset), list)});
    } catch (const RException&) {
        return {};  // a damaged preset
    }
}

std::optional<RString> RAskPresetName(RControl& owner, int32_t presetCount) {
    std::optional<RString> name = RTranslate("Preset ") + RString::FromInteger(presetCount + 1);
    do {
        name = RAskText(owner, "Enter name of the new preset", *name);
    } while (name && name->IsEmpty());
    return name;
}
