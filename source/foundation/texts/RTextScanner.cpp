#include "foundation/texts/RTextScanner.h"

#include <algorithm>

#include "foundation/texts/RCharacters.h"

namespace {

void SkipBlanks(const RString& text, int32_t& index) noexcept {
    while (index < text.Length() && RIsBlank(text[index]))
        ++index;
}

int32_t FindFieldEnd(const RString& text, int32_t start, char16_t delimiter) noexcept {
    int32_t end = start;
    while (end < text.Length() && (RIsBlank(delimiter) ? !RIsBlank(text[end]) : text[end] != delimiter))
        ++end;
    return end;
}

}  // namespace

RTextScanner::RTextScanner(const RString& pattern, const RString& text) {
    int32_t textIndex = 0;
    for (int32_t index = 0; index < pattern.Length() && textIndex < text.Length();) {
        char16_t character = pattern[index++];
        if (character == u'{' && pattern[index] != u'{') {
            const int32_t number = RPlaceholder::ReadNumber(pattern, index);
            Field ignored;
            Field& field =
                number >= 0 && number < RPlaceholder::count ? fields[static_cast<size_t>(number)] : ignored;
            field.ReadSpecification(pattern, index);
            const int32_t end = FindFieldEnd(text, textIndex, pattern[index]);
            field.text = text.SubString(textIndex, end - textIndex);
            textIndex = end;
            ++fieldCount;
            continue;
        }
        if (character == u'{' || (character == u'}' && index < pattern.Length()))
            character = pattern[index++];
        if (!RIsBlank(character)) {
            if (text[textIndex++] != character) return;
        } else {
            if (!RIsBlank(text[textIndex])) return;
            SkipBlanks(pattern, index);
            SkipBlanks(text, textIndex);
        }
    }
}

const RTextScanner::Field* RTextScanner::GetNextField() const noexcept {
    return nextField < std::min(fieldCount, RPlaceholder::count) ? &fields[static_cast<size_t>(nextField)]
                                                                 : nullptr;
}

int64_t RTextScanner::ReadInteger(const Field& field, int32_t& charactersRead) const noexcept {
    return field.text.ToInteger(field.hexadecimal ? 16 : 10, &charactersRead);
}

template <class T>
RTextScanner& RTextScanner::GetInteger(T& value) {
    if (const Field* const field = GetNextField()) {
        int32_t charactersRead = 0;
        value = static_cast<T>(ReadInteger(*field, charactersRead));
        if (charactersRead > 0)
            ++nextField;
        else
            fieldCount = nextField;
    }
    return *this;
}

template RTextScanner& RTextScanner::GetInteger(int32_t&);
template RTextScanner& RTextScanner::GetInteger(int16_t&);
template RTextScanner& RTextScanner::GetInteger(uint8_t&);

RTextScanner& RTextScanner::GetInt64(int64_t& value) {
    if (const Field* const field = GetNextField()) {
        int32_t charactersRead = 0;
        value = ReadInteger(*field, charactersRead);
        ++nextField;
    }
    return *this;
}

RTextScanner& RTextScanner::GetDouble(double& value) {
    if (const Field* const field = GetNextField()) {
        value = field->text.ToDouble();
        ++nextField;
    }
    return *this;
}

RTextScanner& RTextScanner::GetFloat(float& value) {
    double number = value;
    GetDouble(number);
    value = static_cast<float>(number);
    return *this;
}
