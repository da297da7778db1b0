#pragma once

#include <algorithm>
#include <array>
#include <concepts>
#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

#include "foundation/RObject.h"

// A value that can be attached to an item, a control or an image: a number, a pointer to an object that
// somebody else owns, or an object that is deleted together with this value.
class RTaggedValue {
public:
    enum Kind : int32_t { Empty, Plain, Owned };

    RTaggedValue() noexcept = default;
    RTaggedValue(std::integral auto number) noexcept : kind(Plain), payload(static_cast<int64_t>(number)) {}
    RTaggedValue(void* pointer) noexcept : kind(Plain), payload(reinterpret_cast<int64_t>(pointer)) {}
    template <std::derived_from<RObject> T>
    RTaggedValue(std::unique_ptr<T> object) noexcept
        : kind(Owned), payload(reinterpret_cast<int64_t>(static_cast<RObject*>(object.release()))) {}
    RTaggedValue(RTaggedValue&& other) noexcept { Swap(other); }
    RTaggedValue& operator=(RTaggedValue&& other) noexcept {
        RTaggedValue(std::move(other)).Swap(*this);
        return *this;
    }
    ~RTaggedValue() { Clear(); }

    void Clear() noexcept {
        if (std::exchange(kind, Empty) == Owned) delete reinterpret_cast<RObject*>(payload);
    }

    Kind GetKind() const noexcept { return kind; }
    int64_t GetNumber() const noexcept { return payload; }
    // Returns the pointer. T must be exactly the type that was stored.
    template <class T>
    T* GetPointer() const noexcept {
        return static_cast<T*>(reinterpret_cast<void*>(payload));
    }
    RObject* GetOwned() const noexcept {
        return kind == Owned ? reinterpret_cast<RObject*>(payload) : nullptr;
    }

private:
    void Swap(RTaggedValue& other) noexcept {
        std::swap(kind, other.kind);
        std::swap(payload, other.payload);
    }

    Kind kind = Empty;
    int64_t payload = 0;
};

// The arguments of one call between an effect and its host, or between two libraries (RDynamicLibrary.h).
using RTaggedValueBlock = std::array<RTaggedValue, 4>;

// Attached values, each with a number as its tag. There are only a few, so a linear search is enough.
class RTaggedDataTable {
public:
    void Set(int32_t tag, RTaggedValue value) {
        if (RTaggedValue* const old = Find(tag))
            *old = std::move(value);
        else
            slots.emplace_back(tag, std::move(value));
    }

    RTaggedValue* Find(int32_t tag) noexcept {
        const auto slot =
            std::find_if(slots.begin(), slots.end(), [&](const auto& entry) { return entry.first == tag; });
        return slot == slots.end() ? nullptr : &slot->second;
    }

    void Clear() noexcept { slots.clear(); }

private:
    std::vector<std::pair<int32_t, RTaggedValue>> slots;
};
