#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string_view>
#include <type_traits>

#include "foundation/RThrow.h"
#include "foundation/texts/RString.h"

// The names of an enumeration's entries, by which files, styles and controls refer to them. Define
// the names next to the enumeration, with its last entry as the template argument. It determines how
// many names there must be:
//
//     enum class RSwing : int32_t { Straight, Dotted };
//     template <>
//     inline constexpr REnumTable<RSwing::Dotted> REnumNames<RSwing>{{"Straight", "Dotted"}};
//
// RGetEnumName(RSwing::Dotted) then returns "Dotted", and RParseEnum<RSwing>("DOTTED") returns the entry. An
// entry without a name causes a compiler error.

// Returns whether an enumeration has an entry with this value. If not, __PRETTY_FUNCTION__ contains the
// value as a cast: "(RSwing)2".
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

    // `fallbackEntry` is the result of parsing an empty text or an unknown name. If `strictTypeName` is set,
    // an unknown name throws an error that mentions it.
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

// Ignores case. If two entries have the same name, this returns the first one.
template <RNamedEnum E>
E RParseEnum(const RString& text) {
    return static_cast<E>(REnumNames<E>.Parse(text));
}
