#include "vector/math/VectorMath.h"

#include <gtest/gtest.h>

#include <bit>
#include <cmath>
#include <functional>
#include <vector>

#include "vector/EveryVariant.h"
#include "vector/ExpectChecks.h"
#include "vector/dispatch/RVecFloatControl.h"
#include "vector/math/SpecialCases.h"

namespace {

uint32_t Bits(float x) {
    return std::bit_cast<uint32_t>(x);
}
float FromBits(uint32_t bits) {
    return std::bit_cast<float>(bits);
}

// Every operation as a function of one vector, with the error that it may have: relative * exact + absolute.
const struct {
    const char* name;
    std::function<RVecStatus(const float*, float*, int32_t)> run;
    std::function<double(double)> exact;
    double relative, absolute;
} operations[] = {
    {"log10", RVecLog10Float, [](double x) { return std::log10(x); }, 0x1p-23, 0},
    {"fast log10", RVecLog10FastFloat, [](double x) { return std::log10(x); }, 0x1p-23, 1.3e-5},
    {"root", RVecSqrtFloat, [](double x) { return std::sqrt(x); }, 0x1p-23, 0},
    {"fast root", RVecSqrtFastFloat, [](double x) { return std::sqrt(x); }, 0x1p-11, 0},
    {"x^1.7", [](auto src, auto dst, int32_t len) { return RVecPowConstFloat(src, 1.7f, dst, len); },
     [](double x) { return std::pow(x, double(1.7f)); }, 0x1p-23, 0},
    {"x^-3", [](auto src, auto dst, int32_t len) { return RVecPowConstAltFloat(src, -3, dst, len); },
     [](double x) { return std::pow(x, -3); }, 0x1p-23, 0},
    {"0.9^x",
     [](auto src, auto dst, int32_t len) {
         return RVecPowFloat(std::vector<float>(size_t(len), 0.9f).data(), src, dst, len);
     },
     [](double x) { return std::pow(double(0.9f), x); }, 0x1p-23, 0x1p-149},
    {"x^x", [](auto src, auto dst, int32_t len) { return RVecPowAltFloat(src, src, dst, len); },
     [](double x) { return std::pow(x, x); }, 0x1p-23, 0},
    {"sine",
     [](auto src, auto dst, int32_t len) {
         return RVecSinCosFloat(src, dst, std::vector<float>(size_t(len)).data(), len);
     },
     [](double x) { return std::sin(x); }, 0, 7e-8},
    {"cosine",
     [](auto src, auto dst, int32_t len) {
         return RVecSinCosFloat(src, std::vector<float>(size_t(len)).data(), dst, len);
     },
     [](double x) { return std::cos(x); }, 0, 7e-8},
    {"fast sine",
     [](auto src, auto dst, int32_t len) {
         return RVecSinCosFastFloat(src, dst, std::vector<float>(size_t(len)).data(), len);
     },
     [](double x) { return std::sin(x); }, 0, 1.5e-5},
    {"fast cosine",
     [](auto src, auto dst, int32_t len) {
         return RVecSinCosFastFloat(src, std::vector<float>(size_t(len)).data(), dst, len);
     },
     [](double x) { return std::cos(x); }, 0, 1.5e-5},
};

std::vector<float> Sweep(float from, float to, float factor) {
    std::vector<float> numbers;
    for (float x = from; x < to; x *= factor)
        numbers.push_back(x);
    return numbers;
}

}  // namespace

TEST(VectorMath, IsAsExactAsPromised) {
    const std::vector<float> src = Sweep(1e-4f, 9999, 1.0071f);
    std::vector<float> dst(src.size());
    InEveryVariant([&] {
        for (const auto& [name, run, exact, relative, absolute] : operations) {
            EXPECT_EQ(RVecStatusOk, run(src.data(), dst.data(), int32_t(src.size()))) << name;
            for (size_t i = 0; i < src.size(); ++i) {
                const double wanted = exact(src[i]);
                if (std::abs(wanted) > 3e38) continue;
                ASSERT_NEAR(wanted, dst[i], std::abs(wanted) * relative + absolute)
                    << name << " of " << src[i];
            }
        }
    });
}

TEST(VectorMath, WorksInPlaceAndForEveryLength) {
    const std::vector<float> src = Sweep(0.01f, 20000, 2.1f);  // the last values need the slow method
    InEveryVariant([&] {
        for (const auto& [name, run, exact, relative, absolute] : operations) {
            for (size_t len = 1; len < src.size(); ++len) {
                std::vector<float> dst(len + 1, 7), inPlace = src;
                EXPECT_EQ(RVecStatusOk, run(src.data(), dst.data(), int32_t(len)));
                EXPECT_EQ(RVecStatusOk, run(inPlace.data(), inPlace.data(), int32_t(len)));
                EXPECT_EQ(7, dst[len]) << name;
                EXPECT_EQ(src[len], inPlace[len]) << name;
                dst.pop_back();
                inPlace.resize(len);
                EXPECT_EQ(dst, inPlace) << name;
            }
        }
    });
}

TEST(VectorMath, ChecksItsArguments) {
    InEveryVariant([] {
        ExpectChecks("RVecLog10Float", RVecLog10Float);
        ExpectChecks("RVecLog10FastFloat", RVecLog10FastFloat);
        ExpectChecks("RVecSqrtFloat", RVecSqrtFloat);
        ExpectChecks("RVecSqrtFastFloat", RVecSqrtFastFloat);
        ExpectChecks("RVecPowConstFloat", RVecPowConstFloat);
        ExpectChecks("RVecPowConstAltFloat", RVecPowConstAltFloat);
        ExpectChecks("RVecPowFloat", RVecPowFloat);
        ExpectChecks("RVecPowAltFloat", RVecPowAltFloat);
        ExpectChecks("RVecSinCosFloat", RVecSinCosFloat);
        ExpectChecks("RVecSinCosFastFloat", RVecSinCosFastFloat);
    });
}

TEST(VectorMath, LogarithmsAndRootsOfSpecialNumbers) {
    const auto domain = RVecStatusMathDomain, singularity = RVecStatusMathSingularity, ok = RVecStatusOk;
    const struct {
        RVecStatus (*run)(const float*, float*, int32_t);
        uint32_t x, result;
        RVecStatus status;
    } cases[] = {
        {RVecLog10Float, 0x00000000, 0xFF800000, singularity},
        {RVecLog10Float, 0x80000000, 0xFF800000, singularity},
        {RVecLog10Float, 0x80000001, 0xFFC00000, domain},
        {RVecLog10Float, 0xFF800000, 0xFFC00000, domain},
        {RVecLog10Float, 0x7F800000, 0x7F800000, ok},
        {RVecLog10Float, 0x7FA00000, 0x7FA00000, ok},
        {RVecLog10Float, 0x00000001, 0xC23369F4, ok},
        {RVecLog10Float, 0x7F7FFFFF, 0x421A209B, ok},
        {RVecLog10Float, Bits(1), 0, ok},
        {RVecLog10Float, Bits(1000), Bits(3), ok},
        {RVecLog10Float, 0x3F7FFFFF, 0xB2DE5BD9, ok},
        {RVecLog10FastFloat, 0x80000000, 0xFF800000, singularity},
        {RVecLog10FastFloat, Bits(-2), 0xFFC00000, domain},
        {RVecLog10FastFloat, 0x7F800000, 0x7F800000, ok},
        {RVecLog10FastFloat, 0x7FC00001, 0x7FC00001, ok},
        {RVecLog10FastFloat, 0x00000001, 0xC23369F4, ok},
        {RVecLog10FastFloat, 0x7F7FFFFF, 0x421A209B, ok},
        {RVecSqrtFloat, 0x80000000, 0x80000000, ok},
        {RVecSqrtFloat, 0x7F800000, 0x7F800000, ok},
        {RVecSqrtFloat, 0x7F800001, 0x7FC00001, ok},
        {RVecSqrtFloat, 0xFFC00001, 0xFFC00001, ok},
        {RVecSqrtFloat, 0x80000001, 0xFFC00000, domain},
        {RVecSqrtFloat, 0xFF800000, 0xFFC00000, domain},
        {RVecSqrtFastFloat, 0x00000000, 0x00000000, ok},
        {RVecSqrtFastFloat, 0x7F800000, 0x7F800000, ok},
        {RVecSqrtFastFloat, 0xFF800001, 0xFFC00001, ok},
        {RVecSqrtFastFloat, Bits(-4), 0xFFC00000, domain},
    };
    InEveryVariant([&] {
        for (const auto& [run, x, result, status] : cases) {
            SCOPED_TRACE(testing::Message() << "case " << &x - &cases[0].x << std::hex << " " << x);
            std::vector<float> src(9, 2), dst(9), undisturbed(9);
            run(src.data(), undisturbed.data(), 9);
            src[3] = src[8] = FromBits(x);
            EXPECT_EQ(status, run(src.data(), dst.data(), 9));
            EXPECT_EQ(result, Bits(dst[3]));
            EXPECT_EQ(result, Bits(dst[8]));
            EXPECT_EQ(undisturbed[0], dst[0]);
        }
        // The last zero or negative number decides the status.
        float dst[2];
        EXPECT_EQ(domain, RVecLog10Float(std::vector<float>{0, -1}.data(), dst, 2));
        EXPECT_EQ(singularity, RVecLog10Float(std::vector<float>{-1, 0}.data(), dst, 2));

        float smallest = 0x1p-149f;
        RVecSqrtFloat(&smallest, dst, 1);
        EXPECT_NEAR(std::sqrt(0x1p-149), dst[0], 0x1p-98);
    });
}

TEST(VectorMath, PowersOfSpecialNumbers) {
    const uint32_t zero = 0, minusZero = 0x80000000, infinity = 0x7F800000, minusInfinity = 0xFF800000;
    const uint32_t invalid = 0xFFC00000, quiet = 0x7FC00005, signalling = 0x7F800003;
    const auto domain = RVecStatusMathDomain, ok = RVecStatusOk;
    const struct {
        uint32_t x, e, power;
        RVecStatus status;
    } cases[] = {
        {quiet, zero, Bits(1), ok},
        {infinity, minusZero, Bits(1), ok},
        {Bits(1), quiet, Bits(1), ok},
        {Bits(-1), minusInfinity, Bits(1), ok},
        {Bits(-1), quiet, quiet, ok},
        {signalling, Bits(5), signalling, ok},
        {minusZero, signalling, signalling, ok},
        {zero, minusInfinity, infinity, domain},
        {zero, infinity, zero, ok},
        {Bits(-0.5f), minusInfinity, infinity, ok},
        {Bits(-2), infinity, infinity, ok},
        {minusInfinity, minusInfinity, zero, ok},
        {infinity, Bits(-0.1f), zero, ok},
        {zero, Bits(3), zero, ok},
        {zero, Bits(-1), infinity, domain},
        {minusZero, Bits(-3), minusInfinity, domain},
        {minusZero, Bits(-0.5f), infinity, domain},
        {minusZero, Bits(3), minusZero, ok},
        {minusZero, Bits(0.5f), zero, ok},
        {minusInfinity, Bits(3), minusInfinity, ok},
        {minusInfinity, Bits(0.5f), infinity, ok},
        {minusInfinity, Bits(-3), minusZero, ok},
        {minusInfinity, Bits(-4), zero, ok},
        {Bits(-2), Bits(0.5f), invalid, domain},
        {Bits(-2), Bits(3), Bits(-8), ok},
        {Bits(-3), Bits(-1), 0xBEAAAAAB, ok},
        {Bits(-1), Bits(8388609), Bits(-1), ok},
        {Bits(-1), Bits(16777218), Bits(1), ok},
        {Bits(-2), Bits(16777216), infinity, ok},
        {Bits(-2), Bits(127), Bits(-0x1p127f), ok},
        {Bits(10), Bits(39), infinity, ok},
        {Bits(10), Bits(-50), zero, ok},
        {Bits(2), Bits(-140), 0x00000200, ok},
        {Bits(100), Bits(-20), 0x000116C2, ok},
        {0x00000001, Bits(0.5f), 0x1A3504F3, ok},
        {0x007FFFFF, Bits(-1), 0x7E800001, ok},
        {0x80000001, Bits(3), minusZero, ok},
    };
    InEveryVariant([&] {
        for (const auto& [x, e, power, status] : cases) {
            SCOPED_TRACE(testing::Message() << FromBits(x) << " ^ " << FromBits(e));
            std::vector<float> bases(9, 2), exponents(9, 10), dst(9);
            bases[3] = bases[8] = FromBits(x);
            exponents[3] = exponents[8] = FromBits(e);
            EXPECT_EQ(status, RVecPowFloat(bases.data(), exponents.data(), dst.data(), 9));
            EXPECT_EQ(power, Bits(dst[3]));
            EXPECT_EQ(power, Bits(dst[8]));
            EXPECT_EQ(1024, dst[0]);

            EXPECT_EQ(status, RVecPowConstFloat(&bases[3], FromBits(e), dst.data(), 1));
            EXPECT_EQ(power, Bits(dst[0]));
        }
    });
}

TEST(VectorMath, SmallWholeExponentsAreProducts) {
    InEveryVariant([] {
        const float src[] = {-0.0f, -3, FromBits(0x7F800003), 1e30f};
        float dst[4];
        EXPECT_EQ(RVecStatusOk, RVecPowConstFloat(src, 2, dst, 4));
        EXPECT_EQ(0u, Bits(dst[0]));
        EXPECT_EQ(9, dst[1]);
        EXPECT_EQ(0x7FC00003, Bits(dst[2]));  // now a quiet NaN
        EXPECT_EQ(INFINITY, dst[3]);

        const bool multiplies = RVecDispatchIndex != RVecVariantSse2;
        for (const float e : {3.0f, 4.0f}) {
            EXPECT_EQ(RVecStatusOk, RVecPowConstAltFloat(src, e, dst, 4));
            EXPECT_EQ(e == 3 ? -27 : 81, dst[1]);
            EXPECT_EQ(multiplies ? 0x7FC00003 : 0x7F800003, Bits(dst[2]));
            RVecPowConstFloat(src, e, dst, 4);
            EXPECT_EQ(0x7F800003, Bits(dst[2]));
        }
    });
}

TEST(VectorMath, SineAndCosineOfSpecialAndLargeAngles) {
    const struct {
        float x, sine, cosine;
        RVecStatus status = RVecStatusOk;
    } cases[] = {
        {0.0f, 0.0f, 1},
        {-0.0f, -0.0f, 1},
        {INFINITY, -NAN, -NAN, RVecStatusMathDomain},
        {-INFINITY, -NAN, -NAN, RVecStatusMathDomain},
        {FromBits(0x7F800003), FromBits(0x7FC00003), FromBits(0x7FC00003)},
        {0x1.388002p+13f, -0x1.39e6b2p-2f, -0x1.e759bap-1f},  // the first one above 10000
        {0x1p17f, -0x1.ff8bd8p-1f, 0x1.58ced6p-5f},
        {0x1.fffffcp+22f, 0x1.fc14a8p-1f, -0x1.f9d6bep-4f},
        {0x1p30f, -0x1.3c1236p-1f, 0x1.92cb46p-1f},
        {1e10f, -0x1.f334c8p-2f, 0x1.bf098ap-1f},
        {0x1.f37c8ap+95f, 1, -0x1.bbdd52p-30f},  // as near to a multiple of pi/2 as floats come
        {-0x1.fffffep+127f, 0x1.0b3366p-1f, 0x1.b4bf2cp-1f},
    };
    InEveryVariant([&] {
        for (const auto& [x, sine, cosine, status] : cases) {
            for (const auto run : {RVecSinCosFloat, RVecSinCosFastFloat}) {
                SCOPED_TRACE(x);
                std::vector<float> src(9, x), sines(9), cosines(9);
                EXPECT_EQ(status, run(src.data(), sines.data(), cosines.data(), 9));
                for (const size_t i : {0, 8}) {
                    EXPECT_EQ(Bits(sine), Bits(sines[i]));
                    EXPECT_EQ(Bits(cosine), Bits(cosines[i]));
                }
            }
        }
    });
}

// The slow method rounds these numbers differently than the quick one. If one element needs it, its whole
// group is computed that way.
TEST(VectorMath, SpecialElementsDecideForTheirGroup) {
    InEveryVariant([] {
        const size_t groupStart = RVecDispatchIndex == RVecVariantSse2 ? 68 : 64, special = 69;
        std::vector<float> src(137, 22.75f), roots(137), sines(137), cosines(137);
        src[special] = 0;
        RVecPowConstFloat(src.data(), 0.5f, roots.data(), 137);
        src.assign(137, 12.75f);
        src[special] = 20000;
        RVecSinCosFloat(src.data(), sines.data(), cosines.data(), 137);
        for (size_t i = 0; i < 137; ++i) {
            if (i == special) continue;
            const bool isSlow = groupStart <= i && i < 72;
            EXPECT_EQ(isSlow ? 0x4098A15A : 0x4098A159, Bits(roots[i])) << i;
            EXPECT_EQ(isSlow ? 0x3E3AFB44 : 0x3E3AFB45, Bits(sines[i])) << i;
        }
    });
}

TEST(VectorMath, FastOperationsAreExactInTheOldestVariantAndFastRootsInTheNewest) {
    const std::vector<float> src = Sweep(1e-3f, 9999, 1.07f);
    std::vector<float> dst(src.size()), fast(src.size());
    InEveryVariant([&] {
        for (const size_t accurate : {0, 2, 8, 9}) {
            const size_t faster = accurate < 8 ? accurate + 1 : accurate + 2;
            operations[accurate].run(src.data(), dst.data(), int32_t(src.size()));
            operations[faster].run(src.data(), fast.data(), int32_t(src.size()));
            EXPECT_EQ(RVecDispatchIndex == RVecVariantSse2, dst == fast) << operations[faster].name;
        }
        if (RVecDispatchIndex < RVecVariantSse41) return;
        RVecSqrtFloat(src.data(), dst.data(), int32_t(src.size()));
        for (size_t i = 0; i < src.size(); ++i)
            EXPECT_EQ(std::sqrt(src[i]), dst[i]);
    });
}

TEST(VectorMath, IgnoresTheProcessorSettingsOfItsCaller) {
    constexpr uint32_t normal = 0x1F80, disturbing = 0x1F80 | 0xE040;  // flushes and rounds toward 0
    constexpr uint32_t invalid = 1;
    const uint32_t mxcsr = RVecGetMxcsr();
    std::vector<float> src = Sweep(1e-3f, 9999, 1.3f), wanted(src.size()), dst(src.size());
    src[1] = 0x1p-140f;
    InEveryVariant([&] {
        for (const auto& [name, run, exact, relative, absolute] : operations) {
            RVecSetMxcsr(normal);
            run(src.data(), wanted.data(), int32_t(src.size()));
            RVecSetMxcsr(disturbing);
            run(src.data(), dst.data(), int32_t(src.size()));
            const uint32_t after = RVecGetMxcsr();
            RVecSetMxcsr(normal);
            EXPECT_EQ(disturbing, after) << name;
            EXPECT_EQ(wanted, dst) << name;
        }
        // A domain error raises the processor's flag, but not for logarithms.
        const auto flagsAfter = [&](auto run) {
            RVecSetMxcsr(normal);
            run();
            return RVecGetMxcsr() & 0x3F;
        };
        const float outside[] = {-2, 0, INFINITY};
        EXPECT_TRUE(flagsAfter([&] { RVecPowConstFloat(outside, 0.5f, dst.data(), 1); }) & invalid);
        EXPECT_TRUE(flagsAfter([&] { RVecSinCosFloat(outside, wanted.data(), dst.data(), 3); }) & invalid);
        EXPECT_FALSE(flagsAfter([&] { RVecLog10Float(outside, dst.data(), 3); }) & invalid);
        EXPECT_FALSE(flagsAfter([&] { RVecLog10FastFloat(outside, dst.data(), 3); }) & invalid);
    });

    const struct {
        int32_t error;
        uint32_t flags;
    } cases[] = {{RVecMathErrorInvalid, 0x01},
                 {RVecMathErrorDivideByZero, 0x04},
                 {RVecMathErrorOverflow, 0x28},
                 {RVecMathErrorUnderflow, 0x30},
                 {13, 0}};
    for (const auto& [error, flags] : cases) {
        RVecSetMxcsr(normal);
        RVecMathRaiseException(error);
        EXPECT_EQ(normal | flags, RVecGetMxcsr()) << error;
    }
    RVecSetMxcsr(mxcsr);
}
