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
            ReadPlace(format, index);
            literalStart = index;
        }
    }
    result.AppendPart(format, literalStart);
}

void RFormatter::ReadPlace(const RString& format, int32_t& index) {
    const int32_t number = RPlaceholder::ReadNumber(format, index);
    if (number < 0 || number >= RPlaceholder::count) return RPlaceholder().ReadSpecification(format, index);

    Place& place = places[static_cast<size_t>(number)];
    placeCount = std::max(placeCount, number + 1);
    place.position = result.Length();
    for (int32_t other = 0; other < placeCount; ++other)
        if (other != number && places[static_cast<size_t>(other)].position == place.position) ++place.order;
    place.ReadSpecification(format, index);
}

RFormatter& RFormatter::AddString(const RString& text) {
    const int32_t argument = nextArgument++;
    if (argument >= placeCount) return *this;
    const Place& here = places[static_cast<size_t>(argument)];
    if (here.position < 0) return *this;

    const int32_t added = text.Length();  // read first: `text` may be `result`, which changes below
    result.Insert(here.position, text);
    for (int32_t later = argument + 1; later < placeCount; ++later) {
        Place& place = places[static_cast<size_t>(later)];
        if (place.position > here.position || (place.position == here.position && place.order > here.order))
            place.position += added;
    }
    return *this;
}

const RPlaceholder& RFormatter::GetNextPlace() const noexcept {
    return places[static_cast<size_t>(std::min(nextArgument, RPlaceholder::count - 1))];
}

RFormatter& RFormatter::AddInteger(int64_t value) {
    const RPlaceholder& place = GetNextPlace();
    const RString number = RString::FromInteger(value, place.hexadecimal ? 16 : 10, place.width, place.fill);
    return AddString(place.sign && value > 0 ? "+" + number : number);
}

RFormatter& RFormatter::AddUnsigned(uint64_t value) {
    const RPlaceholder& place = GetNextPlace();
    const RString number = RString::FromUnsigned(value, place.hexadecimal ? 16 : 10, place.width, place.fill);
    return AddString(place.sign && value != 0 ? "+" + number : number);
}

RFormatter& RFormatter::AddDouble(double value) {
    const RPlaceholder& place = GetNextPlace();
    const RString number = RString::FromDouble(value, place.precision);
    return AddString(place.sign && value > 1e-20 ? "+" + number : number);
}
