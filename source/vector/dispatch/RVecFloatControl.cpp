#include "vector/dispatch/RVecFloatControl.h"

#include <xmmintrin.h>

#include <bit>

namespace {

void WaitForX87() {
    asm volatile("fwait");
}

// The exceptions have the same bits in both words of the x87 unit: masks in the control word, raised flags in
// the status word.
constexpr uint32_t exceptionBits = 0x3F;
constexpr struct {
    uint32_t flag, bit;
} flagBits[] = {{RVecFpInvalid, 1 << 0},         {RVecFpDenormal, 1 << 1},  {RVecFpDivideByZero, 1 << 2},
                {RVecFpOverflow, 1 << 3},        {RVecFpUnderflow, 1 << 4}, {RVecFpInexact, 1 << 5},
                {RVecFpInfinityControl, 1 << 12}};

uint32_t WordToFlags(uint32_t word) {
    uint32_t flags = 0;
    for (const auto& [flag, bit] : flagBits)
        flags |= word & bit ? flag : 0;
    return flags;
}

// The precision field counts the other way round: 3 in the control word is 0 in the flags.
uint32_t ControlToFlags(uint32_t control) {
    constexpr uint32_t precisions[] = {0x20000, 0, 0x10000, 0};
    return WordToFlags(control) | (control >> 2 & RVecFpRounding) | precisions[control >> 8 & 3];
}

uint32_t FlagsToControl(uint32_t flags) {
    constexpr uint32_t precisions[] = {3, 2, 0, 0};
    uint32_t control = (flags & RVecFpRounding) << 2 | precisions[(flags & RVecFpPrecision) >> 16] << 8;
    for (const auto& [flag, bit] : flagBits)
        control |= flags & flag ? bit : 0;
    return control;
}

}  // namespace

uint32_t RVecGetMxcsr() {
    return _mm_getcsr();
}

void RVecSetMxcsr(uint32_t value) {
    _mm_setcsr(value);
}

uint32_t RVecSetMxcsrMasked(uint32_t value, uint32_t mask) {
    const uint32_t old = _mm_getcsr();
    _mm_setcsr((old & ~mask) | (value & mask));
    return old;
}

uint32_t RVecSetMxcsrRounding(uint32_t rounding) {
    const uint32_t old = _mm_getcsr();
    if ((old & _MM_ROUND_MASK) != rounding) _mm_setcsr((old & ~_MM_ROUND_MASK) | rounding);
    return old;
}

uint32_t RVecResetMxcsr() {
    const uint32_t old = _mm_getcsr();
    _mm_setcsr(0x1F80);
    return old;
}

int32_t RVecCpuHasDaz() {
    struct alignas(16) {
        uint8_t before[28];
        uint32_t mxcsrMask;
        uint8_t after[480];
    } image = {};
    asm volatile("fxsave %0" : "=m"(image));
    return (image.mxcsrMask & 0x40) != 0;
}

uint32_t RVecGetX87Control() {
    uint16_t control;
    asm volatile("fnstcw %0" : "=m"(control));
    return control;
}

void RVecSetX87Control(uint32_t value) {
    const uint16_t control = uint16_t(value);
    asm volatile("fldcw %0" : : "m"(control));
}

uint32_t RVecSetX87ControlMasked(uint32_t value, uint32_t mask) {
    const uint32_t old = RVecGetX87Control();
    RVecSetX87Control((old & ~mask) | (value & mask));
    return old;
}

uint32_t RVecSetX87ControlIfChanged(uint32_t value, uint32_t mask) {
    WaitForX87();
    const uint32_t old = RVecGetX87Control();
    if ((old & mask) != value) RVecSetX87Control((old & ~mask) | value);
    return old;
}

uint32_t RVecGetX87Status() {
    uint16_t status;
    asm volatile("fnstsw %0" : "=m"(status));
    return status;
}

uint32_t RVecGetAndClearX87Status() {
    const uint32_t status = RVecGetX87Status();
    asm volatile("fnclex");
    return status;
}

uint32_t RVecControlX87Flags(uint32_t value, uint32_t mask) {
    WaitForX87();
    const uint32_t flags = (value & mask) | (ControlToFlags(RVecGetX87Control()) & ~mask);
    RVecSetX87Control(FlagsToControl(flags));
    return flags;
}

uint32_t RVecGetX87StatusFlags() {
    WaitForX87();
    return WordToFlags(RVecGetX87Status() & exceptionBits);
}

uint32_t RVecGetAndClearX87StatusFlags() {
    return WordToFlags(RVecGetAndClearX87Status() & exceptionBits);
}

int32_t RVecIsNanDouble(double x) {
    return (std::bit_cast<uint64_t>(x) & INT64_MAX) > 0x7FF0000000000000;
}

int32_t RVecIsFiniteDouble(double x) {
    return (std::bit_cast<uint64_t>(x) >> 52 & 0x7FF) != 0x7FF;
}
