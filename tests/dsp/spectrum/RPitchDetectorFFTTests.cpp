#include "dsp/spectrum/RPitchDetectorFFT.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <complex>
#include <functional>
#include <numbers>
#include <vector>

#include "AllocationCount.h"

namespace {

constexpr double sampleRate = 44'100;

// Returns a note with these harmonics, the fundamental first.
std::vector<float> Play(double frequency, const std::vector<double>& harmonics, double seconds = 0.25) {
    std::vector<float> sound(static_cast<size_t>(seconds * sampleRate));
    for (size_t k = 0; k < harmonics.size() && (k + 1) * frequency < sampleRate / 2; ++k) {
        std::complex<double> pointer = std::polar(0.1 * harmonics[k], static_cast<double>(k * k));
        const auto turn = std::polar(1.0, 2 * std::numbers::pi * (k + 1) * frequency / sampleRate);
        for (float& sample : sound) {
            sample += static_cast<float>(pointer.imag());
            pointer *= turn;
        }
    }
    return sound;
}

std::vector<float> MakeNoise(size_t length, float amplitude) {
    std::vector<float> noise(length);
    uint32_t random = 1;
    for (float& sample : noise)
        sample = static_cast<float>(static_cast<int32_t>(random = random * 214013 + 2531011)) * 0x1p-31f *
                 amplitude;
    return noise;
}

void Feed(RPitchDetectorFFT& detector, const std::vector<float>& sound) {
    detector.Process(sound.data(), static_cast<int32_t>(sound.size()));
}

class APitchDetector : public testing::Test {
protected:
    APitchDetector() { detector.Prepare(sampleRate); }

    double Hear(const std::vector<float>& sound) {
        Feed(detector, sound);
        return detector.GetDetectedFrequency();
    }

    RPitchDetectorFFT detector;
};

}  // namespace

TEST_F(APitchDetector, HearsASineToAHundredthOfAHertz) {
    for (const double overlap : {0.0, 0.5, 0.98}) {
        EXPECT_NEAR(detector.Configure(overlap), overlap, 1e-3);
        for (const double frequency : {110.0, 440.0, 1'234.5})
            EXPECT_NEAR(Hear(Play(frequency, {1})), frequency, 0.01) << "overlap " << overlap;
    }
}

TEST_F(APitchDetector, DoesNotTakeAHarmonicForTheNote) {
    const auto make = [](const std::function<double(int32_t)>& amplitude) {
        std::vector<double> harmonics;
        for (int32_t k = 1; k <= 40; ++k)
            harmonics.push_back(amplitude(k));
        return harmonics;
    };
    const struct {
        const char* name;
        std::vector<double> harmonics;
    } timbres[] = {
        {"sine", {1}},
        {"saw", make([](int32_t k) { return 1.0 / k; })},
        {"square", make([](int32_t k) { return k % 2 ? 1.0 / k : 0; })},
        {"narrow pulse", make([](int32_t k) { return std::sin(0.1 * std::numbers::pi * k) / k; })},
        {"brass", make([](int32_t k) { return k <= 5 ? k / 5.0 : std::exp((5 - k) / 3.0); })},
        {"loud octave", {0.5, 1}},
        {"weak fundamental", {0.1, 1, 0.8, 0.5, 0.3, 0.2}},
        {"loud twelfth", {0.5, 0.05, 1, 0.05, 0.4}},
    };
    for (const auto& [name, harmonics] : timbres) {
        for (double frequency = 55; frequency < 1'900; frequency *= std::exp2(0.25)) {
            detector.Prepare(sampleRate);
            EXPECT_NEAR(Hear(Play(frequency, harmonics)) / frequency, 1, 0.005)
                << name << " at " << frequency;
        }
    }
}

TEST_F(APitchDetector, HearsABassWithALowerMinimalFrequency) {
    detector.minFrequency = 30;
    for (const double frequency : {38.0, 41.2, 46.2})
        EXPECT_NEAR(Hear(Play(frequency, {1, 0.5, 0.33, 0.25, 0.2}, 0.5)) / frequency, 1, 0.02);
}

TEST_F(APitchDetector, HearsAQuietNoteOnALargeOffset) {
    auto sound = Play(330, {0.1});
    for (float& sample : sound)
        sample += 1;
    EXPECT_NEAR(Hear(sound), 330, 0.1);
}

TEST_F(APitchDetector, AllocatesNothingForItsFirstFrames) {
    const auto note = Play(330, {1});
    const int64_t before = allocationCount;
    const double heard = Hear(note);
    EXPECT_EQ(allocationCount, before);
    EXPECT_NEAR(heard, 330, 0.01);
}

TEST_F(APitchDetector, KeepsTheLastNoteWhileItHearsNone) {
    const std::vector<float> silence(20'000);
    EXPECT_EQ(Hear(silence), 0);
    detector.levelThreshold = 0.01;
    detector.maxFrequency = 500;
    const struct {
        const char* name;
        std::vector<float> sound;
    } ignored[] = {
        {"silence", silence},
        {"below the level", Play(330, {0.19})},
        {"outside the range", Play(550, {1})},
        {"above what it can hear", Play(3'000, {1})},
        {"noise", MakeNoise(100'000, 1)},
    };
    for (const auto& [name, sound] : ignored) {
        EXPECT_NEAR(Hear(Play(220, {1})), 220, 0.01);
        Feed(detector, silence);
        EXPECT_NEAR(Hear(sound), 220, 2) << name;
    }
    detector.Prepare(sampleRate);
    EXPECT_EQ(detector.GetDetectedFrequency(), 0);
}

TEST_F(APitchDetector, ReportsANoteOnlyAfterItsConfirmTime) {
    detector.confirmTime = 0.1;  // two frames after the first one
    Hear(Play(200, {1}, 1));
    const auto note = Play(300, {1}, 1);
    int32_t length = 0;
    for (; length < 40'000 && detector.GetDetectedFrequency() < 290; length += 100)
        detector.Process(note.data() + length, 100);
    EXPECT_NEAR(length / sampleRate, 0.14, 0.05);
}

TEST_F(APitchDetector, GlidesToANewNote) {
    detector.smoothing = 0.5;  // 1.26 decades per second
    Hear(Play(100, {1}, 1));
    const auto note = Play(1'000, {1}, 2);
    double seconds = 0;
    for (int32_t i = 0; i < 80'000 && detector.GetDetectedFrequency() < 999; i += 100) {
        detector.Process(note.data() + i, 100);
        seconds = i / sampleRate;
    }
    EXPECT_NEAR(seconds, 1 / 1.26, 0.15);
}

TEST_F(APitchDetector, KeepsANoteThatEndsInNoise) {
    detector.levelThreshold = 0.01;
    for (double frequency = 80; frequency < 1'900; frequency *= std::exp2(1 / 6.0)) {
        std::vector<float> sound = Play(frequency, {3, 1});
        const auto noise = MakeNoise(2 * sound.size(), 0.002f);
        sound.resize(noise.size());
        std::transform(sound.begin(), sound.end(), noise.begin(), sound.begin(), std::plus());
        EXPECT_NEAR(Hear(sound) / frequency, 1, 0.06) << frequency;
    }
}

// The last frames hold only a rest of the note, which sounds like another note.
TEST_F(APitchDetector, KeepsANoteThatIsCutOff) {
    const std::vector<float> silence(10'000);
    for (const double overlap : {0.7, 0.93}) {
        detector.Configure(overlap);
        for (double frequency = 80; frequency < 1'900; frequency *= std::exp2(1 / 6.0)) {
            Feed(detector, Play(frequency, {1, 0.5, 0.33, 0.25, 0.2, 0.17, 0.14, 0.12}));
            EXPECT_NEAR(Hear(silence) / frequency, 1, 0.06) << frequency << " Hz, overlap " << overlap;
        }
    }
}
