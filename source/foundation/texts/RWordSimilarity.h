#pragma once

#include <cstdint>

#include "foundation/texts/RString.h"
#include "foundation/texts/RStringList.h"

// How alike two names are: long runs of the same words in the same order count most. INT32_MAX when all words
// of a stand in b, or as many as b has. A number belongs to the word before it: "Band 2" is one word.
int32_t RWordSimilarity(const RString& a, const RString& b);

// For those who compare a name with many: it is split once.
RStringList RSplitIntoWords(const RString& name);
int32_t RWordSimilarity(const RStringList& wordsA, const RStringList& wordsB);
