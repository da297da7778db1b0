#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "streams/xml/RXMLItem.h"

// What stands in a file of presets: folders ("Directory" items) and presets in them, at any depth. The root
// is a folder, too. Most presets have a name; colours and envelopes show pictures instead.
//
// A preset comes open, with its settings as attributes and subitems, or packed, with all of that as
// compressed text. RCompressPresets and RDecodePreset lead from one form to the other.

// In the order in which one steps through them: those of the folder itself, then those of its subfolders.
using RPresetFilter = std::function<bool(const RXMLItem& preset)>;  // empty: all of them
std::vector<RXMLItem*> RCollectPresets(const RXMLItem& folder, const RPresetFilter& isWanted = {});

// Packs all that are open. The first one without a name ends it. False: there was nothing to do.
bool RCompressPresets(RXMLItem& folder);
// The open form of either. Throws when the preset is damaged.
RXMLItem RDecodePreset(const RXMLItem& preset);
// The document that hexadecimal digits spell, compressed or not. Throws when there is none.
RXMLItem RUnpackDocument(const RString& digits);

// Whatever its "ExchangeIndex" is.
bool RIsSameItem(const RXMLItem& one, const RXMLItem& other);

// The same preset or folder in a file that was read again, after others may have changed it; null when it is
// gone. A folder may have another name by then, when it still holds what it held.
RXMLItem* RFindAgain(RXMLItem& root, const RXMLItem& item);
const RXMLItem* RFindAgain(const RXMLItem& root, const RXMLItem& item);

// The same for who can't keep the item: songs know a preset by this number of its folders and its name, or of
// its settings when it has none. It is never 0.
int64_t RGetPresetKey(const RXMLItem& preset);
// Of its settings alone: folders get other names, and presets move to other folders.
int64_t RGetSettingsKey(const RXMLItem& preset);

// --- Presets that come from elsewhere ---------------------------------------------------------------------
// Their "ExchangeIndex" tells when they came. The user's own have none until they have been sent.

// Copies the presets and folders that `folder` lacks, and gives the number of presets. Two are the same when
// they have the same name and stand in the same folder.
int32_t RMergePresets(RXMLItem& folder, const RXMLItem& other, int32_t exchangeIndex);
// Before a merge that must not lose any: of presets that have the same name in both, but not the same
// settings, those of `other` get a new one: "Bass (2)".
void RSeparateNamesakes(RXMLItem& other, const RXMLItem& folder);
// Marks the presets without an index that `offered` has too.
void RMarkOfferedPresets(RXMLItem& folder, const RXMLItem& offered);
