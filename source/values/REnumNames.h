#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string_view>
#include <type_traits>

#include "foundation/RThrow.h"
#include "foundation/texts/RString.h"

// Files, styles and controls know the entries of an enumeration by their names. The names stand beside the
// enumeration, and its last entry says how many there must be:
//
//     enum class RSwing : int32_t { Straight, Dotted };
//     template <>
//     inline constexpr REnumTable<RSwing::Dotted> REnumNames<RSwing>{{"Straight", "Dotted"}};
//
// Then RGetEnumName(RSwing::Dotted) is "Dotted", and RParseEnum<RSwing>("DOTTED") finds it again.
// An entry without a name does not compile.

// The compiler spells a value that no entry has as a cast: "(RSwing)2".
template <auto value>
constexpr bool RIsEnumEntry() {
    constexpr std::string_view spelling = __PRETTY_FUNCTION__;
    const char next = spelling[spelling.rfind(')') + 1];
    return next < '0' || next > '9';
}

template <auto entry>
concept RLastEnumEntry = !RIsEnumEntry<static_cast<decltype(entry)>(static_cast<int32_t>(entry) + 1)>();

template <auto last>
requires RLastEnumEntry<last>
class REnumTable {
public:
    static constexpr int32_t count = static_cast<int32_t>(last) + 1;

    // The fallback is what an empty text and an unknown name read as. With a type name an unknown name is an
    // error that tells it.
    template <size_t nameCount>
    requires(nameCount == count) constexpr explicit REnumTable(const char* const (&entryNames)[nameCount],
                                                               int32_t fallbackEntry = 0,
                                                               const char* strictTypeName = nullptr)
        : names(std::to_array(entryNames)), fallback(fallbackEntry), typeName(strictTypeName) {}

    RString GetName(int32_t index) const noexcept {
        return index >= 0 && index < count ? RString::FromStaticText(names[static_cast<size_t>(index)])
                                           : RString();
    }

    int32_t Parse(const RString& text) const {
        if (text.IsEmpty()) return fallback;
        for (int32_t entry = 0; entry < count; ++entry)
            if (text.EqualsNoCase(GetName(entry))) return entry;
        if (typeName) RThrow("Invalid {0} identifier to parse ({1}).", typeName, text);
        return fallback;
    }

private:
    std::array<const char*, count> names;
    int32_t fallback;
    const char* typeName;
};

template <class E>
inline constexpr std::nullptr_t REnumNames = nullptr;

template <class E>
concept RNamedEnum = std::is_enum_v<E> && requires {
    REnumNames<E>.count;
};

template <RNamedEnum E>
inline constexpr int32_t REnumCount = REnumNames<E>.count;

template <RNamedEnum E>
RString RGetEnumName(E value) noexcept {
    return REnumNames<E>.GetName(static_cast<int32_t>(value));
}

// Case does not count. Where two entries share a name it means the first.
template <RNamedEnum E>
E RParseEnum(const RString& text) {
    return static_cast<E>(REnumNames<E>.Parse(text));
}
