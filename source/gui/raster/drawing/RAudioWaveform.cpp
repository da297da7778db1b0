#include "gui/raster/drawing/RAudioWaveform.h"

#include <cmath>

#include "foundation/RException.h"
#include "gui/raster/drawing/RDrawerToRBitmap.h"
#include "values/RRounding.h"
#include "vector/core/Vectors.h"

namespace {

constexpr uint8_t inkAlpha = 240;

double MapDecibels(double amplitude, double range) {
    return amplitude < std::pow(10.0, -range / 20) ? 0.0 : 20 * std::log10(amplitude) / range + 1;
}

double MapValue(RWaveformValue kind, double sample) {
    switch (kind) {
        case RWaveformValue::Linear:
            return sample;
        case RWaveformValue::Abs:
            return std::abs(sample);
        case RWaveformValue::Square:
            return sample * sample;
        case RWaveformValue::DB90:
            return MapDecibels(std::abs(sample), 90);
        case RWaveformValue::DB120:
            return MapDecibels(std::abs(sample), 120);
    }
    return 0;
}

// Draws one channel into the bitmap. Positions are given on the time axis and the value axis; ToPoint()
// converts them to x and y.
class Trace {
public:
    Trace(const RAudioWaveform& shownWaveform, RBitmap& target, const float* firstSample, RColor traceColor)
        : waveform(shownWaveform),
          bitmap(target),
          samples(firstSample),
          count(shownWaveform.lastFrame - shownWaveform.firstFrame + 1),
          length(waveform.isVertical ? target.Height() : target.Width()),
          extent(waveform.isVertical ? target.Width() : target.Height()),
          color(traceColor) {}

    void Draw() const {
        if (count > length)
            DrawSpans();
        else
            DrawLines();
    }

private:
    RPoint ToPoint(int32_t time, int32_t value) const noexcept {
        return waveform.isVertical ? RPoint{value, time} : RPoint{time, value};
    }

    int32_t ToPixel(float sample) const noexcept {
        const double scale = extent / double(waveform.topValue - waveform.bottomValue);
        return RNarrow<int32_t>((waveform.topValue - MapValue(waveform.value, sample)) * scale);
    }

    // For at most one sample per pixel: draws a line from each sample to the next.
    void DrawLines() const {
        const RPaint paint(bitmap, {color.blue, color.green, color.red, inkAlpha}, RColorOp::Copy);
        if (count == 1) {
            const int32_t pixel = ToPixel(*samples);
            RDrawerToRBitmap::LineKernel(paint, ToPoint(0, pixel), ToPoint(length, pixel));
            return;
        }
        const double step = double(length) / (count - 1);
        RPoint pen = ToPoint(waveform.isVertical ? length - 1 : 0, extent / 2);
        for (int32_t i = 0; i < count; ++i) {
            const int32_t steps = waveform.isVertical ? count - 1 - i : i;
            const RPoint next = ToPoint(static_cast<int32_t>(steps * step), ToPixel(samples[i]));
            if (next != pen) RDrawerToRBitmap::LineKernel(paint, pen, next);
            pen = next;
        }
    }

    // For more samples than pixels: fills each pixel's range from the lowest to the highest sample, extended
    // so that it touches the range of the previous pixel.
    void DrawSpans() const {
        float lowest = 0, highest = 0;
        for (int32_t time = 0; time < length; ++time) {
            const auto begin = static_cast<int32_t>(int64_t{time} * count / length);
            const auto end = static_cast<int32_t>((int64_t{time} + 1) * count / length);
            float low = 0, high = 0;
            RVecMinMaxFloat(samples + begin, end - begin, &low, &high);
            low = std::min(std::max(low, -1.0f), highest);
            high = std::max(std::min(high, 1.0f), lowest);
            lowest = low;
            highest = high;

            const bool showsSize = waveform.value != RWaveformValue::Linear;
            const int32_t row = waveform.isVertical ? length - 1 - time : time;
            if (showsSize && low < 0 && high > 0)
                Tint(ToPoint(row, ToPixel(std::max(-low, high))), ToPoint(row, extent - 1));
            else
                Tint(ToPoint(row, ToPixel(high)), ToPoint(row, ToPixel(low)));
        }
    }

    void Tint(RPoint from, RPoint to) const {
        const RRect span = RRect{std::min(from.x, to.x), std::min(from.y, to.y), std::max(from.x, to.x),
                                 std::max(from.y, to.y)}
                               .Intersection(bitmap.ClipRect());
        RDrawerToRBitmap(bitmap).FillRectangle(span, color, RColorOp::Modulate);
        for (int32_t y = span.top; y <= span.bottom; ++y)
            for (int32_t x = span.left; x <= span.right; ++x)
                bitmap.At(x, y)->alpha = inkAlpha;
    }

    const RAudioWaveform& waveform;
    RBitmap& bitmap;
    const float* samples;
    int32_t count;
    int32_t length;  // of the time axis, in pixels
    int32_t extent;  // of the value axis, in pixels
    RColor color;
};

}  // namespace

void RRenderAudioWaveform(const RAudioWaveform& waveform, RBitmap& bitmap) {
    if (bitmap.IsEmpty()) throw RException("Bitmap is not initialized.");
    const bool hasRange = waveform.topValue != waveform.bottomValue;
    if (!hasRange || waveform.lastFrame < waveform.firstFrame) return;

    for (size_t i = 0; i < waveform.channels.size(); ++i) {
        const RColor color =
            waveform.channels.size() == 1 ? RColor{0, 0, 0, inkAlpha} : waveform.colors[i % 2];
        Trace(waveform, bitmap, waveform.channels[i] + waveform.firstFrame, color).Draw();
    }
    bitmap.Smooth(0.2f);
}
