#include "foundation/texts/REncoding.h"

#include <algorithm>

#include "foundation/RThrow.h"
#include "foundation/texts/RCharBaseTable.h"
#include "foundation/texts/RCodePage.h"

namespace {

constexpr char16_t brokenSequence = 1;

std::string_view UpToZero(std::string_view bytes) noexcept {
    return bytes.substr(0, bytes.find('\0'));
}

// Returns the end of a run of ASCII characters. Most texts are nothing else, so they convert in one go.
template <class Unit>
const Unit* SkipASCII(const Unit* unit, const Unit* end) noexcept {
    return std::find_if(unit, end,
                        [](Unit value) { return static_cast<std::make_unsigned_t<Unit>>(value) > 0x7F; });
}

class ASCIICodec final : public REncoding::Codec {
    RString GetName() const override { return "ascii"; }

    void Decode(std::string_view bytes, std::u16string& text) const override {
        for (const char byte : UpToZero(bytes))
            text.push_back(static_cast<char16_t>(static_cast<signed char>(byte)));
    }

    void Encode(std::u16string_view text, std::string& bytes) const override {
        for (const char16_t unit : text)
            bytes.push_back(static_cast<char>(RFoldAccent(unit)));
    }
};

class UTF8Codec final : public REncoding::Codec {
    RString GetName() const override { return "utf8"; }

    // Each byte gives one UTF-16 unit at most, so the text gets that length and is truncated at the end.
    void Decode(std::string_view bytes, std::u16string& text) const override {
        bytes = UpToZero(bytes);
        const size_t oldLength = text.size();
        text.resize(oldLength + bytes.size());
        char16_t* unit = text.data() + oldLength;
        const char* byte = bytes.data();
        const char* const end = byte + bytes.size();
        while (byte != end) {
            const char* const runEnd = SkipASCII(byte, end);
            unit = std::copy(byte, runEnd, unit);
            byte = runEnd;
            if (byte != end) byte = DecodeSequence(byte, end, unit);
        }
        text.resize(static_cast<size_t>(unit - text.data()));
    }

    // Decodes one multi-byte character. A byte that breaks the sequence is then read as a new start.
    static const char* DecodeSequence(const char* byte, const char* end, char16_t*& unit) noexcept {
        const auto first = static_cast<uint8_t>(*byte++);
        const int following = first >= 0xF8   ? 0
                              : first >= 0xF0 ? 3
                              : first >= 0xE0 ? 2
                              : first >= 0xC0 ? 1
                                              : 0;
        if (following == 0) return byte;

        uint32_t codePoint = first & (0x3Fu >> following);
        for (int index = 0; index < following; ++index, ++byte) {
            if (byte == end || (static_cast<uint8_t>(*byte) & 0xC0) != 0x80) {
                *unit++ = brokenSequence;
                return byte;
            }
            codePoint = (codePoint << 6) | (static_cast<uint8_t>(*byte) & 0x3F);
        }
        if (codePoint > 0xFFFF) {
            *unit++ = static_cast<char16_t>(0xD800 + ((codePoint - 0x10000) >> 10));
            *unit++ = static_cast<char16_t>(0xDC00 + (codePoint & 0x3FF));
        } else if (codePoint != 0xFEFF) {  // skip byte-order marks
            *unit++ = codePoint == 0 ? brokenSequence : static_cast<char16_t>(codePoint);
        }
        return byte;
    }

    // Unpaired surrogates are skipped.
    void Encode(std::u16string_view text, std::string& bytes) const override {
        const char16_t* unit = text.data();
        const char16_t* const end = unit + text.size();
        while (unit != end) {
            const char16_t* const runEnd = SkipASCII(unit, end);
            const size_t oldSize = bytes.size();
            bytes.resize(oldSize + static_cast<size_t>(runEnd - unit));
            std::transform(unit, runEnd, bytes.data() + oldSize,
                           [](char16_t value) { return static_cast<char>(value); });
            unit = runEnd;
            if (unit == end) return;

            const uint32_t first = *unit++;
            const bool isHigh = first >= 0xD800 && first <= 0xDBFF;
            const bool isLow = first >= 0xDC00 && first <= 0xDFFF;
            if (isHigh && unit != end && *unit >= 0xDC00 && *unit <= 0xDFFF)
                EncodeCodePoint(0x10000 + ((first - 0xD800) << 10) + (*unit++ - 0xDC00u), bytes);
            else if (!isHigh && !isLow)
                EncodeCodePoint(first, bytes);
        }
    }

    static void EncodeCodePoint(uint32_t codePoint, std::string& bytes) {
        const auto rest = [&](int shift) { return static_cast<char>(0x80 | ((codePoint >> shift) & 0x3F)); };
        if (codePoint < 0x800)
            bytes.append({static_cast<char>(0xC0 | (codePoint >> 6)), rest(0)});
        else if (codePoint < 0x10000)
            bytes.append({static_cast<char>(0xE0 | (codePoint >> 12)), rest(6), rest(0)});
        else
            bytes.append({static_cast<char>(0xF0 | (codePoint >> 18)), rest(12), rest(6), rest(0)});
    }
};

class UTF16Codec final : public REncoding::Codec {
    RString GetName() const override { return "utf16"; }
    std::string_view GetHeader() const override { return "\xFF\xFE"; }
    int32_t GetUnitSize() const override { return 2; }

    void Decode(std::string_view bytes, std::u16string& text) const override {
        for (size_t index = 0; index + 1 < bytes.size(); index += 2) {
            const int unit = static_cast<uint8_t>(bytes[index]) | static_cast<uint8_t>(bytes[index + 1]) << 8;
            if (unit == 0) return;
            text.push_back(static_cast<char16_t>(unit));
        }
    }

    void Encode(std::u16string_view text, std::string& bytes) const override {
        for (const char16_t unit : text)
            bytes.append({static_cast<char>(unit), static_cast<char>(unit >> 8)});
    }
};

class TableCodec final : public REncoding::Codec {
public:
    const RCodePage* page = nullptr;

    RString GetName() const override { return RString::FromStaticText(page->names[0]); }

    void Decode(std::string_view bytes, std::u16string& text) const override {
        for (const char character : UpToZero(bytes)) {
            const auto byte = static_cast<uint8_t>(character);
            text.push_back(byte < 0x80 ? byte : page->upperHalf[byte - 0x80u]);
        }
    }

    void Encode(std::u16string_view text, std::string& bytes) const override {
        const auto& table = page->upperHalf;
        for (const char16_t unit : text) {
            if (unit < 0x80)
                bytes.push_back(static_cast<char>(unit));
            else if (const auto found = std::find(table.begin(), table.end(), unit); found != table.end())
                bytes.push_back(static_cast<char>(0x80 + (found - table.begin())));
        }
    }
};

const ASCIICodec ascii;
const UTF8Codec utf8;
const UTF16Codec utf16;

}  // namespace

const REncoding::Codec& REncoding::GetUTF8() noexcept {
    return utf8;
}

const REncoding::Codec& REncoding::GetCodec(const RString& name) {
    const auto isName = [&](const char* alias) {
        return alias && name.EqualsNoCase(RString::FromStaticText(alias));
    };
    if (name.IsEmpty()) return ascii;
    if (isName("utf8") || isName("utf-8")) return utf8;
    if (isName("utf16") || isName("utf-16")) return utf16;

    static const auto codecs = [] {
        std::array<TableCodec, RCodePages.size()> result;
        for (size_t index = 0; index < result.size(); ++index)
            result[index].page = &RCodePages[index];
        return result;
    }();
    for (const TableCodec& codec : codecs)
        if (std::any_of(codec.page->names.begin(), codec.page->names.end(), isName)) return codec;
    RThrow("No codec found for encoding {0}.", name);
}
