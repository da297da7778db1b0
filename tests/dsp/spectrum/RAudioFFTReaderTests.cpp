#include "dsp/spectrum/RAudioFFTReader.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numeric>
#include <vector>

namespace {

// Notes where each frame starts. The samples of the sound count up, so the sum of a frame tells that.
class StartReader final : public RAudioFFTReader {
public:
    StartReader() : RAudioFFTReader(16) {
        RFillSignalWindow(window, 16, RSignalWindowType::Hann);
        std::vector<float> positions(16);
        std::iota(positions.begin(), positions.end(), 0.0f);
        firstSum = std::inner_product(positions.begin(), positions.end(), window.values.begin(), 0.0f);
    }

    using RAudioFFTReader::ReadFrames;

    std::vector<int64_t> starts;

private:
    void ProcessSpectrum(std::span<float> spectrum) override {
        starts.push_back(std::lround((spectrum[0] - firstSum) / window.sum));
    }

    RSignalWindow window;
    float firstSum;
};

}  // namespace

TEST(RAudioFFTReader, CutsSoundIntoOverlappingFrames) {
    std::vector<float> sound(40);
    std::iota(sound.begin(), sound.end(), 0.0f);
    const struct {
        double overlap, nearest, phase;
        std::vector<int64_t> starts;
    } cases[] = {
        {-1, 0, 0, {0, 16}},
        {0.5, 0.5, 0, {0, 8, 16, 24}},
        {0.5, 0.5, 0.5, {-4, 4, 12, 20}},
        {0.3, 0.25, 0, {0, 12, 24}},
        {1, 15 / 16.0, 0, {0,  1,  2,  3,  4,  5,  6,  7,  8,  9,  10, 11, 12,
                           13, 14, 15, 16, 17, 18, 19, 20, 21, 22, 23, 24}},
    };
    for (const auto& [overlap, nearest, phase, starts] : cases) {
        StartReader reader;
        EXPECT_EQ(reader.Configure(overlap), nearest);
        reader.phase = phase;
        reader.Reset();
        reader.ReadFrames(sound.data(), 7);
        reader.ReadFrames(sound.data() + 7, 33);
        EXPECT_EQ(reader.starts, starts) << overlap;
    }
}
