#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

class RStringList;
struct RCharReplacementTable;

// The text value of the whole system: UTF-16, passed and returned by value.
// A copy shares the characters until one of the copies is written to. A text made from a C++ literal is not
// even copied: it refers to the literal, so `RString(const char*)` is for static text only, and for ASCII;
// everything else comes in through FromCText, FromUTF8 or FromWideText.
// Copies may live on different threads; one RString is used by one thread at a time.
class RString {
public:
    RString() noexcept = default;
    RString(const char* literal) noexcept;
    RString(const RString& other) noexcept;
    RString(RString&& other) noexcept;
    ~RString();
    RString& operator=(const RString& other) noexcept;
    RString& operator=(RString&& other) noexcept;

    static RString FromCText(const char* text);
    static RString FromWideText(const char16_t* text);
    static RString FromWideText(std::u16string_view text);
    static RString FromUTF8(std::string_view bytes);
    static RString FromChar(char16_t character);
    static RString Format(const char* format, ...) __attribute__((format(printf, 1, 2)));

    int32_t Length() const noexcept { return length; }
    bool IsEmpty() const noexcept { return length == 0; }
    char16_t operator[](int32_t index) const noexcept;  // index up to Length(), where 0 stands

    // Exact comparison, unit by unit; the accent-folding ones are below.
    friend bool operator==(const RString& a, const RString& b) noexcept;

    void Clear() noexcept;
    void Reserve(int32_t units);  // makes the text writable, with room for so many units and the final 0
    RString& Append(const RString& other);
    RString& AppendText(const char* text);
    RString& AppendWide(std::u16string_view text);
    RString& AppendNewLine();
    RString& operator+=(const RString& other) { return Append(other); }
    friend RString operator+(const RString& a, const RString& b);

    RString UpperCase() const;  // A to Z only
    RString LowerCase() const;
    RString SubString(int32_t index, int32_t count = INT32_MAX) const;
    uint32_t GetHash() const noexcept;  // equal for texts that differ in case only

    // Accents and case do not count: "Élan" equals "elan". Below 0, 0 or above, like strcmp.
    int CompareNoCase(const RString& other) const noexcept;
    int CompareNoCaseAt(int32_t index, const RString& other, int32_t otherIndex,
                        int32_t count) const noexcept;
    bool EqualsNoCase(const RString& other) const noexcept { return CompareNoCase(other) == 0; }
    // Accents do not count, case does.
    int Compare(const RString& other) const noexcept;

    // Searching and editing. Positions are -1 when nothing is found.
    int32_t FindChar(char16_t character, int32_t from = 0) const noexcept;
    int32_t FindLastChar(char16_t character, int32_t from = INT32_MAX) const noexcept;
    int32_t FindNoCase(const RString& needle, int32_t start = 0) const noexcept;
    int32_t ReplaceNoCase(const RString& needle, const RString& replacement);  // gives the number of places
    int32_t ReplaceChar(char16_t character, const RString& replacement);
    void Remove(int32_t index, int32_t count);
    void Split(char16_t separator, RStringList& pieces) const;
    void SplitAtText(const RString& separator, RStringList& pieces) const;
    void TrimLeft();
    void Trim();
    static RString Substitute(const RCharReplacementTable& table, const RString& source);

    // Numbers, with '.' as decimal point whatever the locale says.
    static RString FromInteger(int64_t value, int radix = 10, int width = 0, char16_t pad = u' ');
    static RString FromUnsigned(uint64_t value, int radix = 10, int width = 0, char16_t pad = u' ');
    static RString FromHex64(int64_t value);
    static RString FromDouble(double value,
                              int digits);  // below 10: decimals; from 10 on: significant digits
    int64_t ToInteger(int radix = 10, int32_t* charactersRead = nullptr) const noexcept;
    double ToDouble() const noexcept;

    // For the outside world.
    std::string ConvertToUTF8() const;
    std::string ConvertToNarrow() const;  // accents folded, one byte for each character
    std::u16string ToWide() const;

private:
    const void* characters = "";  // literal: 8-bit text; else the units of a counted block
    int32_t length = 0;
    uint8_t flags = 1;  // bit 0: literal
};

RString RMakeEmptyString();
