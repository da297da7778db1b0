#pragma once

#include <cstdint>

// The random number generator of the whole process. Any thread may use it; two threads that call it at the
// same time may get the same number.
class RRandom {
public:
    static uint32_t Next() noexcept;
    static void SetState(uint32_t state) noexcept;  // makes the following numbers reproducible

    static int32_t GetIndex(int32_t count) noexcept;  // 0 to count - 1, but never above 65,535
    static bool FlipCoin() noexcept;
    static double GetUniform() noexcept;    // 0 to 1
    static double GetSymmetric() noexcept;  // above -1, up to 1
};

// Provides random seeds for new objects, mainly signal generators, so that each has a sequence of its own.
class RRandomSeed {
public:
    static uint64_t Next() noexcept;
    static void SetState(uint64_t state) noexcept;
};
