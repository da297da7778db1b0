#include "presets/RPresetManager.h"

#include <algorithm>
#include <vector>

#include "foundation/RException.h"
#include "foundation/RRandom.h"
#include "presets/RPresetItems.h"

namespace {

using Presets = std::vector<RXMLItem*>;

int32_t GetSteppedIndex(int64_t from, int64_t offset, int64_t count) {
    int64_t index = from + offset;
    if (index < 0) index = std::max<int64_t>(index + 100 * count, 0);
    return static_cast<int32_t>(index % count);
}

const RXMLItem& GetRoot(const RXMLItem& item) {
    return item.GetParent() ? GetRoot(*item.GetParent()) : item;
}

// Removes the index of the preset that was current when this one was saved.
void RemovePresetIndex(RXMLItem& settings) {
    settings.RemoveAttribute("CurrentPresetIndex");
}

// Returns -1 if the item isn't one of the presets.
int32_t FindIndex(const RXMLItem& preset) {
    const Presets presets = RCollectPresets(GetRoot(preset));
    const auto found = std::ranges::find(presets, &preset);
    return found == presets.end() ? -1 : static_cast<int32_t>(found - presets.begin());
}

}  // namespace

std::shared_ptr<const RXMLItem> RPresetManager::ReadOrEmpty() const {
    try {
        return store.Read();
    } catch (const RException&) {
        return std::make_shared<const RXMLItem>();
    }
}

bool RPresetManager::LoadPresetByOffset(int32_t offset) {
    const std::shared_ptr<const RXMLItem> file = ReadOrEmpty();
    const Presets presets = RCollectPresets(*file);
    if (presets.empty()) return false;
    const int32_t index = GetSteppedIndex(GetCurrentPresetIndex(), offset, std::ssize(presets));
    SetCurrentPresetIndex(index);  // before loading, so that the next step gets past a damaged preset
    LoadPreset(*presets[static_cast<size_t>(index)]);
    return true;
}

bool RPresetManager::LoadRandomPreset() {
    const std::shared_ptr<const RXMLItem> file = ReadOrEmpty();
    const Presets presets = RCollectPresets(*file);
    if (presets.empty()) return false;
    LoadPreset(*presets[static_cast<size_t>(RRandom::GetIndex(static_cast<int32_t>(presets.size())))]);
    return true;
}

void RPresetManager::LoadPreset(const RXMLItem& preset, bool makesCurrent) {
    RXMLItem settings = RDecodePreset(preset);
    RemovePresetIndex(settings);
    Apply(settings, makesCurrent ? FindIndex(preset) : GetCurrentPresetIndex());
}

RPresetMixture RPresetManager::MixPresets() const {
    RPresetMixture mixture = RMixPresets(*ReadOrEmpty());
    RemovePresetIndex(mixture.settings);
    return mixture;
}

int32_t RPresetManager::GenerateRandomSettingsFromPresets() {
    RPresetMixture mixture = MixPresets();
    if (mixture.weight > 0) Apply(mixture.settings, GetCurrentPresetIndex());
    return mixture.weight;
}

void RPresetManager::Apply(RXMLItem& settings, int32_t index) {
    target.load(settings);
    SetCurrentPresetIndex(index);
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
}

RPresetManager::SaveFunction RPresetManager::AddPreset(const Item& folder, const RString& name) const {
    return [store = store, folder, preset = Save(name)] {
        int32_t index = -1;
        store.ChangeItem(*folder, [&](RXMLItem& currentItem) {
            index = FindIndex(currentItem.AppendSubItem("preset")->Assign(preset));
        });
        return index;
    };
}

RPresetManager::SaveFunction RPresetManager::ReplacePreset(const Item& preset) const {
    RXMLItem replacement = Save({});
    for (const RString& kept : {RString("name"), RString("ExchangeIndex")})
        if (const RString* const value = preset->FindAttribute(kept)) replacement.SetAttribute(kept, *value);
    return [store = store, preset, replacement] {
        int32_t index = -1;
        store.ChangeItem(*preset,
                         [&](RXMLItem& currentItem) { index = FindIndex(currentItem.Assign(replacement)); });
        return index;
    };
}
