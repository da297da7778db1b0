#pragma once
#include <cstdint>

// The floating-point settings of the calling thread: MXCSR rules the SSE and AVX units, the control and
// status words rule the old x87 unit. "Old" results are the words from before the call.

uint32_t RVecGetMxcsr();
void RVecSetMxcsr(uint32_t value);
uint32_t RVecSetMxcsrMasked(uint32_t value, uint32_t mask);  // returns the old word
uint32_t RVecSetMxcsrRounding(uint32_t rounding);            // within 0x6000; returns the old word
uint32_t RVecResetMxcsr();                                   // to 0x1F80; returns the old word
int32_t RVecCpuHasDaz();                                     // 1 when MXCSR may have its bit 6 set

uint32_t RVecGetX87Control();
void RVecSetX87Control(uint32_t value);
uint32_t RVecSetX87ControlMasked(uint32_t value, uint32_t mask);  // returns the old word
// The same, without a write where nothing changes.
uint32_t RVecSetX87ControlIfChanged(uint32_t value, uint32_t mask);
uint32_t RVecGetX87Status();
uint32_t RVecGetAndClearX87Status();

// The settings of the x87 unit in a word that does not depend on the unit. Exceptions: masks among the
// settings, raised flags in the status.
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
uint32_t RVecControlX87Flags(uint32_t value, uint32_t mask);  // within the mask; returns all settings
uint32_t RVecGetX87StatusFlags();
uint32_t RVecGetAndClearX87StatusFlags();

int32_t RVecIsNanDouble(double x);
int32_t RVecIsFiniteDouble(double x);
