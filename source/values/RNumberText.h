#pragma once

#include <cstdint>
#include <utility>

#include "foundation/texts/RString.h"

// Numbers as files hold them. What musicians type is read more kindly: RTypedText.h.

// The number that the text begins with. False, and no change, when it cannot be used: for words, "nan" and
// "inf", what is beyond all bounds ("1e999") and a decimal comma ("0,5"), which would pass for 0.
bool RTextToNumber(const RString& text, double& number);
bool RTextToNumber(const RString& text, int64_t& number);

// "3,4" or "3;4". What is missing is 0.
std::pair<int32_t, int32_t> RParseIntPair(const RString& text);
std::pair<double, double> RParseDoublePair(const RString& text);
