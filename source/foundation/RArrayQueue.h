#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <iterator>
#include <utility>
#include <vector>

#include "foundation/RThrow.h"

// A FIFO queue in one block of memory. The block never shrinks: once it is large enough, pushing and popping
// don't allocate. Not thread-safe; the owner's lock must guard it.
template <class T>
class RArrayQueue {
public:
    int32_t Count() const noexcept { return static_cast<int32_t>(items.size() - poppedCount); }
    bool IsEmpty() const noexcept { return items.size() == poppedCount; }

    // The queued items, oldest first.
    T* begin() noexcept { return items.data() + poppedCount; }
    T* end() noexcept { return items.data() + items.size(); }

    void Push(T item) {
        MakeRoom(1);
        items.push_back(std::move(item));
    }
    void Push(const T* source, int32_t count) {
        MakeRoom(count);
        items.insert(items.end(), source, source + count);
    }

    T Pop() {
        T item{};
        Pop(&item, 1);
        return item;
    }
    // Takes exactly `count` items. If there are fewer, this throws and removes none.
    void Pop(T* target, int32_t count) {
        if (count > Count()) RThrow("Not enough data in the queue.");
        std::move(begin(), begin() + count, target);
        Skip(count);
    }
    void Skip(int32_t count) noexcept {
        poppedCount += static_cast<size_t>(std::clamp(count, 0, Count()));
        if (IsEmpty()) Clear();
    }

    void RemoveAll(const T& item) {
        items.erase(std::remove(items.begin() + static_cast<ptrdiff_t>(poppedCount), items.end(), item),
                    items.end());
    }
    void Clear() noexcept {
        items.clear();
        poppedCount = 0;
    }

private:
    // Moves the queued items to the front of the block if `count` more would not fit after them.
    void MakeRoom(int32_t count) {
        if (items.size() + static_cast<size_t>(count) <= items.capacity()) return;
        items.erase(items.begin(), items.begin() + static_cast<ptrdiff_t>(poppedCount));
        poppedCount = 0;
    }

    std::vector<T> items;
    size_t poppedCount = 0;  // items at the front that have been popped
};
