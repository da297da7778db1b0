#include "presets/RPresetManager.h"

#include <algorithm>
#include <optional>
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

// Returns the index -1 if the item isn't one of the presets.
RPresetReference FindReference(const RXMLItem& preset) {
    const Presets presets = RCollectPresets(GetRoot(preset));
    const auto found = std::ranges::find(presets, &preset);
    return {found == presets.end() ? -1 : static_cast<int32_t>(found - presets.begin()),
            RGetPresetKey(preset), RGetSettingsKey(preset)};
}

// Returns the preset with this key that is nearest to the index, or -1 if there is none.
int32_t FindNearest(const Presets& presets, int32_t index, int64_t key, int64_t (*getKey)(const RXMLItem&)) {
    int64_t found = -1;
    for (int64_t candidate = 0; candidate < std::ssize(presets); ++candidate)
        if (getKey(*presets[static_cast<size_t>(candidate)]) == key &&
            (found < 0 || std::abs(candidate - index) < std::abs(found - index)))
            found = candidate;
    return static_cast<int32_t>(found);
}

// Returns the current index of a preset, or -1 if it is gone.
int32_t FindIndex(const Presets& presets, const RPresetReference& reference) {
    if (reference.key == 0)
        return reference.index >= 0 && reference.index < std::ssize(presets) ? reference.index : -1;
    const int32_t found = FindNearest(presets, reference.index, reference.key, &RGetPresetKey);
    if (found >= 0 || reference.settingsKey == 0) return found;
    return FindNearest(presets, reference.index, reference.settingsKey, &RGetSettingsKey);
}

// Packs the preset as the file will have it, for the same key. Done early, so that others don't wait for it.
RXMLItem Pack(const RXMLItem& preset) {
    RXMLItem folder;
    folder.AppendSubItem("preset")->Assign(preset);
    RCompressPresets(folder);
    return *folder.GetSubItems().front();
}

// Returns the index from which to step. A preset that is gone is replaced by the one that follows it now. A
// new instance starts before the first preset. Old versions stored only the index.
int64_t FindStart(const Presets& presets, const RPresetReference& reference, int32_t offset) {
    if (reference.key == 0)
        return reference.isRestored && reference.index >= 0 ? reference.index : -(offset > 0);
    const int32_t found = FindIndex(presets, reference);
    if (found >= 0) return found;
    return std::min<int64_t>(reference.index, std::ssize(presets)) - (offset > 0);
}

}  // namespace

const RXMLItem* RPresetManager::FindCurrentPreset(const RXMLItem& file) const {
    const Presets presets = RCollectPresets(file);
    const int32_t index = FindIndex(presets, GetReference());
    return index < 0 ? nullptr : presets[static_cast<size_t>(index)];
}

void RPresetManager::SetCurrentPreset(const RPresetReference& reference) {
    RWriteField(current->index, reference.index);
    RWriteField(current->key, reference.key);
    RWriteField(current->settingsKey, reference.settingsKey);
}

std::shared_ptr<const RXMLItem> RPresetManager::ReadOrEmpty() const {
    try {
        return store.Read();
    } catch (const RException&) {
        return std::make_shared<const RXMLItem>();
    }
}

bool RPresetManager::IsListed(const RXMLItem& preset) const {
    if (!target.fits) return preset.FindAttribute("name");
    try {
        return target.fits(RDecodePreset(preset));
    } catch (const RException&) {
        return false;  // a damaged preset has no picture
    }
}

bool RPresetManager::LoadPresetByOffset(int32_t offset) {
    const std::shared_ptr<const RXMLItem> file = ReadOrEmpty();
    const Presets presets = RCollectPresets(*file);
    if (presets.empty()) return false;
    const auto count = static_cast<int32_t>(presets.size());
    int32_t index = GetSteppedIndex(FindStart(presets, GetReference(), offset), offset, count);
    std::optional<RException> failure;
    for (int32_t remaining = count; remaining > 0; --remaining) {
        const RXMLItem& preset = *presets[static_cast<size_t>(index)];
        index = (index + (offset < 0 ? count - 1 : 1)) % count;
        if (!IsListed(preset)) continue;
        try {
            LoadPreset(preset);
            return true;
        } catch (const RException& exception) {
            failure = exception;  // a damaged preset must not stop a musician on stage
        }
    }
    if (failure) throw *failure;
    return false;
}

bool RPresetManager::LoadRandomPreset() {
    const std::shared_ptr<const RXMLItem> file = ReadOrEmpty();
    const Presets presets = RCollectPresets(*file, GetFilter());
    if (presets.empty()) return false;
    LoadPreset(*presets[static_cast<size_t>(RRandom::GetIndex(static_cast<int32_t>(presets.size())))]);
    return true;
}

void RPresetManager::LoadPreset(const RXMLItem& preset, bool makesCurrent) {
    RXMLItem settings = RDecodePreset(preset);
    RemovePresetIndex(settings);
    Apply(settings, makesCurrent ? FindReference(preset) : GetReference());
}

RPresetMixture RPresetManager::MixPresets() const {
    RPresetMixture mixture = RMixPresets(*ReadOrEmpty(), GetFilter());
    RemovePresetIndex(mixture.settings);
    return mixture;
}

bool RPresetManager::CanMix() const {
    return RCanMixPresets(*ReadOrEmpty(), GetFilter());
}

int32_t RPresetManager::GenerateRandomSettingsFromPresets() {
    RPresetMixture mixture = MixPresets();
    if (mixture.weight > 0) Apply(mixture.settings, GetReference());
    return mixture.weight;
}

void RPresetManager::Apply(RXMLItem& settings, const RPresetReference& reference) {
    target.load(settings);
    SetCurrentPreset(reference);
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
    return [store = store, folder, preset = Pack(Save(name))] {
        RPresetReference reference;
        store.ChangeItem(*folder, [&](RXMLItem& currentItem) {
            reference = FindReference(currentItem.AppendSubItem("preset")->Assign(preset));
        });
        return reference;
    };
}

RPresetManager::SaveFunction RPresetManager::ReplacePreset(const Item& preset) const {
    RXMLItem replacement = Save({});
    for (const RString& kept : {RString("name"), RString("ExchangeIndex")})
        if (const RString* const value = preset->FindAttribute(kept)) replacement.SetAttribute(kept, *value);
    return [store = store, preset, replacement = Pack(replacement)] {
        RPresetReference reference;
        store.ChangeItem(*preset, [&](RXMLItem& currentItem) {
            reference = FindReference(currentItem.Assign(replacement));
        });
        return reference;
    };
}
