#include "gui/raster/drawing/RAudioWaveform.h"

#include <gtest/gtest.h>

#include <limits>

#include "MessageOf.h"

namespace {

// The first and the last row with ink in a column.
struct Rows {
    int32_t first = -1;
    int32_t last = -1;
    friend bool operator==(Rows, Rows) = default;
};

Rows FindInk(const RBitmap& bitmap, int32_t x) {
    Rows rows;
    for (int32_t y = 0; y < bitmap.Height(); ++y) {
        if (bitmap.At(x, y)->alpha < 100) continue;  // fainter pixels come from smoothing
        if (rows.first < 0) rows.first = y;
        rows.last = y;
    }
    return rows;
}

RBitmap Render(const std::vector<float>& samples, RWaveformValue value, float bottomValue) {
    RBitmap bitmap({50, 90});
    RAudioWaveform waveform;
    waveform.channels = {samples.data()};
    waveform.lastFrame = static_cast<int32_t>(samples.size()) - 1;
    waveform.value = value;
    waveform.bottomValue = bottomValue;
    RRenderAudioWaveform(waveform, bitmap);
    return bitmap;
}

}  // namespace

TEST(RAudioWaveform, DrawsValuesAtTheirHeight) {
    const struct {
        std::vector<float> samples;
        RWaveformValue value;
        float bottomValue;
        Rows rows;
    } cases[] = {
        {{0.5f}, RWaveformValue::Linear, -1, {22, 22}},
        {{-0.5f}, RWaveformValue::Abs, 0, {45, 45}},
        {{-0.5f}, RWaveformValue::Square, 0, {67, 67}},
        {{0.000999f}, RWaveformValue::DB90, 0, {60, 60}},
        {{0.000999f}, RWaveformValue::DB120, 0, {45, 45}},
        {std::vector<float>(1000, 0.5f), RWaveformValue::Linear, -1, {22, 22}},
        {{std::numeric_limits<float>::quiet_NaN()}, RWaveformValue::Linear, -1, {0, 0}},
        {{0.5f}, RWaveformValue::Linear, 1, {-1, -1}},  // no room between top and bottom
    };
    for (const auto& [samples, value, bottomValue, rows] : cases)
        EXPECT_EQ(FindInk(Render(samples, value, bottomValue), 25), rows)
            << samples[0] << " as " << static_cast<int>(value);

    constexpr float infinity = std::numeric_limits<float>::infinity();  // files can hold any number
    EXPECT_NO_THROW(Render({1e30f, -1e30f, infinity}, RWaveformValue::Linear, -1));

    RBitmap nothing;
    EXPECT_EQ(MessageOf([&] { RRenderAudioWaveform({}, nothing); }), "Bitmap is not initialized.");
}

// With more samples than pixels, each column reaches from the lowest to the highest of its samples.
TEST(RAudioWaveform, ShowsThePeaksOfManySamples) {
    std::vector<float> samples(5000);
    for (size_t i = 0; i < samples.size(); ++i)
        samples[i] = i % 100 == 50 ? 0.5f : i % 100 == 51 ? -1.0f : 0.0f;
    EXPECT_EQ(FindInk(Render(samples, RWaveformValue::Linear, -1), 25), (Rows{22, 89}));
    EXPECT_EQ(FindInk(Render(samples, RWaveformValue::Abs, 0), 25), (Rows{0, 89}));
}
