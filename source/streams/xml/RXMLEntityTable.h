#pragma once

#include <string>
#include <string_view>

#include "foundation/texts/RString.h"

// Converts special characters of mark-up to references such as "&lt;", and back.
namespace RXMLEntityTable {

// Also decodes references by number, such as "&#233;". Unknown references stay as they are.
RString Decode(std::u16string_view text);

void AppendEncoded(std::u16string& result, const RString& text);
void AppendPlain(std::u16string& result, const RString& text);

}  // namespace RXMLEntityTable
