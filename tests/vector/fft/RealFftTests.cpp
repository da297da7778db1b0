#include "vector/fft/RealFft.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <bit>
#include <cmath>
#include <complex>
#include <memory>
#include <numbers>
#include <random>
#include <vector>

#include "vector/EveryVariant.h"
#include "vector/dispatch/RVecMemory.h"
#include "vector/fft/RFftRealContext.h"

namespace {

using Floats = std::vector<float>;
using Context = std::unique_ptr<RFftRealContext, decltype(&RFftRealFree)>;

Context Create(int32_t order, int32_t scale = RFftScaleNone) {
    RFftRealContext* context = nullptr;
    EXPECT_EQ(RVecStatusOk, RFftRealCreate(&context, order, scale, 0));
    return Context(context, RFftRealFree);
}

Floats Noise(size_t count) {
    std::mt19937 generator(7);
    std::uniform_real_distribution<float> value(-1, 1);
    Floats noise(count);
    std::generate(noise.begin(), noise.end(), [&] { return value(generator); });
    return noise;
}

Floats Forward(const Floats& samples, const Context& context) {
    Floats spectrum = samples;
    EXPECT_EQ(RVecStatusOk, RFftRealForwardInPlace(spectrum.data(), context.get(), nullptr));
    return spectrum;
}

Floats Inverse(const Floats& spectrum, const Context& context) {
    Floats samples = spectrum;
    EXPECT_EQ(RVecStatusOk, RFftRealInverseInPlace(samples.data(), context.get(), nullptr));
    return samples;
}

// Computes the transforms by their definition, one result at a time, in double precision.
class Definition {
public:
    explicit Definition(const Floats& from) : given(from), turns(from.size()) {
        for (size_t i = 0; i < turns.size(); ++i)
            turns[i] = std::polar(1.0, -2 * std::numbers::pi * double(i) / double(turns.size()));
    }

    // Returns one float of the spectrum of the given samples.
    double InSpectrum(size_t index) const {
        const bool nyquist = index == 1;
        const size_t bin = nyquist ? given.size() / 2 : index / 2;
        std::complex<double> sum = 0;
        for (size_t n = 0; n < given.size(); ++n)
            sum += double(given[n]) * turns[n * bin % given.size()];
        return index % 2 && !nyquist ? sum.imag() : sum.real();
    }

    // Returns N times one sample of the given spectrum.
    double AmongSamples(size_t index) const {
        double sum = given[0];
        if (given.size() > 1) sum += index % 2 ? -given[1] : given[1];
        for (size_t bin = 1; bin < given.size() / 2; ++bin) {
            const std::complex<double> value(given[2 * bin], given[2 * bin + 1]);
            sum += 2 * (value * std::conj(turns[index * bin % given.size()])).real();
        }
        return sum;
    }

private:
    Floats given;
    std::vector<std::complex<double>> turns;
};

}  // namespace

constexpr int32_t shortOrders = 10;

TEST(RealFft, ShortTransformsAgreeWithTheDefinition) {
    for (int32_t order = 0; order < shortOrders; ++order) {
        SCOPED_TRACE(testing::Message() << "order " << order);
        const size_t count = size_t(1) << order;
        const Floats given = Noise(count);
        const Definition definition(given);
        std::vector<double> spectrum, samples;
        for (size_t i = 0; i < count; ++i) {
            spectrum.push_back(definition.InSpectrum(i));
            samples.push_back(definition.AmongSamples(i));
        }

        const auto expectClose = [&](const std::vector<double>& exact, const Floats& results) {
            double worst = 0, largest = 0;
            for (size_t i = 0; i < count; ++i) {
                worst = std::max(worst, std::abs(exact[i] - results[i]));
                largest = std::max(largest, std::abs(exact[i]));
            }
            EXPECT_LT(worst, 5e-7 * largest);
        };
        InEveryVariant([&] {
            const Context context = Create(order);
            expectClose(spectrum, Forward(given, context));
            expectClose(samples, Inverse(given, context));
        });
    }
}

// For long transforms the definition takes too long. But a spectrum follows from those of the even and of the
// odd samples, X[k] = even[k] + e^(-2 pi i k / N) odd[k], so that each order vouches for the next one.
TEST(RealFft, LongTransformsAgreeWithShorterOnes) {
    const auto bin = [](const Floats& spectrum, size_t k) -> std::complex<double> {
        if (k == 0) return spectrum[0];
        if (2 * k == spectrum.size()) return spectrum[1];
        if (2 * k < spectrum.size()) return {spectrum[2 * k], spectrum[2 * k + 1]};
        const size_t mirrored = spectrum.size() - k;
        return {spectrum[2 * mirrored], -spectrum[2 * mirrored + 1]};
    };
    for (int32_t order = shortOrders; order < 20; ++order) {
        SCOPED_TRACE(testing::Message() << "order " << order);
        const size_t half = size_t(1) << (order - 1);
        const Floats samples = Noise(2 * half);
        Floats evenSamples(half), oddSamples(half);
        for (size_t n = 0; n < half; ++n)
            evenSamples[n] = samples[2 * n], oddSamples[n] = samples[2 * n + 1];

        InEveryVariant([&] {
            const Context context = Create(order, RFftScaleInverse), shorter = Create(order - 1);
            const Floats spectrum = Forward(samples, context);
            const Floats even = Forward(evenSamples, shorter), odd = Forward(oddSamples, shorter);
            const std::complex<double> step = std::polar(1.0, -std::numbers::pi / double(half));
            std::complex<double> turn = 1;
            double worst = 0, largest = 0;
            for (size_t k = 0; k <= half; ++k, turn *= step) {
                const std::complex<double> exact = bin(even, k % half) + turn * bin(odd, k % half);
                worst = std::max(worst, std::abs(exact - bin(spectrum, k)));
                largest = std::max(largest, std::abs(exact));
            }
            EXPECT_LT(worst, 5e-7 * largest);

            const Floats back = Inverse(spectrum, context);
            double change = 0;
            for (size_t n = 0; n < samples.size(); ++n)
                change = std::max(change, std::abs(double(samples[n]) - back[n]));
            EXPECT_LT(change, 2e-6);
        });
    }
}

TEST(RealFft, ShortTransformsAreExact) {
    constexpr float half = 0.707106769f;  // the square root of 1/2
    struct Case {
        Floats samples, spectrum;
    };
    const Case forward[] = {
        {{5}, {5}},
        {{3, 1}, {4, 2}},
        {{1, 2, 3, 4}, {10, -2, -2, 2}},
        {{0, 1, 0, -1}, {0, 0, 0, -2}},
        {{0, 1, 0, 0, 0, 0, 0, 0}, {1, -1, half, -half, 0, -1, -half, -half}},
    };
    const Case inverse[] = {
        {{4, 2}, {3, 1}},
        {{1, -1, 1, -1}, {0, 1, 0, 0}},
        {{2, 0, -2, 0}, {0, 0, 1, 0}},
        {{0, -2, 0, 2}, {0, 0, 0, 1}},
    };
    Floats firstVariant[7];
    InEveryVariant([&] {
        for (const Case& c : forward)
            EXPECT_EQ(c.spectrum, Forward(c.samples, Create(std::countr_zero(c.samples.size()))));
        for (const Case& c : inverse)
            EXPECT_EQ(c.samples, Inverse(c.spectrum, Create(std::countr_zero(c.samples.size()))));
        for (int32_t order = 0; order < 5; ++order) {  // every variant computes the same bits
            const Floats spectrum = Forward(Noise(size_t(1) << order), Create(order));
            if (firstVariant[order].empty()) firstVariant[order] = spectrum;
            EXPECT_EQ(firstVariant[order], spectrum);
        }
    });
}

TEST(RealFft, ScalesEachDirectionOnce) {
    InEveryVariant([] {
        for (const int32_t order : {0, 3, 6, 7, 11}) {
            const double n = std::ldexp(1, order);
            struct Case {
                int32_t scale;
                double forward, inverse;
            };
            for (const Case& c : {Case{RFftScaleForward, 1 / n, 1}, Case{RFftScaleInverse, 1, 1 / n},
                                  Case{RFftScaleSqrt, 1 / std::sqrt(n), 1 / std::sqrt(n)}}) {
                SCOPED_TRACE(testing::Message() << "order " << order << ", scale " << c.scale);
                const Context plain = Create(order), scaled = Create(order, c.scale);
                const Floats noise = Noise(size_t(n));
                const Floats spectrum = Forward(noise, plain), samples = Inverse(noise, plain);
                const Floats scaledSpectrum = Forward(noise, scaled), scaledSamples = Inverse(noise, scaled);
                for (size_t i = 0; i < noise.size(); ++i) {
                    EXPECT_NEAR(spectrum[i] * c.forward, scaledSpectrum[i], 1e-4 * c.forward);
                    EXPECT_NEAR(samples[i] * c.inverse, scaledSamples[i], 1e-4 * c.inverse);
                }
            }
        }
    });
}

TEST(RealFft, ResultsDoNotDependOnWhereTheDataIs) {
    InEveryVariant([] {
        for (const int32_t order : {2, 6, 7, 12}) {
            SCOPED_TRACE(testing::Message() << "order " << order);
            const Context context = Create(order);
            const Floats noise = Noise(size_t(1) << order);
            const Floats spectrum = Forward(noise, context), samples = Inverse(noise, context);

            int32_t bytes = -1;
            ASSERT_EQ(RVecStatusOk, RFftRealGetBufferSize(context.get(), &bytes));
            std::vector<char> work(size_t(bytes) + 1);
            Floats source = noise, target(noise.size() + 1);
            const auto expectTarget = [&](const Floats& expected) {
                EXPECT_EQ(expected, Floats(target.begin() + 1, target.end()));
                EXPECT_EQ(noise, source);
            };
            RFftRealForwardCore(source.data(), target.data() + 1, context.get(), work.data() + 1);
            expectTarget(spectrum);
            RFftRealInverseCore(source.data(), target.data() + 1, context.get(), work.data() + 1);
            expectTarget(samples);
        }
    });
}

TEST(RealFft, ReportsWorkBuffers) {
    struct Case {
        int32_t order, bytes[5];
    };
    const Case cases[] = {
        {0, {0, 0, 0, 0, 0}},
        {6, {0, 0, 0, 0, 0}},
        {7, {0, 544, 544, 544, 544}},
        {10, {0, 4128, 4128, 4128, 4128}},
        {12, {0, 16416, 16416, 16416, 16416}},
        {14, {2080, 65568, 65568, 65568, 65568}},
        {18, {8224, 131104, 1048608, 1048608, 1048608}},
        {21, {32800, 524320, 524320, 131104, 131104}},
        {27, {32800, 262176, 262176, 131104, 131104}},
    };
    InEveryVariant([&] {
        for (const Case& c : cases) {
            RFftRealContext context{.tag = RFftTagReal, .order = c.order};
            int32_t bytes = -1;
            EXPECT_EQ(RVecStatusOk, RFftRealGetBufferSize(&context, &bytes));
            EXPECT_EQ(c.bytes[RVecDispatchIndex], bytes) << "order " << c.order;
        }
    });
}

TEST(RealFft, RefusesBadArguments) {
    struct Case {
        int32_t order, scale;
        RVecStatus status;
    };
    const Case cases[] = {
        {-1, 3, RVecStatusBadFftOrder}, {31, RFftScaleNone, RVecStatusBadFftOrder},
        {28, 0, RVecStatusBadFftFlag},  {28, RFftScaleNone, RVecStatusBadFftOrder},
        {4, 3, RVecStatusBadFftFlag},   {4, 16, RVecStatusBadFftFlag},
    };
    InEveryVariant([&] {
        RFftRealContext* const untouched = nullptr;
        RFftRealContext* context = untouched;
        for (const Case& c : cases)
            EXPECT_EQ(c.status, RFftRealCreate(&context, c.order, c.scale, 0)) << c.order << ", " << c.scale;
        EXPECT_EQ(RVecStatusNullPointer, RFftRealCreate(nullptr, 4, RFftScaleNone, 0));

        const RVecAllocatorHooks hooks = RVecAllocator;
        RVecAllocator.allocate = [](size_t) -> void* { return nullptr; };
        EXPECT_EQ(RVecStatusNoMemory, RFftRealCreate(&context, 4, RFftScaleNone, 0));
        RVecAllocator = hooks;
        EXPECT_EQ(untouched, context);

        RFftRealContext released, ofAnotherVariant{.tag = RFftTagReal, .variant = RVecDispatchIndex + 1};
        const Context valid = Create(2);
        float data[4] = {1, 2, 3, 4};
        int32_t bytes = 77;
        EXPECT_EQ(RVecStatusNullPointer, RFftRealFree(nullptr));
        EXPECT_EQ(RVecStatusWrongContext, RFftRealFree(&released));
        EXPECT_EQ(RVecStatusNullPointer, RFftRealGetBufferSize(valid.get(), nullptr));
        EXPECT_EQ(RVecStatusNullPointer, RFftRealGetBufferSize(nullptr, &bytes));
        EXPECT_EQ(RVecStatusWrongContext, RFftRealGetBufferSize(&released, &bytes));
        for (const auto transform : {RFftRealForwardInPlace, RFftRealInverseInPlace}) {
            EXPECT_EQ(RVecStatusNullPointer, transform(data, nullptr, nullptr));
            EXPECT_EQ(RVecStatusNullPointer, transform(nullptr, valid.get(), nullptr));
            EXPECT_EQ(RVecStatusWrongContext, transform(nullptr, &released, nullptr));
            EXPECT_EQ(RVecStatusWrongContext, transform(data, &released, nullptr));
            EXPECT_EQ(RVecStatusWrongContext, transform(data, &ofAnotherVariant, nullptr));
        }
        EXPECT_EQ((std::vector<float>{1, 2, 3, 4}), std::vector<float>(data, data + 4));
        EXPECT_EQ(77, bytes);
    });
}
