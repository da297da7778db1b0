#pragma once

#include <cstdint>

#include "foundation/texts/RString.h"

// What a place such as "{0;.2}", "{+0.2}" or "{1x:04}" in a format text asks for.
//   +    a sign for positive numbers too
//   x    hexadecimal
//   0 or a blank, then up to two digits: the fill character and the width ("{0:010}" is 10 wide)
//   .    then up to two digits: the decimals of a fraction; from 10 on, its significant digits
// Anything else is decoration. "{{" stands for "{", and "}" for the character after it.
struct RPlaceholder {
    static constexpr int32_t count = 32;  // numbers 0 to 31; others leave their place empty

    bool hexadecimal = false;
    bool sign = false;
    uint8_t width = 0;
    uint8_t precision = 4;
    char16_t fill = u' ';

    // Both read on from index, which moves. First the number, behind "{"; then the rest, up to behind "}".
    static int32_t ReadNumber(const RString& format, int32_t& index) noexcept;
    void ReadSpecification(const RString& format, int32_t& index);
};
