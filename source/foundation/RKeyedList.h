#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <utility>

#include "foundation/RList.h"
#include "foundation/RTaggedValue.h"
#include "foundation/texts/RString.h"

// Values under names, in the order of the names. Case and accents do not count.
template <class T>
struct RKeyedEntry {
    RString key;
    T value;
};

template <class T>
class RKeyedList : public RList<RKeyedEntry<T>> {
public:
    // Before those that have the same name already. Gives the new index.
    int32_t InsertSorted(const RString& key, T value) {
        const auto place = std::lower_bound(this->begin(), this->end(), key,
                                            [](const RKeyedEntry<T>& entry, const RString& name) {
                                                return entry.key.CompareNoCase(name) < 0;
                                            });
        return this->InsertAt(static_cast<int32_t>(place - this->begin()), {key, std::move(value)});
    }

    int32_t FindSorted(int32_t low, int32_t high, const RString& key) const noexcept {
        return RFindSorted(low, high, [&](int32_t index) {
            return (*this)[static_cast<size_t>(index)].key.CompareNoCase(key);
        });
    }
    int32_t FindSorted(const RString& key) const noexcept { return FindSorted(0, this->Count() - 1, key); }
};

// The same for many names: N lists, a power of two, and a name's hash says which.
template <class T, uint32_t N>
class RBucketTable {
public:
    void Insert(const RString& key, T value) {
        buckets[key.GetHash() % N].InsertSorted(key, std::move(value));
        ++count;
    }

    // The value, or null.
    T* Find(const RString& key) noexcept {
        auto& bucket = buckets[key.GetHash() % N];
        const int32_t index = bucket.FindSorted(key);
        return index < 0 ? nullptr : &bucket[static_cast<size_t>(index)].value;
    }

    int32_t Count() const noexcept { return count; }

    RTaggedValue attachment;

private:
    std::array<RKeyedList<T>, N> buckets;
    int32_t count = 0;
};
