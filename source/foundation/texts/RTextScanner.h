#pragma once

#include <array>
#include <cstdint>

#include "foundation/texts/RPlaceholder.h"
#include "foundation/texts/RString.h"

// The way back from RFormatter: takes a text apart by the same kind of pattern.
//   RTextScanner("{0}:{1}", "12:30").GetInt32(hours).GetInt32(minutes);
// A field ends where the character behind its place comes, or at a blank when that is one. Blanks match any
// number of blanks. Where the text stops following the pattern the scan ends; numbers that it did not reach
// stay as they were.
class RTextScanner {
public:
    RTextScanner(const RString& pattern, const RString& text);

    // A field without a number gives 0 and is the last one that is read.
    RTextScanner& GetInt32(int32_t& value) { return GetInteger(value); }
    RTextScanner& GetInt16(int16_t& value) { return GetInteger(value); }
    RTextScanner& GetByte(uint8_t& value) { return GetInteger(value); }

    // A field without a number gives 0.
    RTextScanner& GetInt64(int64_t& value);
    RTextScanner& GetDouble(double& value);
    RTextScanner& GetFloat(float& value);

    // How many fields the scan reached; after a read that failed, how many were read before it.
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
