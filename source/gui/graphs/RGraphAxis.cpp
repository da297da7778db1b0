#include "gui/graphs/RGraphAxis.h"

#include <algorithm>
#include <cmath>

#include "foundation/texts/RFormatter.h"
#include "values/RRounding.h"

void RGraphAxis::AddMarks(double step, const RString& format, double factor, double offset) {
    constexpr int32_t maximalCount = 1000;
    const double count = (maximum - minimum) / step + 1e-9;  // NaN for a step and a range of 0
    for (int32_t index = 0; index < maximalCount && (index == 0 || index <= count); ++index) {
        const double value = minimum + index * step;
        marks.push_back({value, RFormat(format, RNarrow<int32_t>(RRoundHalfUp(value * factor + offset)))});
    }
}

RGraphAxis RGraphAxis::ForFrequencies() {
    RGraphAxis axis;
    axis.toText = [](double position) { return RFrequencyToText(20 * std::pow(1000, position)); };
    axis.parts = 1;
    for (int32_t decade = 10; decade <= 10000; decade *= 10)
        for (int32_t digit = 1; digit < 10; ++digit) {
            const int32_t frequency = digit * decade;
            if (frequency < 20 || frequency > 20000) continue;
            RString text;
            if (digit == 1 || digit == 2 || digit == 5)
                text = frequency < 1000 ? RFormat("{0}", frequency) : RFormat("{0}k", frequency / 1000);
            axis.marks.push_back({std::log10(frequency / 20.0) / 3, text});
        }
    return axis;
}

RGraphAxis RGraphAxis::ForLevels() {
    RGraphAxis axis;
    axis.toText = [](double level) { return RVolumeToDecibelText(level * level); };
    axis.parts = 1;
    axis.marks.push_back({0, RVolumeToDecibelText(0)});
    for (int32_t decibels = -120; decibels <= 0; decibels += 6)
        axis.marks.push_back({std::pow(10, decibels / 40.0), RFormat("{0} dB", decibels)});
    return axis;
}

// --- Values and pixels -----------------------------------------------------------------------------------

void RGraphAxis::CopyView(const RGraphAxis& other) noexcept {
    viewStart = other.viewStart;
    viewEnd = other.viewEnd;
    firstPixel = other.firstPixel;
    lastPixel = other.lastPixel;
}

double RGraphAxis::GetPixelSize() const noexcept {
    return (maximum - minimum) * (viewEnd - viewStart) / std::max(1, std::abs(lastPixel - firstPixel));
}

double RGraphAxis::ToPixel(double value) const noexcept {
    constexpr double limit = 1e6;
    const double position = (ToFraction(value) - viewStart) / (viewEnd - viewStart);
    const double pixel = firstPixel + position * (lastPixel - firstPixel);
    return std::max(-limit, std::min(pixel, limit));  // in this order, NaN becomes a number
}

int32_t RGraphAxis::ToWholePixel(double value) const noexcept {
    return static_cast<int32_t>(RRoundHalfUp(ToPixel(value)));
}

double RGraphAxis::ToValue(double pixel) const noexcept {
    const double distance = (pixel - firstPixel) * (lastPixel < firstPixel ? -1 : 1);
    return minimum + (maximum - minimum) * viewStart + distance * GetPixelSize();
}

// --- The grid --------------------------------------------------------------------------------------------

bool RGraphAxis::ShowsMarks() const noexcept {
    constexpr double smallestView = 0.1;
    return !marks.empty() && viewEnd - viewStart > smallestView;
}

void RGraphAxis::LayOut(const std::function<int32_t(const RString& text)>& measure, int32_t space,
                        int32_t distance) {
    std::vector<Mark> wanted = ShowsMarks() ? marks : std::vector<Mark>();
    const int32_t length = lastPixel - firstPixel, count = std::max(1, std::abs(length) / distance);
    for (int32_t index = 0; !ShowsMarks() && index <= count; ++index) {
        const double value = ToValue(firstPixel + static_cast<double>(length) * index / count);
        wanted.push_back({value, toText(value)});
    }

    // Texts that would be cut off are pushed inside. The first and the last text are always shown; of others
    // that would touch, the one closer to the end is.
    const int32_t low = std::min(firstPixel, lastPixel), high = std::max(firstPixel, lastPixel);
    const auto place = [&](const Mark& mark) {
        const int32_t pixel = ToWholePixel(mark.value), extent = measure(mark.text);
        const int32_t start = pixel - extent / 2;
        const bool isVisible = pixel >= low && pixel <= high;
        return Line{mark, pixel, isVisible ? std::max(low, std::min(start, high - extent + 1)) : start};
    };
    const auto touch = [&](const Line& a, const Line& b) {
        return a.textStart < b.textStart + measure(b.mark.text) + space &&
               b.textStart < a.textStart + measure(a.mark.text) + space;
    };
    lines.clear();
    const Line first = place(wanted.front());
    Line next = place(wanted.back());  // with a text
    const int32_t partCount = ShowsMarks() ? parts : 4;
    for (size_t index = wanted.size(); index-- > 0;) {
        Line line = place(wanted[index]);
        const bool isEnd = index == 0 || index == wanted.size() - 1;
        if (!isEnd && (touch(line, next) || touch(line, first))) line.mark.text = {};
        if (partCount > 1 && line.mark.text.IsEmpty()) continue;
        for (int32_t part = 1; part < partCount && !lines.empty(); ++part) {
            const double fraction = static_cast<double>(part) / partCount;
            const double value = std::lerp(line.mark.value, next.mark.value, fraction);
            lines.push_back({{value, {}}, ToWholePixel(value), 0});
        }
        lines.push_back(line);
        if (!line.mark.text.IsEmpty()) next = line;
    }
}

double RGraphAxis::Snap(double value) const noexcept {
    if (!ShowsMarks() || lines.empty()) return value;
    double nearest = maximum - value < value - minimum ? maximum : minimum;
    for (const Line& line : lines)
        if (std::abs(line.mark.value - value) < std::abs(nearest - value)) nearest = line.mark.value;
    return nearest;
}
