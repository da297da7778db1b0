#pragma once
#include <cstdint>

// The floating-point settings of the calling thread. MXCSR controls the SSE and AVX units; the control and
// status words belong to the old x87 unit. "The old word" is the value before the call.

uint32_t RVecGetMxcsr();
void RVecSetMxcsr(uint32_t value);
uint32_t RVecSetMxcsrMasked(uint32_t value, uint32_t mask);  // returns the old word
uint32_t RVecSetMxcsrRounding(uint32_t rounding);            // only bits 0x6000; returns the old word
uint32_t RVecResetMxcsr();                                   // to 0x1F80; returns the old word
int32_t RVecCpuHasDaz();                                     // 1 if the processor supports bit 6 of MXCSR

uint32_t RVecGetX87Control();
void RVecSetX87Control(uint32_t value);
uint32_t RVecSetX87ControlMasked(uint32_t value, uint32_t mask);  // returns the old word
// The same, but only writes the word if it changes.
uint32_t RVecSetX87ControlIfChanged(uint32_t value, uint32_t mask);
uint32_t RVecGetX87Status();
uint32_t RVecGetAndClearX87Status();

// Flags for the settings and the status of the x87 unit, in a format that doesn't depend on the unit. In the
// settings, the flags for exceptions are masks. In the status, they show which exceptions were raised.
enum RVecFpFlags : uint32_t {
    RVecFpInexact = 0x01,
    RVecFpUnderflow = 0x02,
    RVecFpOverflow = 0x04,
    RVecFpDivideByZero = 0x08,
    RVecFpInvalid = 0x10,
    RVecFpDenormal = 0x80000,
    RVecFpRounding = 0x300,     // field: 0 to nearest, 0x100 down, 0x200 up, 0x300 toward zero
    RVecFpPrecision = 0x30000,  // field: 0 for 64 bits, 0x10000 for 53, 0x20000 for 24
    RVecFpInfinityControl = 0x40000,
};
uint32_t RVecControlX87Flags(uint32_t value, uint32_t mask);  // only flags in `mask`; returns all settings
uint32_t RVecGetX87StatusFlags();
uint32_t RVecGetAndClearX87StatusFlags();

int32_t RVecIsNanDouble(double x);
int32_t RVecIsFiniteDouble(double x);
