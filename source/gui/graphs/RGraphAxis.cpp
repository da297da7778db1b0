#include "gui/graphs/RGraphAxis.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "foundation/texts/RFormatter.h"
#include "values/RRounding.h"

void RGraphAxis::AddMarks(double step, const RString& format, double factor, double offset) {
    constexpr int32_t maximalCount = 1000;
    numbers = {format, factor, offset};
    const double zero = numbers.GetZero();
    const bool hasZero = minimum < zero && zero < maximum;
    const double first = hasZero ? zero - std::floor((zero - minimum) / step + 1e-9) * step : minimum;
    const double count = (maximum - first) / step + 1e-9;  // NaN for a step and a range of 0
    for (int32_t index = 0; index < maximalCount && (index == 0 || index <= count); ++index) {
        const double value = first + index * step;
        marks.push_back({value, RFormat(format, RNarrow<int32_t>(RRoundHalfUp(value * factor + offset)))});
    }
}

void RGraphAxis::AddPercents(double lowest, double highest) {
    const double range = highest - lowest, factor = range / (maximum - minimum);
    const bool isWide = range > 2;
    const double step = isWide ? range / 4 : range < 2 ? 0.05 : 0.1;
    parts = isWide ? 5 : 1;
    AddMarks(step / factor, "{0}%", 100 * factor, 100 * (lowest - minimum * factor));
}

RGraphAxis RGraphAxis::ForFrequencies() {
    RGraphAxis axis;
    axis.toText = [](double position) { return RFrequencyToText(20 * std::pow(1000, position)); };
    axis.numbers = {"{0} Hz", 3, std::log10(20), true};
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
    axis.marks.push_back({0, RVolumeToDecibelText(0)});
    for (const int32_t decibels : {-36, -24, -18, -12, -9, -6, -3, 0})  // almost evenly spaced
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

namespace {

bool HasText(const RGraphAxis::Mark& mark) {
    return !mark.text.IsEmpty();
}

bool IsStartVisible(const RGraphAxis& axis) {
    return axis.viewStart < 1e-9;
}

bool IsEndVisible(const RGraphAxis& axis) {
    return axis.viewEnd > 1 - 1e-9;
}

// If there isn't room for all texts, only every second one is kept, or every third, and so on. Zero is always
// kept; if there is no zero, or if it is the first text, the last text is kept instead. To keep zero and both
// ends, the step can grow up to threefold.
template <class Measure>
void DropTexts(const RGraphAxis& axis, std::vector<RGraphAxis::Mark>& marks, const Measure& measure,
               int32_t space) {
    struct Text {
        RGraphAxis::Mark& mark;
        int32_t extent;
    };
    std::vector<Text> texts;
    size_t zero = 0;
    for (RGraphAxis::Mark& mark : marks) {
        if (!HasText(mark)) continue;
        if (std::abs(mark.value - axis.numbers.GetZero()) < 1e-9) zero = texts.size();
        texts.push_back({mark, measure(mark.text)});
    }
    if (texts.empty()) return;
    const size_t last = texts.size() - 1, kept = zero > 0 ? zero : last;
    const auto fits = [&](size_t step) {
        for (size_t index = step; index <= last; ++index) {
            const Text &before = texts[index - step], &after = texts[index];
            // Half of each text lies between the two marks. A text at an end of the axis is pushed inside, so
            // all of it does.
            const double required = (index == step && IsStartVisible(axis) ? 1 : 0.5) * before.extent +
                                    space + (index == last && IsEndVisible(axis) ? 1 : 0.5) * after.extent;
            if (after.mark.value - before.mark.value < required * axis.GetPixelSize()) return false;
        }
        return true;
    };
    const auto keepsEnds = [&](size_t step) { return zero % step == 0 && last % step == 0; };
    size_t smallestStep = 1;
    while (!fits(smallestStep))
        ++smallestStep;
    size_t step = smallestStep;
    while (step < 3 * smallestStep && !keepsEnds(step))
        ++step;
    if (!keepsEnds(step)) step = smallestStep;
    for (size_t index = 0; index <= last; ++index)
        if (index % step != kept % step) texts[index].mark.text = {};
}

// Returns the numbers at both ends of the visible part, the lower one first.
std::pair<double, double> FindNumbers(const RGraphAxis& axis) {
    const auto get = [&](int32_t pixel) {
        const double number = axis.ToValue(pixel) * axis.numbers.factor + axis.numbers.offset;
        return axis.numbers.arePowers ? std::pow(10, number) : number;
    };
    return std::minmax({get(axis.firstPixel), get(axis.lastPixel)});
}

// Returns marks at the visible multiples of a step, or none if their texts would be too close together.
template <class Measure>
std::vector<RGraphAxis::Mark> MakeMultiples(const RGraphAxis& axis, double step, int32_t decimals,
                                            const Measure& measure, int32_t space) {
    constexpr double tolerance = 1e-6;
    const auto& [format, factor, offset, arePowers] = axis.numbers;
    const auto [low, high] = std::minmax({axis.firstPixel, axis.lastPixel});
    const auto [lowest, highest] = FindNumbers(axis);
    const double first = std::ceil(lowest / step - tolerance), last = std::floor(highest / step + tolerance);
    std::vector<RGraphAxis::Mark> marks;
    double before = -HUGE_VAL;  // pixel in the middle of the previous text
    for (int32_t index = 0; index <= last - first; ++index) {
        const double number = (first + index) * step + 0.0;  // never -0
        const double value = ((arePowers ? std::log10(number) : number) - offset) / factor;
        const RString text = RFormat(format, RString::FromDouble(number, std::max(0, decimals)));
        const double extent = measure(text);
        const double middle = std::max(low + extent / 2, std::min(axis.ToPixel(value), high - extent / 2));
        if (std::abs(middle - std::exchange(before, middle)) < extent + space) return {};
        marks.push_back({value, text});
    }
    return marks;
}

// Returns marks at round numbers with up to two decimals, as close together as their texts allow.
template <class Measure>
std::vector<RGraphAxis::Mark> MakeRoundMarks(const RGraphAxis& axis, const Measure& measure, int32_t space) {
    constexpr double maximalCount = 100;
    const auto [lowest, highest] = FindNumbers(axis);
    for (int32_t decimals = 2;; --decimals)
        for (const int32_t digit : {1, 2, 5}) {
            const double step = digit * std::pow(10, -decimals), steps = (highest - lowest) / step;
            if (!(steps >= 1)) return {};  // also for NaN
            if (steps > maximalCount) continue;
            std::vector<RGraphAxis::Mark> marks = MakeMultiples(axis, step, decimals, measure, space);
            if (!marks.empty()) return marks;
        }
}

}  // namespace

void RGraphAxis::LayOut(const std::function<int32_t(const RString& text)>& measure, int32_t space) {
    const int32_t low = std::min(firstPixel, lastPixel), high = std::max(firstPixel, lastPixel);
    // Texts that would be cut off are pushed inside. A text of the grid that would move too far is left out,
    // unless it stands at an end of the axis.
    const auto makeLine = [&](const Mark& mark, bool isGridLine) {
        const int32_t pixel = ToWholePixel(mark.value), extent = measure(mark.text);
        const int32_t start = pixel - extent / 2, inside = std::max(low, std::min(start, high - extent + 1));
        const bool isFirstHalf = ToFraction(mark.value) < (viewStart + viewEnd) / 2;
        const bool isAtEnd = isFirstHalf ? IsStartVisible(*this) : IsEndVisible(*this);
        const bool showsText = !isGridLine || isAtEnd || std::abs(inside - start) <= space / 2;
        return Line{{mark.value, showsText ? mark.text : RString()}, pixel, inside, isGridLine};
    };

    std::vector<Mark> shownMarks = marks;
    DropTexts(*this, shownMarks, measure, space);

    lines.clear();
    const bool haveAllTexts = std::all_of(shownMarks.begin(), shownMarks.end(), HasText);
    for (size_t index = 0; index < shownMarks.size(); ++index) {
        for (int32_t part = 1; part < parts && haveAllTexts && index > 0; ++part) {
            const double fraction = static_cast<double>(part) / parts;
            lines.push_back(makeLine(
                {std::lerp(shownMarks[index - 1].value, shownMarks[index].value, fraction), {}}, true));
        }
        lines.push_back(makeLine(shownMarks[index], true));
    }
    if (std::count_if(lines.begin(), lines.end(), [](const Line& line) { return HasText(line.mark); }) >= 2)
        return;

    for (Line& line : lines)
        line.mark.text = {};
    for (const Mark& mark : MakeRoundMarks(*this, measure, space))
        lines.push_back(makeLine(mark, false));
}

double RGraphAxis::Snap(double value) const noexcept {
    double nearest = HUGE_VAL;
    for (const Line& line : lines)
        if (line.isGridLine && std::abs(line.mark.value - value) < std::abs(nearest - value))
            nearest = line.mark.value;
    return std::isfinite(nearest) ? nearest : value;
}
