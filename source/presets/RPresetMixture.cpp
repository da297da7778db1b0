#include "presets/RPresetMixture.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

#include "foundation/RException.h"
#include "foundation/RRandom.h"
#include "presets/RPresetItems.h"

namespace {

struct Pool {
    const RXMLItem* folder;
    bool isMulti;
};

Pool ChoosePool(const RXMLItem& presets) {
    const RXMLItem* const single = presets.FindSubItemWithAttribute("Directory", "Name", "Randomizer");
    if (single && !RRandom::FlipCoin()) return {single, false};
    const RXMLItem* const multi = presets.FindSubItemWithAttribute("Directory", "Name", "Randomizer Multi");
    if (multi) return {multi, true};
    return {single ? single : &presets, false};
}

int32_t GetMergeCount(int32_t presetCount, bool isMulti) {
    if (isMulti) return std::clamp(presetCount / 2, 1, 8);
    return std::clamp(static_cast<int32_t>(std::pow(presetCount, 0.3333)), 1, 5);
}

// Removes a random candidate and returns it. Skips damaged presets. Returns nothing if none is left.
std::optional<RXMLItem> DrawPreset(std::vector<RXMLItem*>& candidates) {
    while (!candidates.empty()) {
        const auto chosen = candidates.begin() + RRandom::GetIndex(static_cast<int32_t>(candidates.size()));
        const RXMLItem& preset = **chosen;
        candidates.erase(chosen);
        try {
            return RDecodePreset(preset);
        } catch (const RException&) {
        }
    }
    return {};
}

void MergeSubItems(RXMLItem& target, RXMLItem& source) {
    for (const auto& own : target.GetSubItems()) {
        RXMLItem* const match = source.FindSubItem(own->GetName());
        if (!match) continue;
        const int32_t choice = RRandom::GetIndex(8);
        if (choice == 1) own->Assign(*match);
        if (choice > 1) RRandomMerge(*own, *match);
        match->Delete();
    }
    for (const auto& unmatched : source.GetSubItems()) {
        if (!RRandom::FlipCoin()) continue;
        RXMLItem& added = *target.AppendSubItem(unmatched->GetName());
        added.SetText(unmatched->GetText());
        for (const RAttribute& attribute : unmatched->GetAttributes())
            added.SetAttribute(attribute.name, attribute.value);
    }
}

}  // namespace

void RRandomMerge(RXMLItem& target, RXMLItem& source) {
    if (RRandom::FlipCoin()) target.SetText(source.GetText());
    MergeSubItems(target, source);
    for (const RAttribute& attribute : source.GetAttributes())
        if (RRandom::FlipCoin()) target.SetAttribute(attribute.name, attribute.value);
}

RPresetMixture RMixPresets(const RXMLItem& presets) {
    const Pool pool = ChoosePool(presets);
    std::vector<RXMLItem*> candidates = RCollectPresets(*pool.folder);
    const auto count = static_cast<int32_t>(candidates.size());
    if (count < 2) return {};

    const int32_t weight = std::min(count, 0x7FFF);
    const std::optional<RXMLItem> first = DrawPreset(candidates);
    if (!first) return {};
    RPresetMixture mixture{pool.isMulti ? weight * weight : weight, *first};
    for (int32_t merge = GetMergeCount(count, pool.isMulti); merge > 0; --merge)
        if (std::optional<RXMLItem> other = DrawPreset(candidates)) RRandomMerge(mixture.settings, *other);
    // Shows the whole editor, because no simple one was made for these settings.
    mixture.settings.GetOrCreateSubItem("ActivePreset")->SetAttribute("Edit", "1");
    return mixture;
}
