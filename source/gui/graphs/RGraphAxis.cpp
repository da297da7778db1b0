#include "gui/graphs/RGraphAxis.h"

#include <algorithm>
#include <cmath>

#include "foundation/texts/RFormatter.h"
#include "values/RRounding.h"

void RGraphAxis::AddMarks(double step, const RString& format, double factor, double offset) {
    constexpr int32_t most = 1000;
    const auto show = [&](double value) { return value * factor + offset; };
    const bool hasZero = show(minimum) * show(maximum) < 0;
    const double before = hasZero ? std::fmod(show(minimum), step * factor) / factor : 0;
    const double count = (maximum - minimum + before) / step + 1e-9;  // NaN for a step and a range of 0
    for (int32_t index = 0; index < most && (index == 0 || index <= count); ++index) {
        const double value = minimum - before + index * step;
        marks.push_back({value, RFormat(format, RNarrow<int32_t>(RRoundHalfUp(show(value))))});
    }
}

RGraphAxis RGraphAxis::OfFrequencies() {
    RGraphAxis axis;
    axis.toText = [](double place) { return RFrequencyToText(20 * std::pow(1000, place)); };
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

RGraphAxis RGraphAxis::OfLevels() {
    RGraphAxis axis;
    axis.toText = [](double level) { return RVolumeToDecibelText(level * level); };
    axis.parts = 1;
    axis.marks.push_back({0, RVolumeToDecibelText(0)});
    for (int32_t decibels = -120; decibels <= 0; decibels += 6)
        axis.marks.push_back({std::pow(10, decibels / 40.0), RFormat("{0} dB", decibels)});
    return axis;
}

// --- Values and pixels -----------------------------------------------------------------------------------

void RGraphAxis::ShowLike(const RGraphAxis& other) noexcept {
    viewStart = other.viewStart;
    viewEnd = other.viewEnd;
    firstPixel = other.firstPixel;
    lastPixel = other.lastPixel;
}

double RGraphAxis::GetPixelSize() const noexcept {
    return (maximum - minimum) * (viewEnd - viewStart) / std::max(1, std::abs(lastPixel - firstPixel));
}

double RGraphAxis::ToPixel(double value) const noexcept {
    constexpr double farthest = 1e6;
    const double place = (ToFraction(value) - viewStart) / (viewEnd - viewStart);
    const double pixel = firstPixel + place * (lastPixel - firstPixel);
    return std::max(-farthest, std::min(pixel, farthest));  // in this order, NaN becomes a number
}

int32_t RGraphAxis::ToWholePixel(double value) const noexcept {
    return static_cast<int32_t>(RRoundHalfUp(ToPixel(value)));
}

double RGraphAxis::ToValue(double pixel) const noexcept {
    const double way = (pixel - firstPixel) * (lastPixel < firstPixel ? -1 : 1);
    return minimum + (maximum - minimum) * viewStart + way * GetPixelSize();
}

// --- The grid --------------------------------------------------------------------------------------------

void RGraphAxis::LayOut(const std::function<int32_t(const RString& text)>& measure, int32_t space,
                        int32_t distance) {
    constexpr double closest = 0.1;  // of the whole: nearer, the marks are too far apart
    const bool hasMarks = !marks.empty() && viewEnd - viewStart > closest;
    std::vector<Mark> wanted = hasMarks ? marks : std::vector<Mark>();
    const int32_t length = lastPixel - firstPixel, count = std::max(1, std::abs(length) / distance);
    for (int32_t index = 0; !hasMarks && index <= count; ++index) {
        const double value = ToValue(firstPixel + static_cast<double>(length) * index / count);
        wanted.push_back({value, toText(value)});
    }

    // Texts stay beside the graph. The first and the last one are always there, zero as well when there is
    // room, and of others that would touch, the one nearer the end.
    const int32_t low = std::min(firstPixel, lastPixel), high = std::max(firstPixel, lastPixel);
    const auto place = [&](const Mark& mark) {
        const int32_t pixel = ToWholePixel(mark.value), extent = measure(mark.text);
        const int32_t start = pixel - extent / 2;
        const bool isSeen = pixel >= low && pixel <= high;
        return Line{mark, pixel, isSeen ? std::max(low, std::min(start, high - extent + 1)) : start};
    };
    const auto touch = [&](const Line& a, const Line& b) {
        return a.textStart < b.textStart + measure(b.mark.text) + space &&
               b.textStart < a.textStart + measure(a.mark.text) + space;
    };
    lines.clear();
    const auto zero = std::find_if(wanted.begin(), wanted.end(),
                                   [](const Mark& mark) { return std::abs(mark.value) < 1e-9; });
    const Line first = place(wanted.front()), center = place(zero == wanted.end() ? wanted.front() : *zero);
    Line next = place(wanted.back());  // with a text
    const int32_t between = hasMarks ? parts : 4;
    for (auto mark = wanted.rbegin(); mark != wanted.rend(); ++mark) {
        Line line = place(*mark);
        const bool isEnd = mark == wanted.rbegin() || mark + 1 == wanted.rend();
        const bool touchesCenter = mark->value != center.mark.value && touch(line, center);
        if (!isEnd && (touch(line, next) || touch(line, first) || touchesCenter)) line.mark.text = {};
        if (between > 1 && line.mark.text.IsEmpty()) continue;
        for (int32_t part = 1; part < between && !lines.empty(); ++part) {
            const double value = std::lerp(mark->value, next.mark.value, static_cast<double>(part) / between);
            lines.push_back({{value, {}}, ToWholePixel(value), 0});
        }
        lines.push_back(line);
        if (!line.mark.text.IsEmpty()) next = line;
    }
}

double RGraphAxis::Snap(double value) const noexcept {
    double nearest = lines.empty() ? value : lines.front().mark.value;
    for (const Line& line : lines)
        if (std::abs(line.mark.value - value) < std::abs(nearest - value)) nearest = line.mark.value;
    return nearest;
}
