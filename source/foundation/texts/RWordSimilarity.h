#pragma once

#include <cstdint>

#include "foundation/texts/RString.h"
#include "foundation/texts/RStringList.h"

// Rates the similarity of two names. Long runs of equal words in the same order count most. Returns INT32_MAX
// if b contains all words of a, or at least as many of them as b has words. A number belongs to the word
// before it: "Band 2" is one word.
int32_t RWordSimilarity(const RString& a, const RString& b);

// For comparing one name with many others: split it only once.
RStringList RSplitIntoWords(const RString& name);
int32_t RWordSimilarity(const RStringList& wordsA, const RStringList& wordsB);
