#pragma once

#include <algorithm>
#include <cstdint>
#include <utility>
#include <vector>

#include "foundation/RException.h"

// A std::vector that counts with int32_t. InsertAt clamps the index, and RemoveAt throws if the index is
// invalid. The item type shows who owns the items: values, std::unique_ptr or plain pointers.
template <class T>
class RList : public std::vector<T> {
public:
    using std::vector<T>::vector;

    int32_t Count() const noexcept { return static_cast<int32_t>(this->size()); }

    T& Append(T item) { return this->emplace_back(std::move(item)); }

    int32_t InsertAt(int32_t index, T item) {
        const int32_t position = std::clamp(index, 0, Count());
        this->insert(this->begin() + position, std::move(item));
        return position;
    }

    // Returns the removed item, so that the caller can keep it.
    T RemoveAt(int32_t index) {
        if (index < 0 || index >= Count()) throw RException("Index out of range.");
        T item = std::move((*this)[static_cast<size_t>(index)]);
        this->erase(this->begin() + index);
        return item;
    }

    void AppendAll(const RList& other) {
        if (this == &other) return AppendAll(RList(other));
        this->insert(this->end(), other.begin(), other.end());
    }
};

// The binary search that all sorted lists use. compare(index) returns a value below 0 if the item at that
// index comes before the wanted one, 0 if it matches, and a value above 0 if it comes after it. Returns the
// index of the first match that the search meets (not always the first in the list), or -1.
template <class Compare>
int32_t RFindSorted(int32_t low, int32_t high, const Compare& compare) {
    while (low <= high) {
        const int32_t middle = low + (high - low) / 2;
        const int order = compare(middle);
        if (order == 0) return middle;
        if (order < 0)
            low = middle + 1;
        else
            high = middle - 1;
    }
    return -1;
}
