#pragma once

#include <algorithm>
#include <string>
#include <string_view>

#include "foundation/texts/RString.h"

// Converts texts to and from the format of the host.
namespace Vst3 {

inline constexpr int32_t textLength = 127;  // without its final 0

inline void WriteText(const RString& text, char16_t* target) {
    const std::u16string wide = text.SubString(0, textLength).ToWide();
    std::copy_n(wide.c_str(), wide.size() + 1, target);
}

inline RString ReadText(const char16_t* text) {
    const char16_t* const end = std::find(text, text + textLength, u'\0');
    return RString::FromWideText(std::u16string_view(text, end));
}

}  // namespace Vst3
