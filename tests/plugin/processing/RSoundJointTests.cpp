#include "plugin/processing/RSoundJoint.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <vector>

#include "dsp/filters/RVectorIIRFilter.h"

namespace {

constexpr double sampleRate = 48000;

// What is above 8 kHz, in dB. There, a tick is heard over any tone.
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

// A tone that is cut off anywhere.
TEST(RSoundJoint, EndsASoundWithoutATick) {
    constexpr size_t length = 1024;
    for (const double frequency : {50, 100, 440}) {
        for (int32_t phase = 0; phase < 16; ++phase) {
            std::vector<float> sound(length);
            for (size_t i = 0; i < length; ++i)
                sound[i] = static_cast<float>(std::sin(
                    std::numbers::pi * (2 * frequency * static_cast<double>(i) / sampleRate + phase / 8.0)));
            RSoundJoint joint;
            joint.Begin(sound.data(), length, 240);
            sound.resize(2 * length);
            joint.Process(&sound[length], length);
            EXPECT_LT(GetTick(sound, length), -55) << frequency << " " << phase;
            EXPECT_LT(*std::max_element(sound.begin() + length, sound.end()), 2.0f);
        }
    }
}
