#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <string_view>
#include <type_traits>

#include "foundation/RException.h"
#include "foundation/RFormatter.h"
#include "foundation/RString.h"

// Files, styles and controls know the entries of an enumeration by their names. The names stand beside the
// enumeration, and its last entry says how many there must be:
//
//     enum class RSwing : int32_t { Straight, Dotted };
//     template <>
//     inline constexpr REnumTable<RSwing::Dotted> REnumNames<RSwing>{{"Straight", "Dotted"}};
//
// Then RGetEnumName(RSwing::Dotted) is "Dotted", and RParseEnum<RSwing>("DOTTED") finds it again.

// Finds names by a hash of their first letters. How many letters is settled by the names themselves: as few
// as tell them apart well. There are as many slots as names. A name stands in the slot of its hash, or, when
// that is taken, in one that no hash leads to; the chain that begins in the slot of the hash leads there.
template <int32_t count>
class REnumNameHash {
public:
    constexpr explicit REnumNameHash(const std::array<const char*, count>& names) {
        const std::array<int32_t, count> slots = ChoosePrefix(names);
        std::array<bool, count> isTaken{};
        std::array<bool, count> isPlaced{};
        nextSlot.fill(endOfChain);
        for (int32_t name = 0; name < count; ++name) {
            if (isTaken[slots[name]]) continue;
            isTaken[slots[name]] = isPlaced[name] = true;
            entryOfSlot[slots[name]] = name;
        }
        int32_t freeSlot = 0;
        for (int32_t name = 0; name < count; ++name) {
            if (isPlaced[name]) continue;
            while (isTaken[freeSlot])
                ++freeSlot;
            entryOfSlot[freeSlot] = name;
            nextSlot[freeSlot] = nextSlot[slots[name]];
            nextSlot[slots[name]] = freeSlot++;
        }
    }

    // Calls test(entry) for each entry whose name may be this text.
    template <class Test>
    void ForEachCandidate(const RString& text, const Test& test) const {
        uint32_t hash = seed;
        for (int32_t index = 0; index < std::min(prefixLength, text.Length()); ++index)
            hash ^= HashCharacter(text[index], index);
        for (auto slot = static_cast<int32_t>(hash % count); slot != endOfChain; slot = nextSlot[slot])
            test(entryOfSlot[slot]);
    }

private:
    static constexpr int32_t endOfChain = count;
    static constexpr uint32_t seed = 1;

    static constexpr uint32_t HashCharacter(char16_t character, int32_t index) {
        const int folded = character >= u'A' && character <= u'Z' ? character + 32 : character;
        return static_cast<uint32_t>(static_cast<int8_t>(folded) * (index + 5));
    }

    // Sets prefixLength and gives the slot that each name hashes to. A longer prefix must pay for its letters
    // with fewer collisions.
    constexpr std::array<int32_t, count> ChoosePrefix(const std::array<const char*, count>& names) {
        size_t longest = 0;
        for (const char* const name : names)
            longest = std::max(longest, std::string_view(name).size());

        std::array<uint32_t, count> hashes{};
        hashes.fill(seed);
        std::array<int32_t, count> best{};
        int32_t bar = INT32_MAX;
        for (int32_t length = 1; length <= static_cast<int32_t>(longest); ++length) {
            std::array<int32_t, count> slots{};
            std::array<int32_t, count> used{};
            int32_t collisions = 0;
            int32_t largest = 0;
            for (int32_t name = 0; name < count; ++name) {
                const std::string_view text = names[name];
                const auto last = static_cast<size_t>(length - 1);
                if (last < text.size())
                    hashes[name] ^= HashCharacter(static_cast<unsigned char>(text[last]), length - 1);
                slots[name] = static_cast<int32_t>(hashes[name] % count);
                largest = std::max(largest, ++used[slots[name]]);
                if (used[slots[name]] > 1) ++collisions;
            }
            const int32_t cost = collisions * largest;
            if (length + cost >= bar) continue;
            bar = length / 4 + cost;
            prefixLength = length;
            best = slots;
            if (largest <= 2) break;
        }
        return best;
    }

    int32_t prefixLength = 1;
    std::array<int32_t, count> entryOfSlot{};
    std::array<int32_t, count> nextSlot{};
};

template <auto last>
class REnumTable {
public:
    static constexpr int32_t count = static_cast<int32_t>(last) + 1;

    // The fallback is what an empty text and an unknown name read as. With a type name an unknown name is an
    // error that tells it.
    constexpr explicit REnumTable(const char* const (&entryNames)[count], int32_t fallbackEntry = 0,
                                  const char* strictTypeName = nullptr)
        : names(std::to_array(entryNames)), hash(names), fallback(fallbackEntry), typeName(strictTypeName) {}

    RString GetName(int32_t index) const noexcept {
        return index >= 0 && index < count ? RString::FromStaticText(names[static_cast<size_t>(index)])
                                           : RString();
    }

    int32_t Parse(const RString& text) const {
        if (text.IsEmpty()) return fallback;
        int32_t found = count;
        hash.ForEachCandidate(text, [&](int32_t entry) {
            if (entry < found && text.EqualsNoCase(GetName(entry))) found = entry;
        });
        if (found != count) return found;
        if (typeName) throw RException(RFormat("Invalid {0} identifier to parse ({1}).", typeName, text));
        return fallback;
    }

private:
    std::array<const char*, count> names;
    REnumNameHash<count> hash;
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
