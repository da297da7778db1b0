#pragma once

#include <atomic>
#include <concepts>

// Stores the number of a value, either in this object or in a field of the owner. Such a field is accessed
// atomically, so the audio thread may read it at the same time through a std::atomic_ref.
//     RValueNumber<double> own(0.5);
//     RValueNumber<double> shared(&settings.depth);
template <class T>
class RValueLink {
public:
    RValueLink(T number) noexcept : ownNumber(number) {}
    RValueLink(std::same_as<T*> auto field) noexcept : target(field) {}

    bool IsLinked() const noexcept { return target != nullptr; }  // the number is a field of the owner

    T Get() const noexcept {
        return target ? std::atomic_ref(*target).load(std::memory_order_relaxed) : ownNumber;
    }
    void Set(T number) noexcept {
        if (target)
            std::atomic_ref(*target).store(number, std::memory_order_relaxed);
        else
            ownNumber = number;
    }

private:
    T ownNumber{};
    T* target = nullptr;
};
