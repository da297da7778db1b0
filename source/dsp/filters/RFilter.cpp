#include "dsp/filters/RFilter.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "foundation/RException.h"
#include "foundation/texts/RFormatter.h"

namespace RAudioFilters {

// The formulas for second order are those of the Audio EQ Cookbook by Robert Bristow-Johnson.
void Filter::Design(const FilterSettings& settings, double sampleRate) {
    if (!(sampleRate > 0)) return;
    // At 0 Hz and at half the sample rate, the poles would reach the unit circle. In this order of min and
    // max, NaN becomes the lowest value.
    const double w0 = 2 * std::numbers::pi * std::min(std::max(1e-6, settings.frequency / sampleRate), 0.49);
    const double cosW0 = std::cos(w0);
    const double alpha = std::sin(w0) / (2 * std::max(0.01, settings.q));

    // First-order filters have one pole. The one of the all-pass gives a phase shift of 90 degrees at w0.
    const double pole = std::exp(-w0);
    const double allPassPole = cosW0 / (1 + std::sin(w0));

    const double A = std::pow(10, settings.gainDb / 40);
    const double shelf = 2 * std::sqrt(A) * alpha;
    const double plus = A + 1, minus = A - 1;

    struct {
        double b0, b1, b2, a0, a1, a2;
    } h;
    switch (settings.type) {
        case FilterType::Peak:
            h = {1 + alpha * A, -2 * cosW0, 1 - alpha * A, 1 + alpha / A, -2 * cosW0, 1 - alpha / A};
            break;
        case FilterType::LowShelf:
            h = {A * (plus - minus * cosW0 + shelf), 2 * A * (minus - plus * cosW0),
                 A * (plus - minus * cosW0 - shelf), plus + minus * cosW0 + shelf,
                 -2 * (minus + plus * cosW0),        plus + minus * cosW0 - shelf};
            break;
        case FilterType::HighShelf:
            h = {A * (plus + minus * cosW0 + shelf), -2 * A * (minus + plus * cosW0),
                 A * (plus + minus * cosW0 - shelf), plus - minus * cosW0 + shelf,
                 2 * (minus - plus * cosW0),         plus - minus * cosW0 - shelf};
            break;
        case FilterType::LowPass:
            h = {(1 - cosW0) / 2, 1 - cosW0, (1 - cosW0) / 2, 1 + alpha, -2 * cosW0, 1 - alpha};
            break;
        case FilterType::HighPass:
            h = {(1 + cosW0) / 2, -(1 + cosW0), (1 + cosW0) / 2, 1 + alpha, -2 * cosW0, 1 - alpha};
            break;
        case FilterType::BandPass:
            h = {alpha, 0, -alpha, 1 + alpha, -2 * cosW0, 1 - alpha};
            break;
        case FilterType::Notch:
            h = {1, -2 * cosW0, 1, 1 + alpha, -2 * cosW0, 1 - alpha};
            break;
        case FilterType::AllPass:
            h = {1 - alpha, -2 * cosW0, 1 + alpha, 1 + alpha, -2 * cosW0, 1 - alpha};
            break;
        case FilterType::LowPass6:
            h = {1 - pole, 0, 0, 1, -pole, 0};
            break;
        case FilterType::HighPass6:
            h = {(1 + pole) / 2, -(1 + pole) / 2, 0, 1, -pole, 0};
            break;
        case FilterType::AllPass6:
            h = {allPassPole, -1, 0, 1, -allPassPole, 0};
            break;
        default:
            throw RException("Invalid filter type.", RException::InvalidArgument);
    }
    *this = {h.b0 / h.a0, h.b1 / h.a0, h.b2 / h.a0, -h.a1 / h.a0, -h.a2 / h.a0};
}

}  // namespace RAudioFilters

double RButterworthQ(int32_t section, int32_t sectionCount) noexcept {
    return 1 / (2 * std::sin((2 * section + 1) * std::numbers::pi / (4 * sectionCount)));
}

RString RFilterTypeDescription(RAudioFilters::FilterType type, int32_t order, const RString& separator) {
    struct Description {
        const char* name;
        int32_t slope;  // in dB per octave, for each order; 0 for types without one
    };
    static constexpr auto descriptions = std::to_array<Description>({
        {"Peak", 0},
        {"Low-shelf", 0},
        {"High-shelf", 0},
        {"Low-pass", 12},
        {"High-pass", 12},
        {"Low-pass", 6},
        {"High-pass", 6},
        {"Band-pass", 0},
        {"Notch", 0},
        {"All-pass", 12},
        {"All-pass", 6},
    });
    static_assert(descriptions.size() == REnumCount<RFilterType>);
    const auto index = static_cast<size_t>(type);
    if (index >= descriptions.size()) return {};
    const auto& [name, slope] = descriptions[index];
    if (slope == 0) return RString::FromStaticText(name);
    return RFormat("{0}{2}({1} dB/oct)", name, order * slope, separator);
}
