#pragma once

#include "foundation/texts/RString.h"

// What musicians type. Each of these gives false, and leaves the number as it was, when the text means
// nothing.

// A number, typed into a field that shows numbers in this format of RFormatter. The format tells the unit:
// where it is "{0} ms", "250", "250ms" and "0.25 s" all give 250; where it is "{0} Hz", "1.5k" gives 1500.
// "+3" and "1,5" are numbers too, and in dB "silence" and "-inf" are less than any. Other words and other
// units mean nothing.
template <class T>
bool RTypedToNumber(const RString& typed, const RString& format, T& number);

// An entry of a list. Neither blanks nor case count: "1/4" means "1 / 4".
bool RIsTypedEntry(const RString& typed, const RString& entry);

// "On", "Off" or a number, which means on unless it is 0.
bool RTypedToSwitch(const RString& typed, bool& isOn);
