#pragma once

#include <cmath>
#include <concepts>
#include <cstdint>
#include <span>
#include <type_traits>

#include "foundation/texts/RString.h"
#include "streams/xml/RXMLItem.h"
#include "values/RAtomicValue.h"
#include "values/REnumNames.h"
#include "values/RNumberText.h"

// Converts a field to the text of an attribute: integers in decimal, switches as 0 or 1, enumerations by
// name, doubles with 12 significant digits, floats with 6 decimals.
template <class T>
RString RToStoredText(const T& field) {
    if constexpr (RNamedEnum<T>)
        return RGetEnumName(field);
    else if constexpr (std::same_as<T, double>)
        return RString::FromDouble(field, 12);
    else if constexpr (std::same_as<T, float>)
        return RString::FromDouble(field, 6);
    else if constexpr (std::unsigned_integral<T>)
        return RString::FromUnsigned(field);
    else if constexpr (std::integral<T>)
        return RString::FromInteger(field);
    else
        return field;
}

// A numeric field stays unchanged if the text is not a valid number.
template <class T>
void RFromStoredText(const RString& text, T& field) {
    if constexpr (RNamedEnum<T>) {
        field = RParseEnum<T>(text);
    } else if constexpr (std::floating_point<T>) {
        double number = 0.0;
        if (RTextToNumber(text, number) && std::isfinite(static_cast<T>(number)))
            field = static_cast<T>(number);
    } else if constexpr (std::integral<T>) {
        int64_t number = 0;
        if (RTextToNumber(text, number)) field = static_cast<T>(number);
    } else {
        field = text;
    }
}

// Saves or loads settings. Each class has one function for both directions, so that they always match:
//
//     void Tap::Store(const RStoreContext& context) {
//         context.Store("Mode", mode);         // always written; when it is missing, mode stays as it is
//         context.Store("Depth", depth, 0.5);  // only written when it is not 0.5; 0.5 when it is missing
//         filter.Store(context.GetSubItem("Filter"));
//     }
//
//     tap.Store(RStoreContext::Save(item));
//     tap.Store(RStoreContext::Load(item));
struct RStoreContext {
    static RStoreContext Save(RXMLItem& item) noexcept { return {true, &item}; }
    static RStoreContext Load(RXMLItem& item) noexcept { return {false, &item}; }

    bool saving;
    RXMLItem* item;

    // Returns the subitem with this name. Creates it if it doesn't exist, both when saving and when loading.
    RStoreContext GetSubItem(const RString& name) const { return {saving, item->GetOrCreateSubItem(name)}; }

    RString GetAttributeText(const RString& name) const { return item->GetAttribute(name); }

    template <class T>
    void Store(const RString& name, T& field) const {
        if (saving)
            item->SetAttribute(name, RToStoredText(field));
        else if (const RString* const text = item->FindAttribute(name))
            RFromStoredText(*text, field);
    }

    template <class T>
    void Store(const RString& name, T& field, const std::type_identity_t<T>& fallback) const {
        if (saving && IsSame(field, fallback))
            item->RemoveAttribute(name);
        else if (saving || item->FindAttribute(name))
            Store(name, field);
        else
            field = fallback;
    }

    // The same for a value that other threads read meanwhile.
    template <class T, class... Fallback>
    void Store(const RString& name, RAtomicValue<T>& value, const Fallback&... fallback) const {
        T stored = value;
        Store(name, stored, fallback...);
        if (!saving) value = stored;
    }
    // Always saves the value. A missing one is loaded as `fallback`.
    template <class T>
    void StoreAlways(const RString& name, RAtomicValue<T>& value, std::type_identity_t<T> fallback) const {
        T stored = saving ? value.Get() : fallback;
        Store(name, stored);
        if (!saving) value = stored;
    }

    // Stores an array. The name of each attribute is the prefix and an index that starts at `first`. A
    // missing number is loaded as 0.
    void StoreFloatArray(std::span<float> values, const RString& prefix, int32_t first = 0) const;
    // The same for switches and, if `fallback` is false, for other small numbers. Elements that equal
    // `fallback` are not saved.
    void StoreByteArray(std::span<int8_t> values, const RString& prefix, int32_t first, bool fallback) const;

    // Stores each record in a subitem. Saving adds subitems to the existing ones, loading adds records.
    template <class Records>
    void StoreList(Records& records, const RString& name) const {
        if (saving) {
            for (auto& record : records)
                record.Store(RStoreContext{saving, item->AppendSubItem(name)});
            return;
        }
        for (const auto& subItem : item->GetSubItems())
            if (subItem->GetName().EqualsNoCase(name))
                records.emplace_back().Store(RStoreContext{saving, subItem.get()});
    }

private:
    template <class T>
    static bool IsSame(const T& a, const T& b) {
        constexpr double relativeTolerance = 5e-12;  // files have 12 digits only
        if constexpr (std::floating_point<T>)
            return std::abs(a - b) < 1e-50 + relativeTolerance * std::abs(b);
        else
            return a == b;
    }
    RString FindElement(const RString& name, const RString& fallback) const;
};

// A context that owns its item, for copies of settings.
struct RXMLItemHolder : RStoreContext {
    explicit RXMLItemHolder(bool isSaving, const RString& name = {})
        : RStoreContext{isSaving, &ownItem}, ownItem(name) {}
    RXMLItemHolder(const RXMLItemHolder&) = delete;
    RXMLItemHolder& operator=(const RXMLItemHolder&) = delete;

    RXMLItem ownItem;
};
