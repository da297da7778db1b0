#pragma once

#include <cstdint>

// The random generator that the whole program shares. Any thread may use it; two at once may get the same
// number.
class RRandom {
public:
    static uint32_t Next() noexcept;
    static void SetState(uint32_t state) noexcept;  // what follows is then always the same

    static int32_t GetIndex(int32_t count) noexcept;  // 0 to count - 1, at most 65,535
    static bool GetCoin() noexcept;
    static double GetUniform() noexcept;    // 0 to 1
    static double GetSymmetric() noexcept;  // -1 to 1, nearly
};

// Gives new objects, signal generators above all, a random state of their own.
class RRandomSeed {
public:
    static uint64_t Next() noexcept;
    static void SetState(uint64_t state) noexcept;
};
