#pragma once

#include "foundation/texts/RString.h"
#include "values/REnumNames.h"

// Both all-pass types are stored under the same name, which is loaded as AllPass.
enum class RFilterType : int32_t {
    Peak,
    LowShelf,
    HighShelf,
    LowPass,
    HighPass,
    LowPass6,
    HighPass6,
    BandPass,
    Notch,
    AllPass,
    AllPass6
};
template <>
inline constexpr REnumTable<RFilterType::AllPass6> REnumNames<RFilterType>{
    {"Peak", "LowShelf", "HighShelf", "LowPass", "HighPass", "LowPass6", "HighPass6", "BandPass", "Notch",
     "AllPass", "AllPass"}};

namespace RAudioFilters {

using FilterType = RFilterType;

// Added to the sound or the state of a filter, so that silence doesn't decay to denormal numbers, which are
// slow to compute with.
inline constexpr float denormalGuard = 1e-15f;

// The settings of one filter section. Frequencies are in Hz; only peaks and shelves have a gain.
struct FilterSettings {
    FilterType type = FilterType::Peak;
    double frequency = 1000;
    double q = 0.5;
    double gainDb = 0;
};

// The coefficients of one filter section of first or second order:
//
//     y[n] = b0 x[n] + b1 x[n-1] + b2 x[n-2] + negA1 y[n-1] + negA2 y[n-2]
//
// The default coefficients leave the sound as it is. RVectorIIRFilter runs the filter on sound.
struct Filter {
    // Limits frequency and Q to values that give a stable filter. Does nothing without a sample rate.
    void Design(const FilterSettings& settings, double sampleRate);

    bool operator==(const Filter&) const = default;

    double b0 = 1;
    double b1 = 0;
    double b2 = 0;
    double negA1 = 0;
    double negA2 = 0;
};

}  // namespace RAudioFilters

// Returns the Q of one second-order section of a Butterworth filter, which has the flattest possible pass
// band. Section 0 has the highest Q.
double RButterworthQ(int32_t section, int32_t sectionCount) noexcept;

// Returns a text such as "Low-pass (24 dB/oct)", for order 2 and a space as separator. Types without a slope
// only return their name.
RString RFilterTypeDescription(RAudioFilters::FilterType type, int32_t order, const RString& separator);
