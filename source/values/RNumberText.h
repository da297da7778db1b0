#pragma once

#include <cstdint>
#include <utility>

#include "foundation/RString.h"

// Numbers out of texts that people, hosts and files give us. Each of these gives false, and leaves the number
// as it was, when the text holds none that can be used: one beyond all bounds ("1e999"), or one from a host
// that writes a decimal comma ("0,5"), which would otherwise pass as 0.

// Reads the number that the text begins with; a text without one reads as 0.
bool RTextToNumber(const RString& text, double& number);

// Reads the one number that stands where the pattern has its "{0}".
template <class T>
bool RScanNumber(const RString& pattern, const RString& text, T& number);

// "3,4" or "3;4". What is missing is 0.
std::pair<int32_t, int32_t> RParseIntPair(const RString& text);
std::pair<double, double> RParseDoublePair(const RString& text);
