#include "gui/graphs/RGraphAxis.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "foundation/texts/RFormatter.h"
#include "values/RRounding.h"

void RGraphAxis::AddMarks(double step, const RString& format, double factor, double offset) {
    constexpr int32_t most = 1000;
    numbers = {format, factor, offset};
    const auto show = [&](double value) { return value * factor + offset; };
    const bool hasZero = show(minimum) * show(maximum) < 0;
    const double before = hasZero ? std::fmod(show(minimum), step * factor) / factor : 0;
    const double count = (maximum - minimum + before) / step + 1e-9;  // NaN for a step and a range of 0
    for (int32_t index = 0; index < most && (index == 0 || index <= count); ++index) {
        const double value = minimum - before + index * step;
        marks.push_back({value, RFormat(format, RNarrow<int32_t>(RRoundHalfUp(show(value))))});
    }
}

void RGraphAxis::AddPercents(double lowest, double highest) {
    const double range = highest - lowest, factor = range / (maximum - minimum);
    const bool isWide = range >= 2;
    parts = isWide ? 5 : 4;  // of 10% or more, and of 5%
    AddMarks((isWide ? range / 4 : 0.2) / factor, "{0}%", 100 * factor, 100 * (lowest - minimum * factor));
}

RGraphAxis RGraphAxis::OfFrequencies() {
    RGraphAxis axis;
    axis.toText = [](double place) { return RFrequencyToText(20 * std::pow(1000, place)); };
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

RGraphAxis RGraphAxis::OfLevels() {
    RGraphAxis axis;
    axis.toText = [](double level) { return RVolumeToDecibelText(level * level); };
    axis.marks.push_back({0, RVolumeToDecibelText(0)});
    for (const int32_t decibels : {-36, -24, -18, -12, -9, -6, -3, 0})  // they stand almost evenly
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

namespace {

bool HasText(const RGraphAxis::Mark& mark) {
    return !mark.text.IsEmpty();
}

// Either all texts have room, or every second, every fourth ... one, counted from zero.
void DropTexts(const RGraphAxis& axis, std::vector<RGraphAxis::Mark>& marks, double room) {
    std::vector<RGraphAxis::Mark*> texts;
    size_t zero = 0;
    for (RGraphAxis::Mark& mark : marks) {
        if (!HasText(mark)) continue;
        if (std::abs(mark.value) < 1e-9) zero = texts.size();
        texts.push_back(&mark);
    }
    const auto haveRoom = [&](size_t step) {
        for (size_t index = zero % step + step; index < texts.size(); index += step) {
            const double before = axis.ToPixel(texts[index - step]->value);
            if (std::abs(axis.ToPixel(texts[index]->value) - before) < room) return false;
        }
        return true;
    };
    size_t step = 1;
    while (!haveRoom(step))
        step *= 2;
    for (size_t index = 0; index < texts.size(); ++index)
        if (index % step != zero % step) texts[index]->text = {};
}

// Round numbers with up to two decimals, as near to each other as their texts have room.
template <class Measure>
std::vector<RGraphAxis::Mark> MakeRoundMarks(const RGraphAxis& axis, const Measure& measure, int32_t space) {
    constexpr double most = 100;
    const RGraphAxis::Numbers& numbers = axis.numbers;
    const auto getNumber = [&](double pixel) {
        const double number = axis.ToValue(pixel) * numbers.factor + numbers.offset;
        return numbers.arePowers ? std::pow(10, number) : number;
    };
    const auto getValue = [&](double number) {
        return ((numbers.arePowers ? std::log10(number) : number) - numbers.offset) / numbers.factor;
    };
    const auto [low, high] = std::minmax({axis.firstPixel, axis.lastPixel});
    const auto [lowest, highest] = std::minmax({getNumber(axis.firstPixel), getNumber(axis.lastPixel)});
    for (int32_t decimals = 2;; --decimals)
        for (const int32_t digit : {1, 2, 5}) {
            const double step = digit * std::pow(10, -decimals), steps = (highest - lowest) / step;
            if (!(steps >= 1)) return {};  // NaN, too
            if (steps > most) continue;
            std::vector<RGraphAxis::Mark> marks;
            bool haveRoom = true;
            double before = -HUGE_VAL;  // the pixel of the last one
            for (int32_t index = 0; index <= steps; ++index) {
                const double number = (std::ceil(lowest / step) + index) * step + 0.0;  // never -0
                const RString text =
                    RFormat(numbers.format, RString::FromDouble(number, std::max(0, decimals)));
                const double pixel = axis.ToPixel(getValue(number)), extent = measure(text);
                if (pixel - extent / 2 < low || pixel + extent / 2 > high) continue;
                haveRoom &= std::abs(pixel - std::exchange(before, pixel)) >= extent + space;
                marks.push_back({getValue(number), text});
            }
            if (haveRoom) return marks;
        }
}

}  // namespace

void RGraphAxis::LayOut(const std::function<int32_t(const RString& text)>& measure, int32_t space) {
    const int32_t low = std::min(firstPixel, lastPixel), high = std::max(firstPixel, lastPixel);
    const auto isSeen = [&](const Mark& mark) {
        const int32_t pixel = ToWholePixel(mark.value);
        return HasText(mark) && pixel >= low && pixel <= high;
    };
    const auto place = [&](const Mark& mark, bool isOfGrid) -> Line {
        const int32_t pixel = ToWholePixel(mark.value), extent = measure(mark.text);
        const int32_t start = pixel - extent / 2;
        return {mark, pixel, isSeen(mark) ? std::max(low, std::min(start, high - extent + 1)) : start,
                isOfGrid};
    };

    // Texts stay beside the graph, so one at the end takes half of its length from the next.
    int32_t longest = 0;
    for (const Mark& mark : marks)
        longest = std::max(longest, measure(mark.text));
    std::vector<Mark> shown = marks;
    DropTexts(*this, shown, 1.5 * longest + space);

    lines.clear();
    const bool haveAllTexts = std::all_of(shown.begin(), shown.end(), HasText);
    for (size_t index = 0; index < shown.size(); ++index) {
        for (int32_t part = 1; part < parts && haveAllTexts && index > 0; ++part) {
            const double way = static_cast<double>(part) / parts;
            lines.push_back(place({std::lerp(shown[index - 1].value, shown[index].value, way), {}}, true));
        }
        lines.push_back(place(shown[index], true));
    }
    if (std::count_if(marks.begin(), marks.end(), isSeen) >= 2) return;

    for (Line& line : lines)
        line.mark.text = {};
    for (const Mark& mark : MakeRoundMarks(*this, measure, space))
        lines.push_back(place(mark, false));
}

double RGraphAxis::Snap(double value) const noexcept {
    double nearest = HUGE_VAL;
    for (const Line& line : lines)
        if (line.isOfGrid && std::abs(line.mark.value - value) < std::abs(nearest - value))
            nearest = line.mark.value;
    return std::isfinite(nearest) ? nearest : value;
}
