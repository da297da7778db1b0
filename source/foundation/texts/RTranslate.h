#pragma once

#include "foundation/texts/RString.h"

// Every text that a user sees passes through here, with a context that tells equal words apart.
// Without a dictionary the text comes back unchanged.
RString RTranslate(const RString& text, const RString& context = {});
