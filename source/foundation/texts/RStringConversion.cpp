// Conversions between texts and bytes.
#include "foundation/texts/RCharBaseTable.h"
#include "foundation/texts/REncoding.h"
#include "foundation/texts/RString.h"

RString RString::FromUTF8(std::string_view bytes) {
    std::u16string units;
    REncoding::GetUTF8().Decode(bytes, units);
    return FromWideText(units);
}

std::string RString::ConvertToUTF8() const {
    std::string bytes;
    std::u16string scratch;
    REncoding::GetUTF8().Encode(GetWideBuffer(scratch), bytes);
    return bytes;
}

std::string RString::ConvertToNarrow() const {
    std::string bytes(static_cast<size_t>(length), 0);
    for (int32_t index = 0; index < length; ++index)
        bytes[static_cast<size_t>(index)] = static_cast<char>(RFoldAccent((*this)[index]));
    return bytes;
}

std::string_view RString::GetNarrowBuffer(std::string& scratch) const {
    if (IsLiteral()) return {Bytes(), static_cast<size_t>(length)};
    return scratch = ConvertToNarrow();
}

std::u16string RString::ToWide() const {
    std::u16string units(static_cast<size_t>(length), 0);
    CopyUnits(units.data(), 0, length);
    return units;
}

std::u16string_view RString::GetWideBuffer(std::u16string& scratch) const {
    if (!IsLiteral()) return {Units(), static_cast<size_t>(length)};
    return scratch = ToWide();
}
