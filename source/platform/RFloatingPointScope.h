#pragma once

#include <immintrin.h>

#include <cstdint>

// Sets the floating-point mode that all our code expects, for the duration of a scope: no exceptions,
// rounding to nearest, and denormals treated as zero, because a processor takes about a hundred times as long
// to calculate with them. Hosts call us on threads with any settings, so the destructor restores theirs.
class RFloatingPointScope {
public:
    RFloatingPointScope() noexcept : hostVectorSettings(_mm_getcsr()) {
        asm volatile("fnstcw %0" : "=m"(hostScalarSettings));
        _mm_setcsr(vectorSettings);
        asm volatile("fldcw %0" : : "m"(scalarSettings));
    }
    ~RFloatingPointScope() {
        _mm_setcsr(hostVectorSettings);
        // Clear pending exceptions if the host has enabled any, or they would be raised below. Otherwise
        // don't, because clearing takes as long as all the rest.
        constexpr uint16_t allMasked = 0x3F;
        if ((hostScalarSettings & allMasked) != allMasked) asm volatile("fnclex");
        asm volatile("fldcw %0" : : "m"(hostScalarSettings));
    }
    RFloatingPointScope(const RFloatingPointScope&) = delete;
    RFloatingPointScope& operator=(const RFloatingPointScope&) = delete;

private:
    static constexpr uint32_t vectorSettings = 0x9FC0;  // for SSE and AVX, which do nearly all calculations
    static constexpr uint16_t scalarSettings = 0x037F;  // for the old x87 unit, which some C functions use

    const uint32_t hostVectorSettings;
    uint16_t hostScalarSettings = 0;
};
