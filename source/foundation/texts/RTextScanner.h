#pragma once

#include <array>
#include <cstdint>

#include "foundation/texts/RPlaceholder.h"
#include "foundation/texts/RString.h"

// The reverse of RFormatter: reads values from a text that follows a pattern.
//   RTextScanner("{0}:{1}", "12:30").GetInt32(hours).GetInt32(minutes);
// A field ends at the character that follows its placeholder in the pattern. If that is a blank, or if the
// pattern ends there, the field ends at any blank. Blanks in the pattern match one or more blanks. The scan
// stops where the text doesn't match the pattern; values of fields that it didn't reach stay unchanged.
class RTextScanner {
public:
    RTextScanner(const RString& pattern, const RString& text);

    // If the field contains no number, these set `value` to 0, and no further fields are read.
    RTextScanner& GetInt32(int32_t& value) { return GetInteger(value); }
    RTextScanner& GetInt16(int16_t& value) { return GetInteger(value); }
    RTextScanner& GetByte(uint8_t& value) { return GetInteger(value); }

    // If the field contains no number, these set `value` to 0.
    RTextScanner& GetInt64(int64_t& value);
    RTextScanner& GetDouble(double& value);
    RTextScanner& GetFloat(float& value);

    // Returns how many fields the scan reached or, after a read that failed, how many were read before it.
    int32_t GetFieldCount() const noexcept { return fieldCount; }

private:
    struct Field : RPlaceholder {
        RString text;
    };

    const Field* GetNextField() const noexcept;
    int64_t ReadInteger(const Field& field, int32_t& charactersRead) const noexcept;
    template <class T>
    RTextScanner& GetInteger(T& value);

    std::array<Field, RPlaceholder::count> fields;
    int32_t fieldCount = 0;
    int32_t nextField = 0;
};
