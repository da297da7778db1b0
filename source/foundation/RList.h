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

    void AppendAll(const RList& other) { this->insert(this->end(), other.begin(), other.end()); }
};
