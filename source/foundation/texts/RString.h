#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <iosfwd>
#include <string>
#include <string_view>
#include <utility>

class RStringList;
struct RCharReplacementTable;

// The text type of the whole system: UTF-16, passed and returned by value.
// Copies share their characters until one of them is modified. A text made from a C++ literal refers to the
// literal and copies nothing. FromStaticText does the same for a text that lives as long as the program, but
// is known only at run time. For all other sources use FromCText, FromUTF8 or FromWideText.
// Where a template would deduce the type of the literal (std::pair, emplace_back), write RString("...").
// Threads may use copies of the same text without a lock. Several threads may also read the same RString, but
// not while one of them modifies it.
class RString {
public:
    RString() noexcept = default;
    consteval RString(const char* text)
        : characters(text), length(static_cast<int32_t>(std::char_traits<char>::length(text))) {
        for (int32_t index = 0; index < length; ++index)
            if (text[index] < 0) throw "not ASCII: use FromUTF8";
    }
    RString(const RString& other) noexcept
        : characters(other.characters), length(other.length), flags(other.flags) {
        if (!IsLiteral()) ReferenceCount().fetch_add(1, std::memory_order_relaxed);
    }
    RString(RString&& other) noexcept { Swap(other); }
    constexpr ~RString() {
        if (!IsLiteral()) Release();
    }
    RString& operator=(const RString& other) noexcept {
        RString(other).Swap(*this);
        return *this;
    }
    RString& operator=(RString&& other) noexcept {
        RString(std::move(other)).Swap(*this);
        return *this;
    }

    static RString FromStaticText(const char* text) noexcept;
    static RString FromCText(const char* text);  // bytes are sign-extended: 0xE9 becomes 0xFFE9
    static RString FromWideText(const char16_t* text);
    static RString FromWideText(std::u16string_view text);
    static RString FromUTF8(std::string_view bytes);
    static RString FromChar(char16_t character);
    // Takes a printf format, unlike RFormat. Don't use it for fractions: the host's locale may write them
    // with a comma.
    static RString Format(const char* format, ...) __attribute__((format(gnu_printf, 1, 2)));

    int32_t Length() const noexcept { return length; }
    bool IsEmpty() const noexcept { return length == 0; }
    char16_t operator[](int32_t index) const noexcept {  // 0 to Length(), where it returns 0
        return IsLiteral() ? static_cast<char16_t>(static_cast<signed char>(Bytes()[index])) : Units()[index];
    }

    // Exact comparison. CompareNoAccents and CompareNoCase ignore accents.
    friend bool operator==(const RString& a, const RString& b) noexcept;
    friend bool operator==(const RString& a, const char* b) noexcept { return a == FromStaticText(b); }

    void Clear() noexcept { *this = RString(); }
    void Reserve(int32_t units);  // makes the text writable, with room for `units` characters and a final 0
    RString& Append(const RString& other);
    RString& AppendPart(const RString& other, int32_t index, int32_t count = INT32_MAX);
    RString& AppendText(const char* text);
    RString& AppendWide(std::u16string_view text);
    RString& AppendNewLine();
    RString& operator+=(const RString& other) { return Append(other); }
    friend RString operator+(const RString& a, const RString& b);

    RString UpperCase() const;  // A to Z only
    RString LowerCase() const;
    RString SubString(int32_t index, int32_t count = INT32_MAX) const;
    uint32_t GetHash() const noexcept;  // the same for texts that differ only in the case of A to Z

    // Ignore accents and case: "Élan" equals "elan". Return a value below 0, 0 or above 0, like strcmp.
    int CompareNoCase(const RString& other) const noexcept;
    int CompareNoCaseAt(int32_t index, const RString& other, int32_t otherIndex,
                        int32_t count) const noexcept;
    bool EqualsNoCase(const RString& other) const noexcept { return CompareNoCase(other) == 0; }
    // Ignores accents, but not case.
    int CompareNoAccents(const RString& other) const noexcept;

    // Searching and editing. Functions that search return -1 if they find nothing.
    int32_t FindChar(char16_t character, int32_t from = 0) const noexcept;
    int32_t FindLastChar(char16_t character, int32_t from = INT32_MAX) const noexcept;
    // FindNoCase and ReplaceNoCase ignore case, but not accents. They never find an empty needle.
    int32_t FindNoCase(const RString& needle, int32_t start = 0) const noexcept;
    int32_t ReplaceNoCase(const RString& needle, const RString& replacement);  // returns the match count
    int32_t ReplaceChar(char16_t character, const RString& replacement);
    void Insert(int32_t index, const RString& text);
    void Remove(int32_t index, int32_t count);
    void Split(char16_t separator, RStringList& pieces) const;
    void SplitAtText(const RString& separator, RStringList& pieces) const;
    void TrimLeft();  // blanks are all characters up to U+0020
    void Trim();
    RString Trimmed() const;
    static RString Substitute(const RCharReplacementTable& table, const RString& source);

    // Conversions of numbers, with '.' as the decimal point in any locale.
    static RString FromInteger(int64_t value, int radix = 10, int width = 0, char16_t pad = u' ');
    static RString FromUnsigned(uint64_t value, int radix = 10, int width = 0, char16_t pad = u' ');
    static RString FromHex64(int64_t value);
    // `digits` below 10 is the number of decimals; from 10 on, it is the number of significant digits.
    static RString FromDouble(double value, int digits);
    // Return the number at the start of the text, or 0 if there is none. `charactersRead` receives the length
    // of the number. ToDouble skips blanks before the number, and includes them in that length. In ToInteger,
    // a '-' without digits counts as one character.
    int64_t ToInteger(int radix = 10, int32_t* charactersRead = nullptr) const noexcept;
    double ToDouble(int32_t* charactersRead = nullptr) const noexcept;

    // Conversions for code that doesn't use RString.
    std::string ConvertToUTF8() const;
    std::string ConvertToNarrow() const;  // one byte per character, without accents
    std::u16string ToWide() const;

    // Like ConvertToNarrow and ToWide, but without a copy if the text is stored in that form. If not,
    // `scratch` holds the result. Valid until the text changes; a 0 follows the last character.
    std::string_view GetNarrowBuffer(std::string& scratch) const;
    std::u16string_view GetWideBuffer(std::u16string& scratch) const;

private:
    // Precedes the characters of a text that isn't a literal. Allocated by malloc, so that it can grow.
    struct BlockHeader {
        int32_t capacity;  // of the whole block, in bytes
        int32_t references;
    };

    constexpr bool IsLiteral() const noexcept { return flags & literal; }
    const char* Bytes() const noexcept { return static_cast<const char*>(characters); }
    const char16_t* Units() const noexcept { return static_cast<const char16_t*>(characters); }
    char16_t* WritableUnits() noexcept { return const_cast<char16_t*>(Units()); }
    BlockHeader* GetHeader() const noexcept {
        return const_cast<BlockHeader*>(static_cast<const BlockHeader*>(characters)) - 1;
    }
    std::atomic_ref<int32_t> ReferenceCount() const noexcept {
        return std::atomic_ref<int32_t>(GetHeader()->references);
    }
    void Release() noexcept;
    void Swap(RString& other) noexcept {
        std::swap(characters, other.characters);
        std::swap(length, other.length);
        std::swap(flags, other.flags);
    }
    void SetLength(int32_t newLength) noexcept;
    void CopyUnits(char16_t* target, int32_t index, int32_t count) const noexcept;
    char16_t* OpenGap(int32_t index, int64_t count);

    // Don't change this layout: libraries that load this one pass texts in this form, blocks included.
    static constexpr uint8_t literal = 1;
    const void* characters = "";  // literal: 8-bit characters; otherwise UTF-16 behind a BlockHeader
    int32_t length = 0;
    uint8_t flags = literal;
};

RString RMakeEmptyString();

int RHexDigitValue(char16_t digit);  // 0 to 15; throws if it isn't a hexadecimal digit

// Writes the text as UTF-8, for logs and test messages.
std::ostream& operator<<(std::ostream& stream, const RString& text);
