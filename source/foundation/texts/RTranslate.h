#pragma once

#include "foundation/texts/RString.h"

// Translates a text that the user sees. The context distinguishes equal words with different meanings.
// Returns the text unchanged if there is no dictionary.
RString RTranslate(const RString& text, const RString& context = {});
