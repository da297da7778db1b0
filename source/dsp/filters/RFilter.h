#pragma once

#include "foundation/texts/RString.h"
#include "values/REnumNames.h"

// Both all-pass types are stored under one name, which is read as AllPass.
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

// Added to sound that is filtered: silence would otherwise fade into denormal numbers, with which a processor
// computes slowly.
inline constexpr float denormalGuard = 1e-15f;

// What a section shall do. Frequencies in Hz; only peaks and shelves have a gain.
struct FilterSettings {
    FilterType type = FilterType::Peak;
    double frequency = 1000;
    double q = 0.5;
    double gainDb = 0;
};

// One section of a filter, of first or second order, as numbers to compute with:
//
//     y[n] = b0 x[n] + b1 x[n-1] + b2 x[n-2] + negA1 y[n-1] + negA2 y[n-2]
//
// A new one lets the sound through as it is. RVectorIIRFilter runs it on sound.
struct Filter {
    // Frequency and Q are kept within what gives a stable filter. Without a sample rate nothing changes.
    void Design(const FilterSettings& settings, double sampleRate);

    bool operator==(const Filter&) const = default;

    double b0 = 1;
    double b1 = 0;
    double b2 = 0;
    double negA1 = 0;
    double negA2 = 0;
};

}  // namespace RAudioFilters

// Sections of second order in series have the flattest pass band, a Butterworth filter's, when each has its
// own Q. Section 0 has the highest.
double RButterworthQ(int32_t section, int32_t sectionCount) noexcept;

// Such as "Low-pass (24 dB/oct)" for order 2 and a blank as suffix. Types without a slope give their name.
RString RFilterTypeDescription(RAudioFilters::FilterType type, int32_t order, const RString& suffix);
