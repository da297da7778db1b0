#include "foundation/texts/RString.h"

#include <algorithm>
#include <bit>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <new>

#include "foundation/texts/RCharBaseTable.h"
#include "foundation/texts/RCharacters.h"

static_assert(sizeof(RString) == 16);

namespace {

char16_t ToUpper(char16_t character) noexcept {
    return character >= u'a' && character <= u'z' ? static_cast<char16_t>(character - 32) : character;
}

char16_t Same(char16_t character) noexcept {
    return character;
}

template <char16_t (*FoldCase)(char16_t) noexcept>
int CompareFolded(const RString& a, int32_t aIndex, const RString& b, int32_t bIndex,
                  int32_t count) noexcept {
    for (; count > 0; ++aIndex, ++bIndex, --count) {
        const char16_t aUnit = a[aIndex];
        const char16_t bUnit = b[bIndex];
        if (aUnit != bUnit) {
            const int difference = FoldCase(RFoldAccent(aUnit)) - FoldCase(RFoldAccent(bUnit));
            if (difference != 0) return difference;
        }
        if (aUnit == 0) return 0;
    }
    return 0;
}

}  // namespace

char16_t RFoldAccent(char16_t character) noexcept {
    if (character < RCharBaseTable.front().character) return character;
    const auto found =
        std::lower_bound(RCharBaseTable.begin(), RCharBaseTable.end(), character,
                         [](const RCharBase& row, char16_t key) { return row.character < key; });
    return found != RCharBaseTable.end() && found->character == character ? found->base : character;
}

RString RString::FromStaticText(const char* text) noexcept {
    RString result;
    if (!text) return result;
    result.characters = text;
    result.length = static_cast<int32_t>(std::strlen(text));
    return result;
}

RString RString::FromCText(const char* text) {
    return std::move(RString().AppendText(text));
}

RString RString::FromWideText(const char16_t* text) {
    return text ? FromWideText(std::u16string_view(text)) : RString();
}

RString RString::FromWideText(std::u16string_view text) {
    return std::move(RString().AppendWide(text));
}

RString RString::FromChar(char16_t character) {
    return character ? FromWideText(std::u16string_view(&character, 1)) : RString();
}

RString RString::Format(const char* format, ...) {
    char buffer[8192];
    va_list arguments;
    va_start(arguments, format);
    const int written = std::vsnprintf(buffer, sizeof buffer, format, arguments);
    va_end(arguments);
    return written < 0 ? RString() : FromCText(buffer);
}

void RString::Release() noexcept {
    if (ReferenceCount().fetch_sub(1, std::memory_order_acq_rel) == 1) std::free(GetHeader());
}

bool operator==(const RString& a, const RString& b) noexcept {
    if (a.length != b.length) return false;
    if (a.characters == b.characters && a.IsLiteral() == b.IsLiteral()) return true;
    if (!a.IsLiteral() && !b.IsLiteral()) return std::equal(a.Units(), a.Units() + a.length, b.Units());
    for (int32_t index = 0; index < a.length; ++index)
        if (a[index] != b[index]) return false;
    return true;
}

void RString::SetLength(int32_t newLength) noexcept {
    length = newLength;
    WritableUnits()[newLength] = 0;
}

void RString::CopyUnits(char16_t* target, int32_t index, int32_t count) const noexcept {
    if (IsLiteral())
        std::transform(Bytes() + index, Bytes() + index + count, target,
                       [](char byte) { return static_cast<char16_t>(static_cast<signed char>(byte)); });
    else
        std::copy_n(Units() + index, count, target);
}

void RString::Reserve(int32_t units) {
    const bool owned = !IsLiteral() && ReferenceCount().load(std::memory_order_acquire) == 1;
    const uint64_t needed =
        sizeof(BlockHeader) + (static_cast<uint64_t>(std::max(units, length)) + 1) * sizeof(char16_t);
    if (owned && static_cast<uint64_t>(GetHeader()->capacity) >= needed) return;

    // Allocate powers of two, so that repeated appending stays fast.
    const uint64_t size = std::bit_ceil(needed);
    if (size > INT32_MAX) throw std::bad_alloc();
    auto* block = static_cast<BlockHeader*>(owned ? std::realloc(GetHeader(), size) : std::malloc(size));
    if (!block) throw std::bad_alloc();
    block->capacity = static_cast<int32_t>(size);
    block->references = 1;
    auto* const units16 = reinterpret_cast<char16_t*>(block + 1);
    if (!owned) {
        CopyUnits(units16, 0, length);
        units16[length] = 0;
        if (!IsLiteral()) Release();
    }
    characters = units16;
    flags = 0;
}

// Inserts `count` characters at `index`, which the caller must fill in.
char16_t* RString::OpenGap(int32_t index, int64_t count) {
    if (count > INT32_MAX - 1 - length) throw std::bad_alloc();
    const int32_t newLength = length + static_cast<int32_t>(count);
    Reserve(newLength);
    char16_t* const gap = WritableUnits() + index;
    std::copy_backward(gap, WritableUnits() + length, WritableUnits() + newLength);
    SetLength(newLength);
    return gap;
}

void RString::Insert(int32_t index, const RString& text) {
    if (text.IsEmpty()) return;
    const RString copy = text;  // the argument may be this object
    copy.CopyUnits(OpenGap(std::clamp(index, 0, length), copy.length), 0, copy.length);
}

RString& RString::Append(const RString& other) {
    if (IsEmpty() && IsLiteral()) return *this = other;
    Insert(length, other);
    return *this;
}

RString& RString::AppendPart(const RString& other, int32_t index, int32_t count) {
    if (index < 0 || index >= other.length || count <= 0) return *this;
    const RString copy = other;  // the argument may be this object
    count = std::min(count, copy.length - index);
    copy.CopyUnits(OpenGap(length, count), index, count);
    return *this;
}

RString& RString::AppendText(const char* text) {
    Insert(length, FromStaticText(text));
    return *this;
}

RString& RString::AppendWide(std::u16string_view text) {
    if (!text.empty())
        std::copy(text.begin(), text.end(), OpenGap(length, static_cast<int64_t>(text.size())));
    return *this;
}

RString& RString::AppendNewLine() {
    return AppendWide(u"\n");
}

RString operator+(const RString& a, const RString& b) {
    RString sum = a;
    sum.Append(b);
    return sum;
}

RString RString::UpperCase() const {
    RString result = *this;
    result.Reserve(length);
    std::transform(result.Units(), result.Units() + length, result.WritableUnits(), ToUpper);
    return result;
}

RString RString::LowerCase() const {
    RString result = *this;
    result.Reserve(length);
    std::transform(result.Units(), result.Units() + length, result.WritableUnits(), RToLower);
    return result;
}

RString RString::SubString(int32_t index, int32_t count) const {
    if (index < 0 || index >= length || count <= 0) return {};
    count = std::min(count, length - index);
    if (count == length) return *this;
    return std::move(RString().AppendPart(*this, index, count));
}

// Uses only a few characters of a long text, so that hashing a name takes the same time whatever its length.
uint32_t RString::GetHash() const noexcept {
    const bool isShort = length < 16;
    const int32_t end = isShort ? length : std::min(length / 4, 8);
    uint32_t hash = 0;
    for (int32_t index = 0; index < end; index += isShort ? 1 : 4) {
        const auto lowByte = static_cast<int8_t>(RToLower((*this)[index]));
        hash ^= static_cast<uint32_t>(lowByte) << index;
    }
    return hash;
}

int RString::CompareNoCase(const RString& other) const noexcept {
    return CompareFolded<RToLower>(*this, 0, other, 0, INT32_MAX);
}

int RString::CompareNoCaseAt(int32_t index, const RString& other, int32_t otherIndex,
                             int32_t count) const noexcept {
    return CompareFolded<RToLower>(*this, std::clamp(index, 0, length), other,
                                   std::clamp(otherIndex, 0, other.length), count);
}

int RString::CompareNoAccents(const RString& other) const noexcept {
    return CompareFolded<Same>(*this, 0, other, 0, INT32_MAX);
}

RString RMakeEmptyString() {
    return {};
}
