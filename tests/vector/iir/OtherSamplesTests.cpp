// Tests kernels that no operation of the library calls. They are compiled here as if for a processor variant
// of their own.
#define RVEC_VARIANT Tested
#define RVEC_CPU_VARIANT RVecVariantSse3
#include "vector/iir/kernels/OtherSamples.h"

#include <gtest/gtest.h>

#include <complex>
#include <limits>
#include <vector>

namespace Tested {

constexpr double infinity = std::numeric_limits<double>::infinity(),
                 nan = std::numeric_limits<double>::quiet_NaN();

TEST(IirOtherSamples, IntegersAreRoundedAndSaturated) {
    const struct {
        double y;
        int32_t scaleFactor;
        int16_t asShort;
        int32_t asInt;
    } cases[] = {{2.5, 0, 2, 2},
                 {3.5, 0, 4, 4},
                 {-14, 2, -4, -4},  // -3.5
                 {100, -1, 200, 200},
                 {40000, 0, 32767, 40000},
                 {-40000, 0, -32768, -40000},
                 {3e9, 0, 32767, INT32_MAX},
                 {-infinity, 0, -32768, INT32_MIN},
                 {infinity, 0, 32767, INT32_MAX},
                 {nan, 0, 32767, INT32_MAX}};
    for (const auto& [y, scaleFactor, asShort, asInt] : cases) {
        EXPECT_EQ(asShort, RIirToInteger<int16_t>(y, scaleFactor)) << y;
        EXPECT_EQ(asInt, RIirToInteger<int32_t>(y, scaleFactor)) << y;
    }
    EXPECT_EQ(-32768, RIirToInteger<int16_t>(float(nan), 0));
    EXPECT_EQ(32767, RIirToInteger<int16_t>(3e9f, 0));
}

// The arrays of a filter that processes one sample after another. `order` is 0 for a cascade.
template <class Tap>
struct Filter {
    Filter(std::vector<Tap> normalised, int32_t order, int32_t sections) : taps(normalised), delay(16) {
        state.taps = taps.data();
        state.delayLine = delay.data();
        state.delayLength = order;
        state.sectionCount = sections;
    }
    std::vector<Tap> taps, delay;
    RIirState<Tap, Tap> state{};
};

// The same real filter runs over real and complex samples of every type; a complex sample with two equal
// parts has an output with two equal parts.
template <class Tap, class Sample, class... Scale>
void ExpectSteps(Scale... scaleFactor) {
    const std::vector<double> real = {0.5, 0.25, -0.5, -0.5, 0.25};  // b0, b1, b2, a1, a2: exact in any order
    const std::vector<Tap> taps(real.begin(), real.end());
    std::vector<Complex<Tap>> complexTaps;
    for (const double tap : real)
        complexTaps.push_back({Tap(tap), 0});
    Filter<Tap> order(taps, 2, 0), biquad(taps, 0, 1);
    Filter<Complex<Tap>> complexOrder(complexTaps, 2, 0), complexBiquad(complexTaps, 0, 1);
    double x1 = 0, x2 = 0, y1 = 0, y2 = 0;
    for (const int16_t x : {640, -320, 0, 64, 1280, 0, 0}) {
        const double y = 0.5 * x + 0.25 * x1 - 0.5 * x2 + 0.5 * y1 - 0.25 * y2;
        const auto expected = RIirToSample<Sample>(y, scaleFactor...);
        Sample sample = Sample(x), result;
        EXPECT_EQ(y, RIirOrderStep(&sample, &result, &order.state, scaleFactor...));
        EXPECT_EQ(expected, result);
        EXPECT_EQ(y, RIirBiquadStep(&sample, &sample, &biquad.state, scaleFactor...));
        EXPECT_EQ(expected, sample);
        Complex<Sample> both{Sample(x), Sample(x)}, bothResults;
        EXPECT_EQ(y, RIirOrderStep(&both, &bothResults, &complexOrder.state, scaleFactor...).im);
        EXPECT_EQ(expected, bothResults.re);
        EXPECT_EQ(y, RIirBiquadStep(&both, &both, &complexBiquad.state, scaleFactor...).re);
        EXPECT_EQ(expected, both.im);
        x2 = x1, x1 = x;
        y2 = y1, y1 = y;
    }
}

TEST(IirOtherSamples, EveryKindOfSampleTakesTheSameSteps) {
    ExpectSteps<float, int16_t>(1);
    ExpectSteps<float, float>();
    ExpectSteps<double, int16_t>(-6);
    ExpectSteps<double, int32_t>(-9);
    ExpectSteps<double, float>();
    ExpectSteps<double, double>();
}

TEST(IirOtherSamples, BlocksOfIntegers) {
    // y[n] = x[n] + 2 x[n-1] + 0.5 y[n-1] - 0.25 y[n-2], and its table for four outputs
    const double taps[] = {1, 2, 0};
    const double matrix[] = {0.5, 0,      -0.125, -0.0625, -0.25, -0.125, 0, 0.03125, 1, 0.5,
                             0,   -0.125, 0,      1,       0.5,   0,      0, 0,       1, 0.5};
    const int32_t count = 11;
    int32_t x[count + 2] = {100, -200, 300, 500, -700, 110, 130, 0, 0, 0, 0, 90000, -90000};
    double w[count], y[count + 2] = {8, 16}, expected[count + 2] = {8, 16};
    RIirBlockFeedForward(x, w, count, taps, 2);
    for (int32_t n = 2; n < count + 2; ++n)
        expected[n] = x[n] + 2 * x[n - 1] + 0.5 * expected[n - 1] - 0.25 * expected[n - 2];
    int16_t shorts[count + 2];
    RIirBlockFeedback<true>(w, y, count, matrix, 2, RIirToIntegers<int16_t>{shorts, 1, true});
    for (int32_t n = 2; n < count + 2; ++n)
        EXPECT_EQ(RIirToInteger<int16_t>(expected[n], 1), shorts[n]) << n;
    EXPECT_EQ(expected[count], y[count]);  // what the next block needs
    EXPECT_EQ(expected[count + 1], y[count + 1]);
}

// Compares both passes with the difference equation, for every length of the last group.
template <class Number, class Output>
void ExpectComplexBlocks(Output output) {
    using Reference = std::complex<long double>;
    for (const int32_t order : {1, 2, 3, 4, 5, 8, 12}) {
        for (const int32_t count : {1, 2, 9}) {
            for (const int32_t offset : {0, 1}) {  // of 8 bytes, since arrays may have any alignment
                if (offset && !std::is_same_v<Number, double>) continue;
                std::vector<Complex<Number>> x;
                std::vector<Complex<double>> b, g;
                for (int32_t i = 0; i < count + order; ++i)
                    x.push_back({Number(i * 37 % 100 - 50), Number(i * 61 % 100 - 50)});
                for (int32_t k = 0; k <= order; ++k) {
                    b.push_back({0.7 - 0.1 * k, 0.3 * k});
                    g.push_back({0.5 / order - 0.02 * k, -0.3 / order});
                }
                g.back() = {0, 0};
                std::vector<RIirComplexRecursionRow> rows;
                for (int32_t k = 0; k < order; ++k)
                    rows.push_back({g[k], g[0] * g[k] + g[k + 1]});

                std::vector<double> memory(4 * (count + order) + 2);
                auto* const w = reinterpret_cast<Complex<double>*>(memory.data() + offset);
                auto* const y = w + count + order;
                RIirBlockFeedForward(x.data(), w, count, b.data(), order);
                if (!std::is_same_v<Number, double> && count > 1 && order > 1) {
                    EXPECT_EQ(double(x.back().im), w[count + order - 1].im);
                }
                RIirBlockFeedback(w, y, count, rows.data(), order, output);

                std::vector<Reference> expected(order);
                for (int32_t n = order; n < count + order; ++n) {
                    Reference sum = 0;
                    for (int32_t k = 0; k <= order; ++k) {
                        sum += Reference(b[k].re, b[k].im) * Reference(x[n - k].re, x[n - k].im);
                        if (k) sum += Reference(g[k - 1].re, g[k - 1].im) * expected[n - k];
                    }
                    expected.push_back(sum);
                    EXPECT_NEAR(double(sum.real()), y[n].re, 1e-9) << order << ", " << count << ", " << n;
                    EXPECT_NEAR(double(sum.imag()), y[n].im, 1e-9) << order << ", " << count << ", " << n;
                    if constexpr (requires { output.out; }) {
                        EXPECT_NEAR(double(sum.imag()), output.out[n].im, 0.501) << order << ", " << count;
                    }
                }
            }
        }
    }
}

TEST(IirOtherSamples, BlocksOfComplexSamples) {
    ExpectComplexBlocks<double>(RIirNoExtraOutput());
    Complex<float> floats[32];
    ExpectComplexBlocks<float>(RIirToComplexFloat{floats});
    Complex<int16_t> shorts[32];
    ExpectComplexBlocks<int16_t>(RIirToIntegers<Complex<int16_t>>{shorts, 0});
    Complex<int32_t> ints[32];
    ExpectComplexBlocks<int32_t>(RIirToIntegers<Complex<int32_t>>{ints, 0});
}

}  // namespace Tested
