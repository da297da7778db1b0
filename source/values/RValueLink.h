#pragma once

#include <atomic>
#include <concepts>

// Where a value keeps its number: for itself, or in a field of the owner. A field may be read by the audio
// thread meanwhile, as a std::atomic_ref.
//     RValueNumber<double> own(0.5);
//     RValueNumber<double> shared(&settings.depth);
template <class T>
class RValueLink {
public:
    RValueLink(T number) noexcept : ownNumber(number) {}
    RValueLink(std::same_as<T*> auto field) noexcept : target(field) {}

    bool IsLinked() const noexcept { return target != nullptr; }  // to a field of the owner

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
