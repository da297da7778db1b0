#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <utility>

#include "foundation/RList.h"
#include "foundation/RTaggedValue.h"
#include "foundation/texts/RString.h"

template <class T>
struct RKeyedEntry {
    RString key;
    T value;
};

// A list of named values, sorted by name. Names are compared without regard to case and accents.
template <class T>
class RKeyedList : public RList<RKeyedEntry<T>> {
public:
    // Inserts a value before any others with the same name. Returns its index.
    int32_t InsertSorted(const RString& key, T value) {
        const auto position = std::lower_bound(this->begin(), this->end(), key,
                                               [](const RKeyedEntry<T>& entry, const RString& name) {
                                                   return entry.key.CompareNoCase(name) < 0;
                                               });
        return this->InsertAt(static_cast<int32_t>(position - this->begin()), {key, std::move(value)});
    }

    int32_t FindSorted(int32_t low, int32_t high, const RString& key) const noexcept {
        return RFindSorted(low, high, [&](int32_t index) {
            return (*this)[static_cast<size_t>(index)].key.CompareNoCase(key);
        });
    }
    int32_t FindSorted(const RString& key) const noexcept { return FindSorted(0, this->Count() - 1, key); }
};

// Like RKeyedList, but for many names: a hash table of N sorted lists. Find needs the right accents, because
// the hash includes them.
template <class T, uint32_t N>
class RBucketTable {
public:
    void Insert(const RString& key, T value) {
        buckets[key.GetHash() % N].InsertSorted(key, std::move(value));
        ++count;
    }

    // Returns the value, or null if there is none.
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
