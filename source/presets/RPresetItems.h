#pragma once

#include <cstdint>
#include <vector>

#include "streams/xml/RXMLItem.h"

// A preset file contains folders ("Directory" items) and presets, nested to any depth. The root is a folder,
// too. Most presets have a name; colours and envelopes show pictures instead.
//
// A preset is either open, with its settings as attributes and subitems, or packed, with all of them as
// compressed text. RCompressPresets packs presets, and RDecodePreset opens them.

// Returns the presets in the order for stepping: those of the folder itself, then those of its subfolders.
std::vector<RXMLItem*> RCollectPresets(const RXMLItem& folder);

// Packs all open presets, up to the first one without a name. Returns false if there was nothing to do.
bool RCompressPresets(RXMLItem& folder);
// Returns the open form of an open or packed preset. Throws if the preset is damaged.
RXMLItem RDecodePreset(const RXMLItem& preset);
// Returns the document in a text of hexadecimal digits, compressed or not. Throws if there is none.
// Also throws if it is larger than `largestSize`. The default is far more than any settings need.
RXMLItem RUnpackDocument(const RString& digits, int64_t largestSize = 16 << 20);

// Compares everything but the "ExchangeIndex".
bool RIsSameItem(const RXMLItem& first, const RXMLItem& second);

// Finds a preset or folder in a file that was read again, after others may have changed it. Returns null if
// it is gone.
RXMLItem* RFindMatchingItem(RXMLItem& root, const RXMLItem& item);
const RXMLItem* RFindMatchingItem(const RXMLItem& root, const RXMLItem& item);

// --- Presets that come from elsewhere ---------------------------------------------------------------------
// Their "ExchangeIndex" tells when they came. The user's own presets have none until an exchange has taken
// them into account (RMarkExchangedPresets).

// Copies the presets and folders that are missing in `folder`, and returns the number of presets. Two presets
// are the same if they have the same name and are in the same folder.
int32_t RMergePresets(RXMLItem& folder, const RXMLItem& other, int32_t exchangeIndex);
// Call before a merge that must not lose presets. Where both have a preset with the same name but different
// settings, the one in `other` gets a new name: "Bass (2)".
void RRenameDuplicates(RXMLItem& other, const RXMLItem& folder);
// Call after an exchange, with the presets from before it. Gives an index to those of them that had none,
// whether they were worth sending or not, so that later exchanges don't send them.
void RMarkExchangedPresets(RXMLItem& folder, const RXMLItem& before);
