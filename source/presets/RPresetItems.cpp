#include "presets/RPresetItems.h"

#include <algorithm>
#include <map>
#include <set>
#include <string>

#include "foundation/RThrow.h"
#include "foundation/texts/RFormatter.h"
#include "streams/RMemoryStream.h"
#include "streams/xml/RXMLItemIterator.h"

namespace {

bool IsPreset(const RXMLItem& item) {
    return item.GetName().EqualsNoCase("preset");
}

RString GetItemName(const RXMLItem& item) {
    return item.GetAttribute("Name");
}

// Equal for names that differ in the case of A to Z only; "Café" and "Cafe" are two presets.
std::u16string MakeKey(const RXMLItem& item) {
    return GetItemName(item).LowerCase().ToWide();
}

std::vector<RXMLItem*> FindNamesakes(const RXMLItem& folder, const RXMLItem& item) {
    std::vector<RXMLItem*> namesakes;
    RXMLItemIterator candidates(folder, item.GetName());
    while (RXMLItem* const candidate = candidates.Next())
        if (MakeKey(*candidate) == MakeKey(item)) namesakes.push_back(candidate);
    return namesakes;
}

void Compress(RXMLItem& preset) {
    RMemoryStream document;
    preset.SaveToCompressedStream(document);
    RXMLItem packed(preset.GetName());
    packed.WriteBinaryValue(document, false);
    packed.SetAttribute("compressed", "1");
    // These must be readable without unpacking.
    for (const RString& name : {RString("name"), RString("ExchangeIndex")})
        if (const RString* const value = preset.FindAttribute(name)) packed.SetAttribute(name, *value);
    preset.Assign(packed);
}

// The presets of one folder, by name. Presets without a name only match identical ones.
class KnownPresets {
public:
    explicit KnownPresets(const RXMLItem& folder) {
        RXMLItemIterator presets(folder, "preset");
        while (const RXMLItem* const preset = presets.Next()) {
            if (preset->FindAttribute("name"))
                named.insert(MakeKey(*preset));
            else
                nameless.push_back(*preset);
        }
    }

    bool Contains(const RXMLItem& preset) const {
        if (preset.FindAttribute("name")) return named.contains(MakeKey(preset));
        return std::ranges::any_of(nameless, [&](const RXMLItem& own) { return RIsSameItem(own, preset); });
    }

private:
    std::set<std::u16string> named;
    std::vector<RXMLItem> nameless;
};

using ItemMap = std::map<std::u16string, RXMLItem*>;
ItemMap MapItems(const RXMLItem& folder, const RString& itemName) {
    ItemMap found;
    RXMLItemIterator items(folder, itemName);
    while (RXMLItem* const item = items.Next())
        found.try_emplace(MakeKey(*item), item);
    return found;
}
ItemMap MapFolders(const RXMLItem& folder) {
    return MapItems(folder, "Directory");
}

// Returns the settings without the name. A damaged preset stays packed.
RXMLItem GetSettings(const RXMLItem& preset) {
    RXMLItem settings(preset);
    try {
        settings = RDecodePreset(preset);
    } catch (const RException&) {
    }
    settings.RemoveAttribute("name");
    return settings;
}

}  // namespace

bool RIsSameItem(const RXMLItem& first, const RXMLItem& second) {
    const auto isSameAttribute = [](const RAttribute& a, const RAttribute& b) {
        return a.name.EqualsNoCase(b.name) && a.value == b.value;
    };
    const auto getOwnAttributes = [](const RXMLItem& item) {
        std::vector<RAttribute> own;
        std::ranges::copy_if(item.GetAttributes(), std::back_inserter(own), [](const RAttribute& attribute) {
            return !attribute.name.EqualsNoCase("ExchangeIndex");
        });
        return own;
    };
    return first.GetName().EqualsNoCase(second.GetName()) && first.GetText() == second.GetText() &&
           std::ranges::equal(getOwnAttributes(first), getOwnAttributes(second), isSameAttribute) &&
           std::ranges::equal(first.GetSubItems(), second.GetSubItems(),
                              [](const auto& a, const auto& b) { return RIsSameItem(*a, *b); });
}

std::vector<RXMLItem*> RCollectPresets(const RXMLItem& folder) {
    std::vector<RXMLItem*> presets;
    RXMLItemIterator own(folder, "preset");
    while (RXMLItem* const preset = own.Next())
        presets.push_back(preset);
    RXMLItemIterator subfolders(folder, "Directory");
    while (const RXMLItem* const subfolder = subfolders.Next())
        std::ranges::copy(RCollectPresets(*subfolder), std::back_inserter(presets));
    return presets;
}

bool RCompressPresets(RXMLItem& folder) {
    bool hasPacked = false;
    RXMLItemTreeIterator items(folder);
    while (RXMLItem* const item = items.Next()) {
        if (!IsPreset(*item)) continue;
        if (!item->FindAttribute("name")) break;
        if (item->FindAttribute("compressed")) continue;
        Compress(*item);
        hasPacked = true;
    }
    return hasPacked;
}

RXMLItem RDecodePreset(const RXMLItem& preset) {
    return preset.FindAttribute("compressed") ? RUnpackDocument(preset.GetText()) : preset;
}

RXMLItem RUnpackDocument(const RString& digits, int64_t largestSize) {
    RXMLItem item;
    item.SetText(digits);
    RMemoryStream bytes;
    item.ReadBinaryValue(bytes, false);
    // A few kilobytes from outside could otherwise fill the host's memory.
    if (!item.LoadFromCompressedStream(bytes, largestSize))
        RThrow(RException::InvalidData, "The XML does not contain any elements.");
    return item;
}

RXMLItem* RFindMatchingItem(RXMLItem& root, const RXMLItem& item) {
    if (!item.GetParent()) return &root;
    const RXMLItem* const folder = RFindMatchingItem(root, *item.GetParent());
    if (!folder) return nullptr;

    const std::vector<RXMLItem*> namesakes = FindNamesakes(*folder, item);
    const std::vector<RXMLItem*> before = FindNamesakes(*item.GetParent(), item);
    // Others may have changed its contents, so the name decides.
    const bool hasName = item.FindAttribute("name") || !IsPreset(item);
    if (hasName && namesakes.size() == 1 && before.size() == 1) return namesakes.front();

    // If the name isn't unique, the contents must match. Of several, prefers the one in the same place.
    const auto isSame = [&](const RXMLItem* candidate) { return RIsSameItem(*candidate, item); };
    const auto index = static_cast<size_t>(std::ranges::find(before, &item) - before.begin());
    if (index < namesakes.size() && isSame(namesakes[index])) return namesakes[index];
    const auto match = std::ranges::find_if(namesakes, isSame);
    return match == namesakes.end() ? nullptr : *match;
}

const RXMLItem* RFindMatchingItem(const RXMLItem& root, const RXMLItem& item) {
    return RFindMatchingItem(const_cast<RXMLItem&>(root), item);
}

int32_t RMergePresets(RXMLItem& folder, const RXMLItem& other, int32_t exchangeIndex) {
    int32_t added = 0;
    const auto mark = [&](RXMLItem& preset) {
        preset.SetAttributeInt("ExchangeIndex", exchangeIndex);
        ++added;
    };
    const KnownPresets known(folder);
    RXMLItemIterator presets(other, "preset");
    while (const RXMLItem* const preset = presets.Next())
        if (!known.Contains(*preset)) mark(folder.AppendSubItem("preset")->Assign(*preset));

    const ItemMap ownFolders = MapFolders(folder);
    RXMLItemIterator subfolders(other, "Directory");
    while (const RXMLItem* const subfolder = subfolders.Next()) {
        const auto own = ownFolders.find(MakeKey(*subfolder));
        if (own != ownFolders.end())
            added += RMergePresets(*own->second, *subfolder, exchangeIndex);
        else
            for (RXMLItem* const preset :
                 RCollectPresets(folder.AppendSubItem("Directory")->Assign(*subfolder)))
                mark(*preset);
    }
    return added;
}

void RRenameDuplicates(RXMLItem& other, const RXMLItem& folder) {
    const ItemMap own = MapItems(folder, "preset");
    ItemMap others = MapItems(other, "preset");
    RXMLItemIterator presets(other, "preset");
    while (RXMLItem* const preset = presets.Next()) {
        if (!preset->FindAttribute("name") || !own.contains(MakeKey(*preset))) continue;
        const RXMLItem settings = GetSettings(*preset);
        RXMLItem renamed = settings;
        const auto isFree = [&] {
            const auto namesake = own.find(MakeKey(renamed));
            return namesake != own.end() ? RIsSameItem(GetSettings(*namesake->second), settings)
                                         : others.try_emplace(MakeKey(renamed), preset).second;
        };
        const RString name = GetItemName(*preset);
        renamed.SetAttribute("name", name);
        for (int32_t number = 2; !isFree(); ++number)
            renamed.SetAttribute("name", RFormat("{0} ({1})", name, number));
        if (GetItemName(renamed) != name) *preset = renamed;
    }
    const ItemMap ownFolders = MapFolders(folder);
    for (const auto& [key, subfolder] : MapFolders(other))
        if (const auto match = ownFolders.find(key); match != ownFolders.end())
            RRenameDuplicates(*subfolder, *match->second);
}

void RMarkExchangedPresets(RXMLItem& folder, const RXMLItem& before) {
    const KnownPresets known(before);
    RXMLItemIterator presets(folder, "preset");
    while (RXMLItem* const preset = presets.Next())
        if (!preset->FindAttribute("ExchangeIndex") && known.Contains(*preset))
            preset->SetAttributeInt("ExchangeIndex", 0);

    const ItemMap foldersBefore = MapFolders(before);
    RXMLItemIterator subfolders(folder, "Directory");
    while (RXMLItem* const subfolder = subfolders.Next())
        if (const auto match = foldersBefore.find(MakeKey(*subfolder)); match != foldersBefore.end())
            RMarkExchangedPresets(*subfolder, *match->second);
}
