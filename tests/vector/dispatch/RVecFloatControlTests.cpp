#include "vector/dispatch/RVecFloatControl.h"

#include <gtest/gtest.h>

#include <cfloat>
#include <cmath>

namespace {

// Restores the floating-point settings of the thread after each test.
class RVecFloatControl : public testing::Test {
    const uint32_t mxcsr = RVecGetMxcsr();
    const uint32_t control = RVecGetX87Control();

protected:
    RVecFloatControl() { RVecGetAndClearX87Status(); }  // old exceptions would trap once unmasked
    ~RVecFloatControl() override {
        RVecSetMxcsr(mxcsr);
        RVecSetX87Control(control);
        RVecGetAndClearX87Status();
    }
};

}  // namespace

TEST_F(RVecFloatControl, SetsPartsOfMxcsr) {
    const uint32_t before = RVecGetMxcsr();
    EXPECT_EQ(before, RVecResetMxcsr());
    EXPECT_EQ(0x1F80u, RVecSetMxcsrMasked(0x8040, 0x8040));
    EXPECT_EQ(0x9FC0u, RVecGetMxcsr());
    EXPECT_EQ(1, RVecCpuHasDaz());

    EXPECT_EQ(0x9FC0u, RVecSetMxcsrRounding(0x6000));
    const volatile double third = 1.0 / 3;
    EXPECT_LT(float(third), third);  // rounded toward zero
    EXPECT_EQ(0x6000u, RVecSetMxcsrRounding(0x6000) & 0x6000);
}

TEST_F(RVecFloatControl, TranslatesTheX87Settings) {
    RVecSetX87ControlMasked(0x000, 0x300);  // 24-bit precision
    EXPECT_EQ(0x20000u, RVecControlX87Flags(0, 0) & RVecFpPrecision);
    EXPECT_EQ(0x000u, RVecGetX87Control() & 0x300);

    const uint32_t flags = RVecControlX87Flags(0x300, RVecFpRounding);
    EXPECT_EQ(0x20300u, flags & (RVecFpRounding | RVecFpPrecision));
    EXPECT_EQ(0xC00u, RVecGetX87Control() & 0xF00);
    EXPECT_EQ(RVecFpDivideByZero, RVecControlX87Flags(RVecFpDivideByZero, ~0u));
    EXPECT_EQ(0x304u, RVecGetX87Control() & ~0x40u);  // 64-bit precision; bit 6 always reads 1

    const uint32_t old = RVecGetX87Control();
    EXPECT_EQ(old, RVecSetX87ControlIfChanged(0x400, 0xC00));
    EXPECT_EQ(0x400u, RVecGetX87Control() & 0xC00);
}

TEST_F(RVecFloatControl, ReadsAndClearsTheX87Exceptions) {
    RVecSetX87ControlMasked(0x3F, 0x3F);
    RVecGetAndClearX87Status();
    volatile long double zero = 0, quotient = 1;
    quotient = quotient / zero;
    EXPECT_EQ(RVecFpDivideByZero, RVecGetX87StatusFlags());
    EXPECT_EQ(RVecFpDivideByZero, RVecGetAndClearX87StatusFlags());
    EXPECT_EQ(0u, RVecGetAndClearX87StatusFlags());
}

TEST_F(RVecFloatControl, ClassifiesDoubles) {
    const struct {
        double x;
        bool isNan, isFinite;
    } cases[] = {{0.0, false, true},      {-0.0, false, true},      {DBL_TRUE_MIN, false, true},
                 {-DBL_MAX, false, true}, {INFINITY, false, false}, {-INFINITY, false, false},
                 {NAN, true, false},      {-NAN, true, false}};
    for (const auto& [x, isNan, isFinite] : cases) {
        EXPECT_EQ(isNan, RVecIsNanDouble(x)) << x;
        EXPECT_EQ(isFinite, RVecIsFiniteDouble(x)) << x;
    }
}
