#include "plugin/processing/RDeclicker.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <vector>

#include "dsp/filters/RVectorIIRFilter.h"

namespace {

constexpr double sampleRate = 48000;

// Returns the level above 8 kHz in dB, where a tick is heard over any tone.
double GetTick(const std::vector<float>& sound, size_t from) {
    std::array<RVectorIIRFilter<double>, 4> sections;
    for (int32_t i = 0; i < 4; ++i) {
        RAudioFilters::Filter design;
        design.Design({.type = RFilterType::HighPass, .frequency = 8000, .q = RButterworthQ(i, 4)},
                      sampleRate);
        sections[static_cast<size_t>(i)].SetDesign(design);
    }
    double peak = 1e-10;
    for (size_t i = 0; i < sound.size(); ++i) {
        double sample = sound[i];
        for (auto& section : sections)
            sample = section.Tick(sample);
        if (i >= from) peak = std::max(peak, std::abs(sample));
    }
    return 20 * std::log10(peak);
}

}  // namespace

// The sound is a tone or a bright chord that is cut off at any phase.
TEST(RDeclicker, EndsASoundWithoutATick) {
    constexpr size_t length = 1024;
    const std::vector<double> sounds[] = {
        {50}, {100}, {440}, {3000}, {220, 277, 330, 660, 1108, 1650, 2216, 2770, 3300}};
    for (const std::vector<double>& frequencies : sounds) {
        for (int32_t phase = 0; phase < 16; ++phase) {
            std::vector<float> sound(length);
            for (size_t i = 0; i < length; ++i)
                for (const double frequency : frequencies)
                    sound[i] += static_cast<float>(
                        std::sin(std::numbers::pi *
                                 (2 * frequency * static_cast<double>(i) / sampleRate + phase / 8.0)) /
                        static_cast<double>(frequencies.size()));
            RDeclicker declicker;
            declicker.Begin(sound.data(), length, 240);
            sound.resize(2 * length);
            declicker.Process(&sound[length], length);
            EXPECT_LT(GetTick(sound, length), -60) << frequencies[0] << " " << phase;
            EXPECT_LT(*std::max_element(sound.begin() + length, sound.end()), 1.1f);
        }
    }
}

TEST(RDeclicker, FadesOutEvenAfterTheShortestBlock) {
    for (const int32_t count : {1, 2, 3, 16}) {
        const std::vector<float> sound(static_cast<size_t>(count), 0.5f);
        RDeclicker declicker;
        declicker.Begin(sound.data(), count, 240);
        std::vector<float> rest(480);
        declicker.Process(rest.data(), 480);
        EXPECT_NEAR(rest[0], 0.5, 0.01) << count;
        EXPECT_NEAR(rest[120], 0.25, 0.03) << count;
        EXPECT_EQ(rest[240], 0);
    }
}
