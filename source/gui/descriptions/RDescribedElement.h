#pragma once

#include <concepts>
#include <optional>
#include <type_traits>

#include "foundation/texts/RStringList.h"
#include "gui/descriptions/RWindowDescription.h"
#include "streams/xml/RXMLItem.h"
#include "values/REnumNames.h"

// The text of an attribute, which can be converted to the type that a member or setter of a control needs.
class RDescribedValue {
public:
    // Integers are limited in both directions. This default keeps lengths and counts so small that their sums
    // and products don't overflow.
    static constexpr int64_t defaultLimit = 10'000;

    RDescribedValue(const RString& newText, int64_t newLimit, const RXMLItem& element,
                    RDescriptionRemarks& allRemarks)
        : text(newText), limit(newLimit), item(element), remarks(allRemarks) {}

    template <class T>
    T To() const {
        if constexpr (std::same_as<T, RString>)
            return text;
        else if constexpr (std::same_as<T, bool>)
            return static_cast<uint8_t>(ToInteger()) != 0;
        else if constexpr (RNamedEnum<T>)
            return ToEntry<T>();
        else if constexpr (std::floating_point<T>)
            return ToNumber();
        else
            return static_cast<T>(ToInteger());
    }

    void Remark(const RString& remark) const;

private:
    int64_t ToInteger() const;
    double ToNumber() const;
    template <RNamedEnum E>
    E ToEntry() const {
        const E entry = RParseEnum<E>(text);
        if (!text.EqualsNoCase(RGetEnumName(entry)))
            RemarkOnName(REnumCount<E>, [](int32_t index) { return RGetEnumName(static_cast<E>(index)); });
        return entry;
    }
    void RemarkOnName(int32_t count, RString (*getName)(int32_t index)) const;

    const RString& text;
    const int64_t limit;
    const RXMLItem& item;
    RDescriptionRemarks& remarks;
};

// An entry in a table of the attributes that elements can set in a T:
//
//     constexpr RDescribedKey<RControl> keys[] = {{"tabstop", RSet<&RControl::isTabStop>},
//                                                 {"font", RSet<&RControl::SetFont>}};
template <class T>
struct RDescribedKey {
    const char* name;
    void (*set)(T& target, const RDescribedValue& value);
    int64_t limit = RDescribedValue::defaultLimit;
};

template <class T>
struct RPlainType {
    using Type = T;
};
template <class T>
struct RPlainType<std::optional<T>> {
    using Type = T;
};
template <class T>
using RPlain = typename RPlainType<std::remove_cvref_t<T>>::Type;

template <class Class, class Result, class Argument>
RPlain<Argument> RArgumentOf(Result (Class::*)(Argument));

// Changes a member, a member of a member, or calls a setter.
template <auto member, auto... inner, class T>
void RSet(T& target, const RDescribedValue& value) {
    if constexpr (std::is_member_function_pointer_v<decltype(member)>)
        (target.*member)(value.To<decltype(RArgumentOf(member))>());
    else if constexpr (sizeof...(inner) > 0)
        RSet<inner...>(target.*member, value);
    else
        target.*member = value.To<RPlain<decltype(target.*member)>>();
}

// An element of a description while it is being read. It remembers what has been read, because everything
// else in the element is a mistake in the description.
class RDescribedElement {
public:
    RDescribedElement(const RXMLItem& element, RDescriptionRemarks& allRemarks)
        : item(element), remarks(allRemarks) {}
    RDescribedElement(const RDescribedElement&) = delete;
    RDescribedElement& operator=(const RDescribedElement&) = delete;

    std::optional<RDescribedValue> Find(const char* key, int64_t limit = RDescribedValue::defaultLimit);
    // The same for attributes that all controls have. Remarks on unknown attributes don't list them.
    std::optional<RDescribedValue> FindCommon(const char* key, int64_t limit = RDescribedValue::defaultLimit);
    template <class T>
    T Get(const char* key, T fallback) {
        const std::optional<RDescribedValue> value = Find(key);
        return value ? value->To<T>() : fallback;
    }
    RString GetText(const char* key) { return Get(key, RString()); }
    RString GetRequiredText(const char* key);  // throws if it is missing

    // Sets everything that the element specifies, in the order of the table.
    template <class T, size_t count>
    void Read(std::type_identity_t<T>& target, const RDescribedKey<T> (&keys)[count]) {
        for (const RDescribedKey<T>& key : keys)
            if (const auto value = Find(key.name, key.limit)) key.set(target, *value);
    }

    // These read elements inside this one. If that fails, they add a remark and throw.
    template <class Reader>
    void ReadPart(const RXMLItem& part, const Reader& read) {
        used.push_back(&part);
        RDescribedElement inner(part, remarks);
        inner.Try([&] { read(inner); });
    }
    template <class Reader>
    void ReadParts(const char* name, const Reader& read) {
        knownParts.push_back(RString::FromStaticText(name));
        for (const auto& part : item.GetSubItems())
            if (part->GetName().EqualsNoCase(RString::FromStaticText(name))) ReadPart(*part, read);
    }
    bool HasPart(const char* name) const { return item.FindSubItem(RString::FromStaticText(name)); }

    // Runs the function that reads the whole element, then adds a remark on everything that it has not read.
    template <class Reading>
    void Try(const Reading& read) {
        try {
            read();
        } catch (const RException& failure) {
            RemarkOnFailure(failure);
            throw;
        }
        RemarkOnRest();
    }

    void Remark(const RString& remark) const;
    const RXMLItem& GetItem() const noexcept { return item; }

private:
    void RemarkOnFailure(const RException& failure) const;
    void RemarkOnRest() const;
    void RemarkOnUnknown(const RString& kind, const RStringList& unknown, const RStringList& known) const;
    bool IsUsed(const void* part) const;

    const RXMLItem& item;
    RDescriptionRemarks& remarks;
    std::vector<const void*> used;  // attributes and elements that have been read
    RStringList knownKeys;          // that the reader knows, whether the element has them or not
    RStringList knownParts;
};
