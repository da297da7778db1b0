#include "presets/RPresetManager.h"

#include <algorithm>
#include <vector>

#include "foundation/RException.h"
#include "foundation/RRandom.h"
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

// Where the object was when the preset was made means nothing now.
void ForgetPlace(RXMLItem& settings) {
    settings.RemoveAttribute(indexAttribute);
}

// -1 when it is none of the presets.
int32_t GetPresetIndex(const RXMLItem& preset) {
    const std::vector<RXMLItem*> presets = RCollectPresets(GetRoot(preset));
    const auto place = std::ranges::find(presets, &preset);
    return place == presets.end() ? -1 : static_cast<int32_t>(place - presets.begin());
}

}  // namespace

void RPresetManager::StoreCurrentPresetIndex(const RStoreContext& context) {
    context.Store(indexAttribute, *currentIndex);
}

std::shared_ptr<const RXMLItem> RPresetManager::ReadOrNothing() const {
    try {
        return store.Read();
    } catch (const RException&) {
        return std::make_shared<const RXMLItem>();
    }
}

bool RPresetManager::LoadPresetByOffset(int32_t offset) {
    const std::shared_ptr<const RXMLItem> file = ReadOrNothing();
    const std::vector<RXMLItem*> presets = RCollectPresets(*file);
    if (presets.empty()) return false;
    const auto count = static_cast<int32_t>(presets.size());
    int32_t index = GetSteppedIndex(GetCurrentPresetIndex(), offset, count);
    // Who steps from the stage can't do anything about a damaged preset.
    for (int32_t left = count;; index = (index + (offset < 0 ? count - 1 : 1)) % count) {
        try {
            Load(*presets[static_cast<size_t>(index)], index);
            return true;
        } catch (const RException&) {
            if (--left == 0) throw;
        }
    }
}

bool RPresetManager::LoadRandomPreset() {
    const std::shared_ptr<const RXMLItem> file = ReadOrNothing();
    const std::vector<RXMLItem*> presets = RCollectPresets(*file);
    if (presets.empty()) return false;
    const int32_t index = RRandom::GetIndex(static_cast<int32_t>(presets.size()));
    Load(*presets[static_cast<size_t>(index)], index);
    return true;
}

void RPresetManager::LoadPreset(const RXMLItem& preset, bool goesThere) {
    Load(preset, goesThere ? GetPresetIndex(preset) : GetCurrentPresetIndex());
}

RPresetMixture RPresetManager::MixPresets() const {
    RPresetMixture mixture = RMixPresets(*ReadOrNothing());
    ForgetPlace(mixture.settings);
    return mixture;
}

int32_t RPresetManager::GenerateRandomSettingsFromPresets() {
    RPresetMixture mixture = MixPresets();
    if (mixture.weight > 0) Apply(mixture.settings, GetCurrentPresetIndex());
    return mixture.weight;
}

void RPresetManager::Load(const RXMLItem& preset, int32_t index) {
    RXMLItem settings = RDecodePreset(preset);
    ForgetPlace(settings);
    Apply(settings, index);
}

void RPresetManager::Apply(RXMLItem& settings, int32_t index) {
    target.load(settings);
    RWriteField(*currentIndex, index);
    presetLoaded.Post({this});
}

RXMLItem RPresetManager::Save(const RString& name) const {
    RXMLItem preset("preset");
    target.save(preset);
    if (!name.IsEmpty()) preset.SetAttribute("name", name);
    return preset;
}

void RPresetManager::AddCurrentAsPreset(const RString& name) {
    const RXMLItem preset = Save(name);
    store.Change([&](RXMLItem& presets) { presets.AppendSubItem("preset")->Assign(preset); });
    presetsChanged.Post({this});
}

void RPresetManager::AddPreset(const RXMLItem& folder, const RString& name) {
    const RXMLItem preset = Save(name);
    int32_t index = -1;
    store.ChangeItem(folder, [&](RXMLItem& present) {
        index = GetPresetIndex(present.AppendSubItem("preset")->Assign(preset));
    });
    RWriteField(*currentIndex, index);
    presetsChanged.Post({this});
}

void RPresetManager::ReplacePreset(const RXMLItem& preset) {
    RXMLItem replacement = Save({});
    for (const RString& kept : {RString("name"), RString("ExchangeIndex")})
        if (const RString* const value = preset.FindAttribute(kept)) replacement.SetAttribute(kept, *value);
    int32_t index = -1;
    store.ChangeItem(preset, [&](RXMLItem& present) {
        present.Assign(replacement);
        index = GetPresetIndex(present);
    });
    RWriteField(*currentIndex, index);
}
