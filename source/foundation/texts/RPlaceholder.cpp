#include "foundation/texts/RPlaceholder.h"

#include "foundation/RException.h"

namespace {

// Reads a number of at most `maximumCharacters`, including a '-'. Returns 0 if there are no digits.
int32_t ReadShortNumber(const RString& format, int32_t& index, int32_t maximumCharacters) noexcept {
    const int32_t end = index + maximumCharacters;
    const bool negative = format[index] == u'-';
    if (negative) ++index;
    int32_t value = 0;
    for (; index < end && format[index] >= u'0' && format[index] <= u'9'; ++index)
        value = value * 10 + (format[index] - u'0');
    return negative ? -value : value;
}

uint8_t ReadSize(const RString& format, int32_t& index) noexcept {
    const int32_t size = ReadShortNumber(format, index, 2);
    return size < 0 ? 0 : static_cast<uint8_t>(size);
}

}  // namespace

int32_t RPlaceholder::ReadNumber(const RString& format, int32_t& index) noexcept {
    return ReadShortNumber(format, index, 3);
}

void RPlaceholder::ReadSpecification(const RString& format, int32_t& index) {
    while (true) {
        if (index >= format.Length())
            throw RException("Formatting string ends in an argument specification.");
        const char16_t character = format[index++];
        switch (character) {
            case u'}':
                return;
            case u'+':
                sign = true;
                break;
            case u'x':
                hexadecimal = true;
                break;
            case u'0':
            case u' ':
                fill = character;
                width = ReadSize(format, index);
                break;
            case u'.':
                precision = ReadSize(format, index);
                break;
            default:
                break;
        }
    }
}
