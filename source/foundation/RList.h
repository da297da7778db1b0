#pragma once

#include <algorithm>
#include <cstdint>
#include <utility>
#include <vector>

#include "foundation/RException.h"

// A std::vector that counts with int32_t, clamps where it inserts and refuses to remove what is not there.
// Who owns the items is said by their type: values, std::unique_ptr or plain pointers.
template <class T>
class RList : public std::vector<T> {
public:
    using std::vector<T>::vector;

    int32_t Count() const noexcept { return static_cast<int32_t>(this->size()); }

    T& Append(T item) { return this->emplace_back(std::move(item)); }

    int32_t InsertAt(int32_t index, T item) {
        const int32_t place = std::clamp(index, 0, Count());
        this->insert(this->begin() + place, std::move(item));
        return place;
    }

    // Hands the item out, so that a caller who wants to keep an owned one can.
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

// The one binary search of the system. compare(index) tells how the item there stands to what is sought:
// below 0, 0 or above. Among equal items it finds the one it meets first; -1 when there is none.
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
