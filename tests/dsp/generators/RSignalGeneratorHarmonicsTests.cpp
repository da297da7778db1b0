#include "dsp/generators/RSignalGeneratorHarmonics.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <numbers>
#include <numeric>
#include <string>
#include <vector>

#include "dsp/generators/RSignalGeneratorShapes.h"
#include "foundation/RRandom.h"

namespace {

constexpr int32_t length = RSignalGeneratorShapes::cycleLength;
constexpr double twoPi = 2 * std::numbers::pi;

std::vector<float> Synthesize(RSignalGeneratorHarmonics& harmonics) {
    std::vector<float> cycle(length);
    harmonics.Synthesize(cycle.data());
    return cycle;
}

}  // namespace

TEST(RSignalGeneratorHarmonics, AddsUpSines) {
    RSignalGeneratorHarmonics harmonics;
    harmonics.count = 3;
    harmonics.magnitudes = {0.8f, 0.5f, 0.3f, 1};
    harmonics.phases = {0.25f, 0.1f, -1.2f};

    std::vector<double> sum(length);
    for (int32_t i = 0; i < length; ++i)
        for (int32_t k = 0; k < 3; ++k)
            sum[i] += std::pow(harmonics.magnitudes[k], 2) *
                      std::sin(twoPi * ((k + 1.0) * i / length + harmonics.phases[k]));
    double peak = 0;
    for (const double value : sum)
        peak = std::max(peak, std::abs(value));

    const std::vector<float> cycle = Synthesize(harmonics);
    for (int32_t i = 0; i < length; ++i)
        ASSERT_NEAR(sum[i] / peak, cycle[i], 1e-5) << i;

    harmonics.magnitudes = {};
    EXPECT_EQ(std::vector<float>(length), Synthesize(harmonics));
}

TEST(RSignalGeneratorHarmonics, FindsTheHarmonicsOfACycle) {
    RSignalGeneratorHarmonics original;
    original.magnitudes = {1, 0, 0.5f, 0.25f};
    original.phases = {0, 0, 0.75f, 0.3f};
    RSignalGeneratorHarmonics found;
    found.Analyze(Synthesize(original).data());
    for (int32_t k = 0; k < 32; ++k) {
        EXPECT_NEAR(original.magnitudes[k], found.magnitudes[k], 1e-3) << k;
        EXPECT_NEAR(original.phases[k], found.phases[k], 1e-4) << k;
    }
}

TEST(RSignalGeneratorHarmonics, GeneratesTheSameFromTheSameSeed) {
    RSignalGeneratorHarmonics first;
    first.seed = 12'345;
    first.postProcessNoise = 0.1;
    RSignalGeneratorHarmonics second;
    second.seed = 12'345;
    second.postProcessNoise = 0.1;
    EXPECT_FALSE(first.Generate());
    second.Generate();
    second.Generate();
    EXPECT_EQ(first.magnitudes, second.magnitudes);
    EXPECT_EQ(first.phases, second.phases);
    second.seed = 54'321;
    second.Generate();
    EXPECT_NE(first.magnitudes, second.magnitudes);
}

// Returns the magnitudes that the generator makes of the same seed with these settings.
template <class Set>
static std::vector<float> Generate(Set set) {
    RSignalGeneratorHarmonics harmonics;
    harmonics.seed = 1;
    harmonics.harmonicity = harmonics.slope = 0;
    harmonics.fullness = 1;
    set(harmonics);
    harmonics.Generate();
    return {harmonics.magnitudes.begin(), harmonics.magnitudes.end()};
}

TEST(RSignalGeneratorHarmonics, GeneratesWhatItsSettingsAskFor) {
    const auto sum = [](const std::vector<float>& magnitudes, int32_t first, int32_t last) {
        return std::accumulate(magnitudes.begin() + first, magnitudes.begin() + last, 0.0);
    };
    EXPECT_NEAR(128, sum(Generate([](auto&) {}), 0, 256), 15);  // evenly distributed from 0 to 1
    EXPECT_LT(sum(Generate([](auto& harmonics) { harmonics.slope = -1; }), 128, 256), 0.1);
    EXPECT_LT(sum(Generate([](auto& harmonics) { harmonics.slope = 1; }), 1, 128), 0.1);

    const auto sparse = Generate([](auto& harmonics) { harmonics.fullness = 0; });
    EXPECT_NEAR(43, std::count_if(sparse.begin(), sparse.end(), [](float m) { return m > 0; }), 15);

    const auto harmonic = Generate([](auto& harmonics) { harmonics.harmonicity = 1; });
    const auto disharmonic = Generate([](auto& harmonics) { harmonics.harmonicity = -1; });
    for (const int32_t octave : {2, 4, 8, 16, 32, 64, 128, 256}) {
        EXPECT_GT(harmonic[octave - 1], 0) << octave;
        EXPECT_EQ(0, disharmonic[octave - 1]) << octave;
    }
    for (const int32_t other : {7, 11, 13, 14, 22, 26}) {
        EXPECT_LT(harmonic[other - 1], 0.01) << other;
        EXPECT_GT(disharmonic[other - 1], 0) << other;
    }
}

TEST(RSignalGeneratorHarmonics, PostProcessesWhatItGenerated) {
    const auto plain = Generate([](auto&) {});
    const auto sharp = Generate([](auto& harmonics) { harmonics.postProcessSharpen = 0.5; });
    const auto clean = Generate([](auto& harmonics) { harmonics.postProcessClean = 0.5; });
    const auto loud = Generate([](auto& harmonics) { harmonics.postProcessCompress = 0.5; });
    const auto noisy = Generate([](auto& harmonics) { harmonics.postProcessNoise = 0.25; });
    const auto octaves = Generate([](auto& harmonics) { harmonics.postProcessHarmonize = 0.5; });
    const auto limit = [](float magnitude) { return std::min(magnitude, 1.0f); };
    double noise = 0;
    for (int32_t i = 0; i < 256; ++i) {
        EXPECT_NEAR(plain[i] * plain[i], sharp[i], 1e-6);
        EXPECT_NEAR(plain[i] < 0.45f ? 0 : plain[i], clean[i], plain[i] < 0.5f ? 0.45 : 1e-6);
        const float knee = 0.2505f;
        EXPECT_NEAR(plain[i] < knee ? plain[i] / knee * (1 - knee) : 1 - (1 - plain[i]) / (1 - knee) * knee,
                    loud[i], 1e-5);
        EXPECT_NEAR(plain[i], noisy[i], 0.2501);
        noise = std::max<double>(noise, std::abs(plain[i] - noisy[i]));
    }
    EXPECT_GT(noise, 0.2);
    EXPECT_EQ(plain[0], noisy[0]);
    EXPECT_EQ(plain[2], octaves[2]);  // the third harmonic is no octave of another one
    EXPECT_NEAR(limit(plain[1] + 0.5f * plain[0]), octaves[1], 1e-6);
    EXPECT_NEAR(limit(plain[11] + 0.5f * plain[5] + 0.25f * plain[2]), octaves[11], 1e-6);
}

TEST(RSignalGeneratorHarmonics, AnalyzesTheHarmonicsOfASound) {
    const struct {
        int32_t frames;
        double frequency;
        const char* status;
    } cases[] = {
        {8'191, 441, "Sample not loaded or too short."},
        {50'000, 0, "Unable to detect sample pitch."},
        {50'000, 441, "Sample analyzed successfully.\nDetected pitch 44"},
        {9'000, 441, "Sample analyzed successfully.\nDetected pitch 44"},
    };
    for (const auto& [frames, frequency, status] : cases) {
        RSignalGeneratorHarmonics harmonics;
        RAudioSample sound;
        sound.SetFormat(1, 44'100, frames, true);
        for (int32_t i = 0; i < frames; ++i) {
            const double angle = twoPi * frequency * (i + 0.5) / sound.rate;
            sound.GetChannel(0)[i] = static_cast<float>(0.4 * std::sin(angle) + 0.1 * std::sin(2 * angle));
        }
        harmonics.SwapSourceSample(sound);
        const bool hasPitch = harmonics.Generate();
        const std::string text = harmonics.GetAnalysisStatus().ConvertToUTF8();
        EXPECT_EQ(status, text.substr(0, std::strlen(status)));
        EXPECT_EQ(text.starts_with("Sample analyzed"), hasPitch);
        if (!hasPitch) continue;
        EXPECT_EQ(length, harmonics.GetAnalysedPeriod().GetLength());
        EXPECT_NEAR(1, harmonics.magnitudes[0], 1e-6);
        EXPECT_NEAR(0.5, harmonics.magnitudes[1], 0.05);
        EXPECT_NEAR(0, harmonics.magnitudes[2], 0.15);
    }
}

TEST(RSignalGeneratorHarmonics, RandomizesWithinTheRanges) {
    RRandom::SetState(1);
    RSignalGeneratorHarmonics harmonics;
    const uint64_t seed = harmonics.seed;
    const auto expectRanges = [&] {
        EXPECT_LE(std::abs(harmonics.harmonicity), 1);
        EXPECT_LE(std::abs(harmonics.postProcessSharpen), 1);
        EXPECT_EQ(std::clamp(harmonics.fullness.Get(), 0.0, 1.0), harmonics.fullness);
        EXPECT_EQ(std::clamp(harmonics.sampleRatio.Get(), 0.0, 1.0), harmonics.sampleRatio);
    };
    for (int32_t i = 0; i < 100; ++i) {
        const double before = harmonics.slope;
        harmonics.RandomizeHarmonicsGenerator(0.1);
        EXPECT_NEAR(before, harmonics.slope, 0.1);
        expectRanges();
    }
    EXPECT_EQ(seed, harmonics.seed);
    harmonics.RandomizeHarmonicsGenerator(1);
    EXPECT_NE(seed, harmonics.seed);
    expectRanges();
}
