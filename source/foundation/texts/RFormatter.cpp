#include "foundation/texts/RFormatter.h"

#include <algorithm>

RFormatter::RFormatter(const RString& format) {
    int32_t literalStart = 0;
    for (int32_t index = 0; index < format.Length();) {
        const char16_t character = format[index++];
        if (character != u'{' && character != u'}') continue;

        result.AppendPart(format, literalStart, index - 1 - literalStart);
        literalStart = index;
        if (character == u'}' || format[index] == u'{') {
            ++index;  // the next character is copied literally
        } else {
            ReadPlaceholder(format, index);
            literalStart = index;
        }
    }
    result.AppendPart(format, literalStart);
}

void RFormatter::ReadPlaceholder(const RString& format, int32_t& index) {
    const int32_t number = RPlaceholder::ReadNumber(format, index);
    if (number < 0 || number >= RPlaceholder::count) return RPlaceholder().ReadSpecification(format, index);

    Placeholder& placeholder = placeholders[static_cast<size_t>(number)];
    placeholderCount = std::max(placeholderCount, number + 1);
    placeholder.position = result.Length();
    for (int32_t other = 0; other < placeholderCount; ++other)
        if (other != number && placeholders[static_cast<size_t>(other)].position == placeholder.position)
            ++placeholder.order;
    placeholder.ReadSpecification(format, index);
}

RFormatter& RFormatter::AddString(const RString& text) {
    const int32_t argument = nextArgument++;
    if (argument >= placeholderCount) return *this;
    const Placeholder& current = placeholders[static_cast<size_t>(argument)];
    if (current.position < 0) return *this;

    const int32_t added = text.Length();  // read first: `text` may be `result`, which changes below
    result.Insert(current.position, text);
    for (int32_t later = argument + 1; later < placeholderCount; ++later) {
        Placeholder& placeholder = placeholders[static_cast<size_t>(later)];
        if (placeholder.position > current.position ||
            (placeholder.position == current.position && placeholder.order > current.order))
            placeholder.position += added;
    }
    return *this;
}

const RPlaceholder& RFormatter::GetNextPlaceholder() const noexcept {
    return placeholders[static_cast<size_t>(std::min(nextArgument, RPlaceholder::count - 1))];
}

RFormatter& RFormatter::AddInteger(int64_t value) {
    const RPlaceholder& placeholder = GetNextPlaceholder();
    const RString number =
        RString::FromInteger(value, placeholder.hexadecimal ? 16 : 10, placeholder.width, placeholder.fill);
    return AddString(placeholder.sign && value > 0 ? "+" + number : number);
}

RFormatter& RFormatter::AddUnsigned(uint64_t value) {
    const RPlaceholder& placeholder = GetNextPlaceholder();
    const RString number =
        RString::FromUnsigned(value, placeholder.hexadecimal ? 16 : 10, placeholder.width, placeholder.fill);
    return AddString(placeholder.sign && value != 0 ? "+" + number : number);
}

RFormatter& RFormatter::AddDouble(double value) {
    const RPlaceholder& placeholder = GetNextPlaceholder();
    const RString number = RString::FromDouble(value, placeholder.precision);
    return AddString(placeholder.sign && value > 1e-20 ? "+" + number : number);
}
