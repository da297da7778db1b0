#pragma once

#include <immintrin.h>

#include <cstdint>

// The floating-point settings that all our code expects, for a scope: no exceptions, rounding to the nearest,
// and numbers too small for their full precision count as 0, since a processor takes a hundred times as long
// with them. Hosts call on threads with settings of any kind, and get theirs back.
class RFloatingPointScope {
public:
    RFloatingPointScope() noexcept : hostsVector(_mm_getcsr()) {
        asm volatile("fnstcw %0" : "=m"(hostsScalar));
        _mm_setcsr(vectorSettings);
        asm volatile("fldcw %0" : : "m"(scalarSettings));
    }
    ~RFloatingPointScope() {
        _mm_setcsr(hostsVector);
        // What has come up meanwhile would come out there. To clear it takes as long as all the rest.
        constexpr uint16_t allMasked = 0x3F;
        if ((hostsScalar & allMasked) != allMasked) asm volatile("fnclex");
        asm volatile("fldcw %0" : : "m"(hostsScalar));
    }
    RFloatingPointScope(const RFloatingPointScope&) = delete;
    RFloatingPointScope& operator=(const RFloatingPointScope&) = delete;

private:
    static constexpr uint32_t vectorSettings = 0x9FC0;  // of SSE and AVX, which do nearly everything
    static constexpr uint16_t scalarSettings = 0x037F;  // of the old x87 unit, which some C functions use

    const uint32_t hostsVector;
    uint16_t hostsScalar = 0;
};
