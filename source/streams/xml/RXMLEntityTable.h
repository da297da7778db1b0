#pragma once

#include <string>
#include <string_view>

#include "foundation/texts/RString.h"

// The characters that mark-up gives a meaning, and the references that stand for them in texts and values.
namespace RXMLEntityTable {

// Also knows references by number, "&#233;". What it does not know stays as it is.
RString Decode(std::u16string_view text);

void AppendEncoded(std::u16string& result, const RString& text);
void AppendPlain(std::u16string& result, const RString& text);

}  // namespace RXMLEntityTable
