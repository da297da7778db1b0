#pragma once

#include <memory>

#include "dsp/filters/RFilter.h"
#include "foundation/texts/RString.h"
#include "values/RValueNumber.h"

// Tell which settings a band of this type has.
constexpr bool RHasGain(RFilterType type) noexcept {
    return type <= RFilterType::HighShelf;
}
constexpr bool RHasOrder(RFilterType type) noexcept {
    return type >= RFilterType::LowPass && type <= RFilterType::HighPass6;
}
constexpr bool RHasWidth(RFilterType type) noexcept {
    return type != RFilterType::LowPass6 && type != RFilterType::HighPass6;
}

// Returns the name of the type's picture in the style.
inline RString RGetTypePicture(RFilterType type) {
    constexpr const char* pictures[] = {"Eqpeak",    "Eqlowshelf", "Eqhighshelf", "Eqlowpass", "Eqhighpass",
                                        "Eqlowpass", "Eqhighpass", "Eqbandpass",  "Eqnotch"};
    return RString::FromStaticText(pictures[static_cast<size_t>(type)]);
}

inline std::shared_ptr<RValue> RMakeBandGain() {
    const auto gain = std::make_shared<RValueNumber<double>>(0.0, -24.0, 24.0);
    gain->format = "{+0.2} dB";
    return gain;
}

// Buttons that transfer the settings of a band, in the caption of its window.
struct REqualizerBandButtons {
    bool copyAndPaste = true;
    bool loadAndSave = false;  // as files
};
