#pragma once

#include <cstdint>

#include "foundation/texts/RString.h"

// The options of a placeholder such as "{0;.2}", "{0+.2}" or "{1x:04}" in a format text. The number of the
// argument comes first; if it is missing, it is 0, as in "{+0.2}". The options are:
//   +    a sign for positive numbers too
//   x    hexadecimal
//   0 or a blank, then up to two digits: the fill character and the width without a sign ("{0:010}")
//   .    then up to two digits: the number of decimals or, from 10 on, of significant digits
// All other characters are ignored. In the text, "{{" stands for "{", and "}" for the character after it.
struct RPlaceholder {
    static constexpr int32_t count = 32;  // valid numbers are 0 to 31; other placeholders stay empty

    bool hexadecimal = false;
    bool sign = false;
    uint8_t width = 0;
    uint8_t precision = 4;
    char16_t fill = u' ';

    // Both read from `index` and advance it. Call ReadNumber first, after the "{". ReadSpecification then
    // reads everything up to and including the "}".
    static int32_t ReadNumber(const RString& format, int32_t& index) noexcept;
    void ReadSpecification(const RString& format, int32_t& index);
};
