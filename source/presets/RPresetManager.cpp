#include "presets/RPresetManager.h"

#include <algorithm>
#include <vector>

#include "foundation/RException.h"
#include "foundation/RRandom.h"
#include "foundation/RTranslate.h"
#include "presets/RPresetItems.h"

namespace {

const RString indexAttribute = "CurrentPresetIndex";

int32_t GetSteppedIndex(int64_t from, int64_t offset, int64_t count) {
    int64_t index = from + offset;
    if (index < 0) index = std::max<int64_t>(index + 100 * count, 0);
    return static_cast<int32_t>(index % count);
}

const RXMLItem& GetRoot(const RXMLItem& item) {
    return item.GetParent() ? GetRoot(*item.GetParent()) : item;
}

}  // namespace

void RPresetManager::StoreCurrentPresetIndex(const RStoreContext& context) {
    int32_t index = currentIndex;
    context.Store(indexAttribute, index);
    currentIndex = index;
}

RXMLItem RPresetManager::ReadOrNothing() const {
    try {
        return store.Read();
    } catch (const RException&) {
        return {};
    }
}

bool RPresetManager::LoadPresetByOffset(int32_t offset) {
    const RXMLItem file = ReadOrNothing();
    const std::vector<RXMLItem*> presets = RCollectPresets(file);
    if (presets.empty()) return false;
    const int32_t index =
        GetSteppedIndex(GetCurrentPresetIndex(), offset, static_cast<int64_t>(presets.size()));
    Load(*presets[static_cast<size_t>(index)], index);
    return true;
}

bool RPresetManager::LoadRandomPreset() {
    const RXMLItem file = ReadOrNothing();
    const std::vector<RXMLItem*> presets = RCollectPresets(file);
    if (presets.empty()) return false;
    const int32_t index = RRandom::GetIndex(static_cast<int32_t>(presets.size()));
    Load(*presets[static_cast<size_t>(index)], index);
    return true;
}

void RPresetManager::LoadPreset(const RXMLItem& preset) {
    const std::vector<RXMLItem*> presets = RCollectPresets(GetRoot(preset));
    const auto place = std::ranges::find(presets, &preset);
    Load(preset, place == presets.end() ? -1 : static_cast<int32_t>(place - presets.begin()));
}

RPresetMixture RPresetManager::MixPresets() const {
    RPresetMixture mixture = RMixPresets(ReadOrNothing());
    mixture.settings.SetAttributeInt(indexAttribute, GetCurrentPresetIndex());
    return mixture;
}

int32_t RPresetManager::GenerateRandomSettingsFromPresets() {
    RPresetMixture mixture = MixPresets();
    if (mixture.weight > 0) Apply(mixture.settings, GetCurrentPresetIndex());
    return mixture.weight;
}

void RPresetManager::Load(const RXMLItem& preset, int32_t index) {
    RXMLItem settings = RDecodePreset(preset);
    Apply(settings, index);
}

void RPresetManager::Apply(RXMLItem& settings, int32_t index) {
    // Where the object was when the preset was made means nothing now.
    settings.SetAttributeInt(indexAttribute, index);
    target.load(settings);
    currentIndex = index;
    presetLoaded.Post({this});
}

void RPresetManager::AddCurrentAsPreset(const RString& name) {
    RXMLItem preset("preset");
    target.save(preset);
    if (!name.IsEmpty()) preset.SetAttribute("name", name);
    store.Change([&](RXMLItem& presets) { presets.AppendSubItem("preset")->Assign(preset); });
}

void RPresetManager::ReplacePreset(const RXMLItem& preset) {
    RXMLItem replacement("preset");
    target.save(replacement);
    for (const RString& kept : {RString("name"), RString("ExchangeIndex")})
        if (const RString* const value = preset.FindAttribute(kept)) replacement.SetAttribute(kept, *value);
    store.Change([&](RXMLItem& presets) {
        RXMLItem* const present = RFindAgain(presets, preset);
        if (!present) throw RException(RTranslate("This preset does not exist any more."));
        present->Assign(replacement);
    });
}
