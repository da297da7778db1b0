#pragma once

#include <atomic>

#include "values/RValueLink.h"

// A setting that one thread can change while others read it, above all the audio thread. It is
// as fast as a plain field:
//     RAtomicValue<bool> isInverted = false;
//     checkBox.Bind(isInverted.Link());
//     context.Store("Invert", isInverted, false);
template <class T>
class RAtomicValue {
public:
    RAtomicValue(T initial = {}) noexcept : value(initial) {}
    RAtomicValue(const RAtomicValue& other) noexcept : value(other.Get()) {}
    RAtomicValue& operator=(const RAtomicValue& other) noexcept { return *this = other.Get(); }
    RAtomicValue& operator=(T next) noexcept {
        std::atomic_ref(value).store(next, std::memory_order_relaxed);
        return *this;
    }

    T Get() const noexcept { return std::atomic_ref(const_cast<T&>(value)).load(std::memory_order_relaxed); }
    operator T() const noexcept { return Get(); }
    RValueLink<T> Link() noexcept { return &value; }

private:
    T value;
};
