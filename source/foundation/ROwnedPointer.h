#pragma once

#include <utility>

// A smart pointer to an object that may belong to somebody else. It deletes the object only if it owns it.
template <class T>
class ROwnedPointer {
public:
    ROwnedPointer() noexcept = default;
    explicit ROwnedPointer(T* object, bool isOwned = true) noexcept : pointer(object), owned(isOwned) {}
    ROwnedPointer(ROwnedPointer&& other) noexcept
        : pointer(std::exchange(other.pointer, nullptr)), owned(other.owned) {}
    ROwnedPointer& operator=(ROwnedPointer&& other) noexcept {
        ROwnedPointer old(std::exchange(pointer, std::exchange(other.pointer, nullptr)), owned);
        owned = other.owned;
        return *this;
    }
    ~ROwnedPointer() { Release(); }

    void Release() {
        if (T* const object = std::exchange(pointer, nullptr); owned) delete object;
    }

    T* Get() const noexcept { return pointer; }
    T* operator->() const noexcept { return pointer; }
    explicit operator bool() const noexcept { return pointer != nullptr; }

private:
    T* pointer = nullptr;
    bool owned = true;
};
