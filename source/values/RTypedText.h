#pragma once

#include "foundation/texts/RString.h"

// Functions that read text which users have typed. If the text makes no sense, they return false and
// leave the result unchanged.

// Reads a number that was typed into a field. `format` is the RFormatter format in which the field shows
// numbers, and defines the unit. With "{0} ms", the texts "250", "250ms" and "0.25 s" all give 250. With "{0}
// Hz", "1.5k" gives 1500. "+3" and "1,5" are valid numbers too. In dB, "silence" and "-inf" give the lowest
// number of the type. All other words are invalid, and so are other units, unless the format has none.
template <class T>
bool RTypedToNumber(const RString& typed, const RString& format, T& number);

// Returns whether the text matches an entry of a list. Ignores blanks and case: "1/4" matches "1 / 4".
bool RIsTypedEntry(const RString& typed, const RString& entry);

// Reads "On", "Off" or a number. 0 means off, all other numbers mean on.
bool RTypedToSwitch(const RString& typed, bool& isOn);
