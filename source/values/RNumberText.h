#pragma once

#include <cstdint>
#include <utility>

#include "foundation/texts/RString.h"

// Reads numbers from files. Text that users type is parsed with more tolerance: see RTypedText.h.

// Read the number at the start of a text. Return false, and leave `number` unchanged, if there is none, as in
// words, "nan" and "inf". For a double, numbers out of range ("1e999") are refused too, and so is a decimal
// comma ("0,5"), which would otherwise be read as 0.
bool RTextToNumber(const RString& text, double& number);
bool RTextToNumber(const RString& text, int64_t& number);

// Read two numbers, such as "3,4" or "3;4". Missing ones are 0.
std::pair<int32_t, int32_t> RParseIntPair(const RString& text);
std::pair<double, double> RParseDoublePair(const RString& text);
