#pragma once

#include <concepts>
#include <optional>
#include <type_traits>

#include "foundation/texts/RStringList.h"
#include "gui/descriptions/RWindowDescription.h"
#include "streams/xml/RXMLItem.h"
#include "values/REnumNames.h"

// The text of an attribute, as a member or a setter of a control wants it.
class RDescribedValue {
public:
    // Whole numbers go to a limit in both directions. This one keeps lengths and counts so small that sums
    // and products of them stay numbers.
    static constexpr int64_t usualLimit = 10'000;

    RDescribedValue(const RString& given, int64_t itsLimit, const RXMLItem& element,
                    RDescriptionRemarks& allRemarks)
        : text(given), limit(itsLimit), item(element), remarks(allRemarks) {}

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

// A row in the table of what elements say about a T:
//
//     constexpr RDescribedKey<RControl> keys[] = {{"tabstop", RSet<&RControl::isTabStop>},
//                                                 {"font", RSet<&RControl::SetFont>}};
template <class T>
struct RDescribedKey {
    const char* name;
    void (*set)(T& target, const RDescribedValue& value);
    int64_t limit = RDescribedValue::usualLimit;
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

// An element of a description while it is read. It knows what has been asked for: the rest is a mistake of
// its writer.
class RDescribedElement {
public:
    RDescribedElement(const RXMLItem& element, RDescriptionRemarks& allRemarks)
        : item(element), remarks(allRemarks) {}
    RDescribedElement(const RDescribedElement&) = delete;
    RDescribedElement& operator=(const RDescribedElement&) = delete;

    std::optional<RDescribedValue> Find(const char* key, int64_t limit = RDescribedValue::usualLimit);
    // The same for keys that all controls have: remarks don't name them.
    std::optional<RDescribedValue> FindCommon(const char* key, int64_t limit = RDescribedValue::usualLimit);
    template <class T>
    T Get(const char* key, T otherwise) {
        const std::optional<RDescribedValue> value = Find(key);
        return value ? value->To<T>() : otherwise;
    }
    RString GetText(const char* key) { return Get(key, RString()); }
    RString GetRequiredText(const char* key);  // or it throws

    // In the order of the table.
    template <class T, size_t count>
    void Read(std::type_identity_t<T>& target, const RDescribedKey<T> (&keys)[count]) {
        for (const RDescribedKey<T>& key : keys)
            if (const auto value = Find(key.name, key.limit)) key.set(target, *value);
    }

    // Elements in it. Where a read fails, there is a remark.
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

    // Does the whole reading of it, and remarks on what is left then.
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
    std::vector<const void*> used;  // attributes and elements
    RStringList knownKeys;          // that have been asked for, used or not
    RStringList knownParts;
};
