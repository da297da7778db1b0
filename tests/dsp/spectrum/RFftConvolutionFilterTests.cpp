#include "dsp/spectrum/RFftConvolutionFilter.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

#include "dsp/Spectrum.h"
#include "dsp/spectrum/RWindowedSinc.h"

namespace {

std::vector<float> MakeNoise(int32_t length, uint32_t state) {
    std::vector<float> noise(static_cast<size_t>(length));
    for (float& sample : noise)
        sample = static_cast<float>(static_cast<int32_t>(state = state * 214013 + 2531011)) * 0x1p-31f;
    return noise;
}

// Convolves by the definition. The result is as long as the sound.
std::vector<float> Convolve(const std::vector<float>& taps, const std::vector<float>& sound) {
    std::vector<float> result;
    for (size_t i = 0; i < sound.size(); ++i) {
        double sum = 0;
        for (size_t k = 0; k < std::min(taps.size(), i + 1); ++k)
            sum += static_cast<double>(taps[k]) * sound[i - k];
        result.push_back(static_cast<float>(sum));
    }
    return result;
}

template <class Filter>
class ConvolutionFilter : public testing::Test {
protected:
    // Processes the sound in place, in blocks of many lengths.
    std::vector<float> Process(std::vector<float> sound) {
        const auto length = static_cast<int32_t>(sound.size());
        int32_t count = 0;
        for (int32_t done = 0; done < length; done += count) {
            count = std::min(length - done, count * 7 % 5'003 + 1);
            filter.Process(channel, sound.data() + done, sound.data() + done, count);
        }
        return sound;
    }

    Filter filter;
    typename Filter::Channel channel;
};

using Sizes = testing::Types<RFftConvolutionFilter<4096>, RFftConvolutionFilter<1024>>;
TYPED_TEST_SUITE(ConvolutionFilter, Sizes);

}  // namespace

TYPED_TEST(ConvolutionFilter, ConvolvesWithASteadyLatency) {
    constexpr int32_t latency = TypeParam::latency;
    const auto taps = MakeNoise(TypeParam::maximalTapCount, 1);
    const auto sound = MakeNoise(4 * latency, 2);
    this->filter.SetTaps(taps);
    this->filter.fft.gain = 0.5f;

    std::vector<float> expected = Convolve(taps, sound);
    expected.insert(expected.begin(), latency, 0.0f);
    const std::vector<float> result = this->Process(sound);
    for (size_t i = 0; i < sound.size(); ++i)
        ASSERT_NEAR(result[i], 0.5f * expected[i], 1e-4) << i;

    this->channel.Reset();
    for (const float sample : this->Process(std::vector<float>(4 * latency)))
        ASSERT_NEAR(sample, 0, 1e-12) << "nothing is left";
}

TEST(RWindowedSinc, IsALowPassThatDelaysByHalfItsLength) {
    constexpr double sampleRate = 96'000;
    const std::vector<float> taps = RDesignWindowedSincLowPass(20'000, sampleRate, 512);
    ASSERT_EQ(taps.size(), 513);
    for (double frequency = 0; frequency < 48'000; frequency += 500) {
        const auto response = GetResponse(taps, frequency, sampleRate);
        const auto delay = std::polar(1.0, -2 * std::numbers::pi * frequency / sampleRate * 256);
        const double level = frequency < 20'000 ? 1 : frequency > 20'000 ? 0 : 0.5;
        const double tolerance = std::abs(frequency - 20'000) < 1'200 ? 0.5 : 1e-4;
        EXPECT_LT(std::abs(response - level * delay), tolerance) << frequency;
    }
}

TEST(RWindowedSinc, TakesNoMoreTapsThanTheSlopeNeeds) {
    const struct {
        double transitionLimit;
        int32_t used;
    } cases[] = {{-1, 1'025}, {100, 1'025}, {5'000, 111}, {1e9, 25}};
    for (const auto& [transitionLimit, used] : cases) {
        const std::vector<float> taps = RDesignWindowedSincLowPass(5'000, 44'100, 1'024, transitionLimit);
        EXPECT_EQ(taps.size(), 1'025);
        const auto isUsed = [](float tap) { return tap != 0; };
        const auto first = std::find_if(taps.begin(), taps.end(), isUsed);
        const auto last = std::find_if(taps.rbegin(), taps.rend(), isUsed);
        EXPECT_EQ(taps.rend() - last - (first - taps.begin()), used) << transitionLimit;
    }
}
