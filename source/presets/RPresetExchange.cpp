#include "presets/RPresetExchange.h"

#include <algorithm>
#include <cstdint>
#include <limits>
#include <vector>

#include "foundation/RThrow.h"
#include "foundation/texts/RTranslate.h"
#include "module/RConfiguration.h"
#include "presets/RPresetItems.h"
#include "streams/RMemoryStream.h"
#include "streams/net/RHTTPStream.h"
#include "streams/net/RWebSettings.h"
#include "streams/xml/RXMLItemIterator.h"

namespace {

constexpr int64_t intervalSeconds = 7 * 86'400;
constexpr int64_t largestCollection = 64 << 20;  // in bytes: thousands of presets

[[noreturn]] void ThrowNoAccess() {
    RThrow(RException::Network, "Could not access the preset exchange server.");
}

// Returns -1 if there is none. The upper limit leaves room for the next index.
int64_t GetExchangeIndex(const RXMLItem& item) {
    const RString* const text = item.FindAttribute("ExchangeIndex");
    return text ? std::clamp<int64_t>(text->ToInteger(), -1, std::numeric_limits<int32_t>::max() - 1) : -1;
}

void Post(RHTTPStream& server, std::vector<RAttribute> fields) {
    const RURL address = RParseURL(RWebSettings::host + "/ronlinepresetexchange.php");
    server.OpenPost(address.host, address.path, fields, address.port);
}

RString ReadReply(RStream& reply) {
    RMemoryStream text;
    reply.CopyTo(text);
    return RString::FromUTF8(*text.GetBuffer()).Trimmed();
}

// Rejects absurdly many presets, because all of them would go into the user's file.
void CheckCount(RXMLItem& published) {
    constexpr int32_t maximalPresetCount = 10'000;
    int32_t count = 0;
    RXMLItemTreeIterator items(published);
    while (const RXMLItem* const item = items.Next())
        if (item->GetName().EqualsNoCase("preset") && ++count > maximalPresetCount) ThrowNoAccess();
}

// Returns what has been published; throws if the server has nothing.
RXMLItem Receive(const RString& kind, const std::function<void()>& onConnected) {
    RHTTPStream server;
    Post(server, {{"id", kind}, {"cmd", "receive"}});
    onConnected();
    server.Request(1);
    RXMLItem published = RUnpackDocument(ReadReply(server), largestCollection);
    if (published.GetAttributes().empty() && published.GetSubItems().empty()) ThrowNoAccess();
    CheckCount(published);
    return published;
}

// Removes the presets of earlier exchanges and those without a name. Also removes folders without presets,
// because the user may have deleted them. Returns the exchange index for the rest.
int32_t KeepNewPresets(RXMLItem& published, int64_t lastIndex) {
    int64_t highest = 0;
    RXMLItemTreeIterator items(published);
    while (const RXMLItem* const item = items.Next()) {
        if (!item->GetName().EqualsNoCase("preset")) continue;
        const int64_t index = GetExchangeIndex(*item);
        highest = std::max(highest, index);
        if (index < lastIndex || !item->FindAttribute("name")) items.DeleteCurrent();
    }
    RXMLItemTreeIterator folders(published);
    while (const RXMLItem* const item = folders.Next())
        if (item->GetName().EqualsNoCase("Directory") && RCollectPresets(*item).empty())
            folders.DeleteCurrent();
    return static_cast<int32_t>(highest + 1);
}

// Names like "Preset 12" show that their user doesn't care about them.
bool IsWorthSending(const RXMLItem& preset) {
    const RString name = preset.GetAttribute("name");
    return !preset.FindAttribute("ExchangeIndex") && !name.IsEmpty() && name.FindNoCase("preset") < 0;
}

RXMLItem MakeOffer(const RXMLItem& presets) {
    RXMLItem offer;
    offer.Assign(presets);
    for (RXMLItem* const preset : RCollectPresets(offer))
        if (!IsWorthSending(*preset)) preset->Delete();
    return offer;
}

void Send(const RString& kind, const RXMLItem& offer) {
    RMemoryStream document;
    offer.SaveToCompressedStream(document);
    RHTTPStream server;
    Post(server, {{"id", kind}, {"cmd", "send"}, {"data", document.ReadAllAsHex(true)}});
    const auto isAccepted = [&] {
        try {
            server.Request(1);
            return server.ReadLine().Trimmed().EqualsNoCase("OK");
        } catch (const RException&) {
            return false;
        }
    };
    if (!isAccepted()) ThrowNoAccess();
}

}  // namespace

bool RPresetExchange::IsDue(const RXMLItem& presets, const RDateTime& now) {
    if (RWebSettings::host.IsEmpty() || !RConfiguration::GetOnlinePresetExchange()) return false;
    try {
        const RDateTime last = RDateTime::Parse(presets.GetRequiredAttribute("LastOnlineExchange"));
        return now.GetTotalSeconds() - last.GetTotalSeconds() > intervalSeconds;
    } catch (const RException&) {
        return true;  // no exchange yet, or an unreadable date
    }
}

int32_t RPresetExchange::ExchangeOnline(const RPresetStore& store, const Progress& progress) {
    const auto report = [&](const RString& text, int32_t stage) {
        if (progress) progress(RTranslate(text), stage);
    };
    const RString searching = "Searching for internet connection for online preset exchange";
    const RString exchanging = "Performing online preset exchange";

    if (RWebSettings::host.IsEmpty()) ThrowNoAccess();
    const RXMLItem ownPresets = *store.Read();  // must come first: if this fails, nothing can be saved
    const RString start = RDateTime::Now().ToText();
    report(searching, 0);
    RXMLItem published;
    try {
        published = Receive(store.GetName(), [&] { report(exchanging, 1); });
    } catch (const RException&) {
        store.Change([&](RXMLItem& presets) { presets.SetAttribute("LastOnlineExchange", start); });
        ThrowNoAccess();
    }
    report(exchanging, 2);
    const int32_t index = KeepNewPresets(published, std::max<int64_t>(GetExchangeIndex(ownPresets), 0));
    const RXMLItem offer = MakeOffer(ownPresets);
    const bool isOffering = !RCollectPresets(offer).empty();
    report(exchanging, 3);
    if (isOffering) Send(store.GetName(), offer);
    report(exchanging, 4);

    int32_t added = 0;
    store.Change([&](RXMLItem& presets) {
        // Marks the presets one by one, because the user may have added others meanwhile.
        if (isOffering) RMarkExchangedPresets(presets, ownPresets);
        added = RMergePresets(presets, published, index);
        presets.SetAttribute("LastOnlineExchange", start);
        presets.SetAttributeInt("ExchangeIndex", index);
    });
    report(exchanging, stageCount);
    return added;
}
