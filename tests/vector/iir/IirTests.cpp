#include "vector/iir/Iir.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <complex>
#include <limits>
#include <memory>
#include <random>
#include <vector>

#include "vector/EveryVariant.h"
#include "vector/iir/RIirState.h"

namespace {

// One kind of filter, with the operations and helpers that the tests need.
template <class SampleType, class TapType, RIirTag tag, auto create, auto setTaps, auto filter, auto free>
struct Filters {
    using Sample = SampleType;
    using Tap = TapType;
    using State = RIirState<Sample, Tap>;
    using Samples = std::vector<Sample>;
    using Taps = std::vector<Tap>;
    static constexpr auto Create = create;
    static constexpr auto SetTaps = setTaps;
    static constexpr auto Filter = filter;
    static constexpr auto Free = free;
    static constexpr RIirTag orderTag = tag;
    // The largest error that rounding may cause in a sample.
    static constexpr double tolerance = sizeof(Tap) == 4 ? 1e-4 : sizeof(Sample) == 4 ? 1e-6 : 1e-12;

    struct Freeing {
        void operator()(State* state) const { EXPECT_EQ(RVecStatusOk, Free(state)); }
    };
    using Owner = std::unique_ptr<State, Freeing>;

    static Owner Biquads(const Taps& taps, const Tap* delay = nullptr) {
        State* state = nullptr;
        EXPECT_EQ(RVecStatusOk, Create(&state, taps.data(), int32_t(taps.size() / 6), delay));
        return Owner(state);
    }

    static Samples Noise(size_t length) {
        std::mt19937 random(7);
        std::uniform_real_distribution<double> values(-1, 1);
        Samples noise(length);
        for (Sample& sample : noise)
            sample = Sample(values(random));
        return noise;
    }

    // Resonant sections, each with another frequency and another a0.
    static Taps Sections(int32_t count) {
        Taps taps;
        for (int32_t i = 0; i < count; ++i) {
            const double radius = 0.6 + 0.03 * i, angle = 0.2 + 0.25 * i, a0 = 1 + 0.5 * i;
            for (const double tap :
                 {0.5 * a0, 0.3 * a0, 0.2 * a0, a0, -2 * radius * std::cos(angle) * a0, radius * radius * a0})
                taps.push_back(Tap(tap));
        }
        return taps;
    }

    // The difference equation as the textbook has it, with more digits: every section remembers its past
    // inputs and outputs. `taps` are b0 ... bN, a0 ... aN of each section.
    static std::vector<long double> Reference(const Samples& input, const Taps& taps, size_t order) {
        std::vector<long double> x(input.begin(), input.end());
        for (size_t section = 0; section < taps.size(); section += 2 * order + 2) {
            const Tap* const b = &taps[section];
            const Tap* const a = b + order + 1;
            std::vector<long double> y(x.size());
            for (size_t n = 0; n < x.size(); ++n) {
                for (size_t k = 0; k <= order && k <= n; ++k)
                    y[n] += b[k] * x[n - k] - (k ? a[k] * y[n - k] : 0);
                y[n] /= a[0];
            }
            x = y;
        }
        return x;
    }

    static void ExpectNear(const std::vector<long double>& expected, const Samples& actual,
                           double distance = tolerance) {
        ASSERT_EQ(expected.size(), actual.size());
        for (size_t i = 0; i < expected.size(); ++i)
            ASSERT_NEAR(double(expected[i]), double(actual[i]), distance) << "sample " << i;
    }

    // A filter whose memory the caller provides.
    struct CallersFilter {
        CallersFilter(uint32_t kind, int32_t order, int32_t sections)
            : taps(5 * sections + 2 * order + 1),
              delay(4 * sections + order + 1),
              matrix(4 * order + 120),
              work(RIirBlockLength),
              block(RIirBlockLength) {
            state.tag = kind;
            state.variant = RVecDispatchIndex;
            state.delayLength = order;
            state.sectionCount = sections;
            state.taps = taps.data();
            state.delayLine = delay.data();
            if (kind == orderTag && RVecDispatchIndex != RVecVariantSse2) {
                state.blockMatrix = matrix.data();
                state.workBuffer = work.data();
                state.blockBuffer = block.data();
            }
        }
        State state{};
        Taps taps, delay, matrix, work, block;
    };

    // Filters in pieces of all lengths up to `longest`, every other one in place.
    static Samples InPieces(State* state, const Samples& input, int32_t longest) {
        Samples output(input);
        int32_t length = 1;
        bool inPlace = false;
        for (size_t i = 0; i < input.size(); i += length, length = length % longest + 1, inPlace = !inPlace) {
            length = std::min(length, int32_t(input.size() - i));
            const Sample* const from = inPlace ? &output[i] : &input[i];
            EXPECT_EQ(RVecStatusOk, Filter(from, &output[i], length, state));
        }
        return output;
    }
};
using DoubleFilters = Filters<double, double, RIirTagOrderDouble, RIirCreateBiquadDouble, RIirSetTapsDouble,
                              RIirFilterDouble, RIirFreeDouble>;
using FloatInDoubleFilters =
    Filters<float, double, RIirTagOrderFloatInDouble, RIirCreateBiquadFloatInDouble, RIirSetTapsFloatInDouble,
            RIirFilterFloatInDouble, RIirFreeFloatInDouble>;
using FloatFilters = Filters<float, float, RIirTagOrderFloat, RIirCreateBiquadFloat, RIirSetTapsFloat,
                             RIirFilterFloat, RIirFreeFloat>;
using AllFilters = testing::Types<DoubleFilters, FloatInDoubleFilters, FloatFilters>;

template <class>
class IirTests : public testing::Test {};
TYPED_TEST_SUITE(IirTests, AllFilters);

TYPED_TEST(IirTests, FiltersAStreamInPiecesOfAnyLength) {
    using F = TypeParam;
    const auto input = F::Noise(5000);
    for (const int32_t sections : {1, 2, 3, 10}) {
        SCOPED_TRACE(sections);
        const auto taps = F::Sections(sections);
        const auto expected = F::Reference(input, taps, 2);
        InEveryVariant([&] {
            for (const int32_t longest : {1, 4, 60, 5000})
                F::ExpectNear(expected, F::InPieces(F::Biquads(taps).get(), input, longest));
            auto whole = input;
            const auto state = F::Biquads(taps);
            EXPECT_EQ(RVecStatusOk, F::Filter(whole.data(), whole.data(), 5000, state.get()));
            F::ExpectNear(expected, whole);
        });
    }
}

TYPED_TEST(IirTests, FiltersOfAnyOrder) {
    using F = TypeParam;
    using Tap = typename F::Tap;
    const auto input = F::Noise(3000);
    for (const int32_t order : {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 12}) {
        SCOPED_TRACE(order);
        typename F::Taps taps;
        for (int32_t k = 0; k <= order; ++k)
            taps.push_back(Tap(0.7 - 0.11 * k));
        taps.push_back(2);
        for (int32_t k = 1; k <= order; ++k)
            taps.push_back(Tap((k % 3 - 0.9) / order));
        const auto expected = F::Reference(input, taps, order);
        InEveryVariant([&] {
            for (const int32_t longest : {1, 90, 3000}) {
                typename F::CallersFilter filter(F::orderTag, order, 0);
                ASSERT_EQ(RVecStatusOk, F::SetTaps(taps.data(), &filter.state));
                F::ExpectNear(expected, F::InPieces(&filter.state, input, longest));
                EXPECT_EQ(0, filter.delay.back());
                EXPECT_EQ(RVecStatusOk, F::Free(&filter.state));  // leaves memory that it does not own
            }
            typename F::CallersFilter filter(F::orderTag, order, 0);
            ASSERT_EQ(RVecStatusOk, F::SetTaps(taps.data(), &filter.state));
            auto whole = input;
            EXPECT_EQ(RVecStatusOk, F::Filter(whole.data(), whole.data(), 3000, &filter.state));
            F::ExpectNear(expected, whole);
        });
    }
}

TYPED_TEST(IirTests, NewTapsKeepTheMemoryAndRefusedOnesChangeNothing) {
    using F = TypeParam;
    using Tap = typename F::Tap;
    const auto input = F::Noise(300);
    const auto taps = F::Sections(3);
    const Tap delay[] = {1, Tap(0.5), 0, 0, 0, 0};
    const typename F::Taps recursion = {1, 0, 0, 2, -1, Tap(0.5)};
    InEveryVariant([&] {
        const auto filter = F::Biquads(taps), undisturbed = F::Biquads(taps);
        auto expected = F::InPieces(undisturbed.get(), input, 40);
        auto actual = F::InPieces(filter.get(), input, 40);
        for (const size_t zero : {12, 15}) {  // b0 and a0 of the last section
            auto refused = F::Sections(3);
            std::reverse(refused.begin(), refused.begin() + 3);
            refused[zero] = 0;
            EXPECT_EQ(RVecStatusDivideByZero, F::SetTaps(refused.data(), filter.get()));
        }
        expected = F::InPieces(undisturbed.get(), input, 40);
        actual = F::InPieces(filter.get(), input, 40);
        EXPECT_EQ(expected, actual);

        // Starts with a delay line of 1 and 0.5, and sets other taps: y[n] = 0.5 y[n-1] - 0.25 y[n-2].
        const auto ringing = F::Biquads({taps.begin(), taps.begin() + 6}, delay);
        EXPECT_EQ(RVecStatusOk, F::SetTaps(recursion.data(), ringing.get()));
        std::vector<long double> tail = {1, 1};
        while (tail.size() < 50)
            tail.push_back(0.5 * tail.back() - 0.25 * tail[tail.size() - 2]);
        F::ExpectNear(tail, F::InPieces(ringing.get(), typename F::Samples(50), 20));
    });
}

// Filters a periodic signal through ten sections for an hour, and compares with the response that the
// transfer function gives. Once the filter's memory is bit for bit the same as some periods before, the rest
// of the hour can only repeat.
TYPED_TEST(IirTests, DoesNotDriftInAnHour) {
    using F = TypeParam;
    using Sample = typename F::Sample;
    constexpr int32_t rate = 44100, period = 441, sections = 10;
    const double pi = std::acos(-1.0);
    typename F::Taps taps;
    for (int32_t i = 0; i < sections; ++i) {  // peaks and dips of 6 dB from 40 Hz to 20 kHz
        const double angle = 2 * pi * 40 * std::pow(2.0, i) / rate, alpha = std::sin(angle) / 2;
        const double gain = i % 2 ? 1.4 : 1 / 1.4;
        for (const double tap : {1 + alpha * gain, -2 * std::cos(angle), 1 - alpha * gain, 1 + alpha / gain,
                                 -2 * std::cos(angle), 1 - alpha / gain})
            taps.push_back(static_cast<typename F::Tap>(tap));
    }
    typename F::Samples input(period), output(period);
    std::vector<long double> expected(period);
    for (const int32_t harmonic : {0, 1, 7, 50}) {
        const double angle = 2 * pi * harmonic / period;
        const std::complex<double> delay = std::polar(1.0, -angle);
        std::complex<double> response = 0.25;
        for (int32_t i = 0; i < sections; ++i) {
            const auto* const b = &taps[6 * i];
            response *= (double(b[0]) + double(b[1]) * delay + double(b[2]) * delay * delay) /
                        (double(b[3]) + double(b[4]) * delay + double(b[5]) * delay * delay);
        }
        for (int32_t n = 0; n < period; ++n) {
            input[n] += Sample(0.25 * std::cos(angle * n));
            expected[n] += (response * std::polar(1.0, angle * n)).real();
        }
    }
    InEveryVariant([&] {
        const auto filter = F::Biquads(taps);
        typename F::Taps memory;
        int32_t remembered = 0, played = 0;
        for (; played < 3600 * rate / period; ++played) {
            const typename F::Taps now(filter->delayLine, filter->delayLine + 2 * sections);
            if (now == memory) break;
            if (played == 2 * remembered + 1) memory = now, remembered = played;
            for (int32_t start = 0, length = 0; start < period; start += length) {
                length = std::min(start ? 256 : 30, period - start);
                F::Filter(&input[start], &output[start], length, filter.get());
            }
        }
        F::ExpectNear(expected, output, 5 * F::tolerance);
    });
}

TYPED_TEST(IirTests, RefusesWhatItCannotFilter) {
    using F = TypeParam;
    const auto taps = F::Sections(3);
    typename F::Samples samples(8, 1);
    typename F::State* const untouched = reinterpret_cast<typename F::State*>(&samples);
    InEveryVariant([&] {
        typename F::State* state = untouched;
        EXPECT_EQ(RVecStatusNullPointer, F::Create(nullptr, taps.data(), 0, nullptr));
        EXPECT_EQ(RVecStatusNullPointer, F::Create(&state, nullptr, 0, nullptr));
        EXPECT_EQ(RVecStatusBadSectionCount, F::Create(&state, taps.data(), 0, nullptr));
        EXPECT_EQ(RVecStatusBadSectionCount, F::Create(&state, taps.data(), -1, nullptr));
        EXPECT_EQ(RVecStatusNoMemory, F::Create(&state, taps.data(), INT32_MAX, nullptr));
        EXPECT_EQ(untouched, state);
        for (const size_t zero : {12, 15}) {  // b0 and a0 of the last section
            auto refused = taps;
            refused[zero] = 0;
            state = untouched;
            EXPECT_EQ(RVecStatusDivideByZero, F::Create(&state, refused.data(), 3, nullptr));
            EXPECT_EQ(nullptr, state);
        }

        const auto filter = F::Biquads(taps);
        typename F::Sample* const data = samples.data();
        EXPECT_EQ(RVecStatusNullPointer, F::Free(nullptr));
        EXPECT_EQ(RVecStatusNullPointer, F::SetTaps(taps.data(), nullptr));
        EXPECT_EQ(RVecStatusNullPointer, F::SetTaps(nullptr, filter.get()));
        EXPECT_EQ(RVecStatusNullPointer, F::Filter(data, data, 8, nullptr));
        EXPECT_EQ(RVecStatusNullPointer, F::Filter(nullptr, data, 0, filter.get()));
        EXPECT_EQ(RVecStatusNullPointer, F::Filter(data, nullptr, 0, filter.get()));
        EXPECT_EQ(RVecStatusBadLength, F::Filter(data, data, 0, filter.get()));

        const uint32_t tag = filter->tag;
        for (const uint32_t otherKind : {0u, tag ^ 0xC}) {
            filter->tag = otherKind;
            EXPECT_EQ(RVecStatusWrongContext, F::SetTaps(taps.data(), filter.get()));
            EXPECT_EQ(RVecStatusWrongContext, F::Filter(data, data, 8, filter.get()));
            EXPECT_EQ(RVecStatusWrongContext, F::Free(filter.get()));
        }
        filter->tag = tag;
        filter->variant = (RVecDispatchIndex + 1) % 5;
        EXPECT_EQ(RVecStatusWrongContext, F::SetTaps(taps.data(), filter.get()));
        EXPECT_EQ(RVecStatusWrongContext, F::Filter(data, data, 8, filter.get()));
    });
    EXPECT_EQ(typename F::Samples(8, 1), samples);
}

// A filter without memory copies or silences its input. Only the variant without blocks multiplies even by 0.
TYPED_TEST(IirTests, AGainOfZeroSilencesEvenWhatIsNotANumber) {
    using F = TypeParam;
    const typename F::Samples input(20, std::numeric_limits<typename F::Sample>::quiet_NaN());
    const typename F::Taps silence = {0, 1};
    InEveryVariant([&] {
        typename F::CallersFilter filter(F::orderTag, 0, 0);
        EXPECT_EQ(RVecStatusOk, F::SetTaps(silence.data(), &filter.state));
        for (const auto sample : F::InPieces(&filter.state, input, 20))
            EXPECT_EQ(RVecDispatchIndex == RVecVariantSse2, std::isnan(sample));
    });
}

// All variants that filter in blocks round in the same way.
TYPED_TEST(IirTests, BlocksHaveTheSameBitsInEveryVariant) {
    using F = TypeParam;
    if (sizeof(typename F::Tap) == 4) return;  // AVX rounds floats differently
    const auto input = F::Noise(3000);
    typename F::Samples first;
    InEveryVariant([&] {
        if (RVecDispatchIndex == RVecVariantSse2) return;
        const auto output = F::InPieces(F::Biquads(F::Sections(3)).get(), input, 100);
        if (first.empty()) first = output;
        EXPECT_EQ(first, output);
    });
}

// The order of additions decides the last bits of a result, and callers may rely on them. Here it decides
// everything: each output is the sum of a large number, its negative and 1, and the 1 is lost unless it comes
// last. That is the newest sample, but in whole groups of eight of a double filter it is the oldest one.
TYPED_TEST(IirTests, AddsInItsOwnOrder) {
    using F = TypeParam;
    using Sample = typename F::Sample;
    constexpr bool isDouble = std::is_same_v<typename F::Tap, double>;
    constexpr int32_t groupsEnd = 2 + 2 * 8, length = groupsEnd + 4 + 3;
    const auto large = static_cast<Sample>(0x1p60);
    InEveryVariant([&] {
        for (const int32_t offset : {0, 1}) {
            alignas(16) Sample input[length + 1];
            for (int32_t i = 0; i < length; ++i)
                input[offset + i] = i % 3 == 0 ? large : i % 3 == 1 ? -large : 1;
            Sample output[length];
            const auto filter = F::Biquads({1, 1, 1, 1, 0, 0});
            F::Filter(input + offset, output, length, filter.get());

            const bool isAligned = offset == 0 || sizeof(Sample) == 4;
            const bool hasGroups = isDouble && isAligned && RVecDispatchIndex != RVecVariantSse2;
            for (int32_t i = 2; i < length; ++i) {
                const int32_t last = hasGroups && i < groupsEnd ? i - 2 : i;
                EXPECT_EQ(input[offset + last] == 1 ? 1 : 0, output[i]) << offset << " " << i;
            }
        }
    });
}

TEST(IirDirectForm1Tests, FiltersAStreamInPiecesOfAnyLength) {
    using F = FloatFilters;
    const auto input = F::Noise(3000);
    auto taps = F::Sections(3);
    taps[6] = 0;  // unlike a section in form II, this one may start with a b0 of 0
    const auto expected = F::Reference(input, taps, 2);
    InEveryVariant([&] {
        F::CallersFilter filter(RIirTagBiquadDf1Float, 0, 3);
        EXPECT_EQ(RVecStatusOk, F::SetTaps(taps.data(), &filter.state));
        F::ExpectNear(expected, F::InPieces(&filter.state, input, 70));
        taps[15] = 0;
        EXPECT_EQ(RVecStatusDivideByZero, F::SetTaps(taps.data(), &filter.state));
        taps[15] = F::Sections(3)[15];
    });
}

}  // namespace
