#pragma once

#include <array>
#include <cstdint>
#include <functional>

#include "foundation/texts/RString.h"

class REqualizerBase;

// An equalizer as a host moves it: numbers from 0 to 1, seven for each band in a row. Parameter 9 is the
// gain (kind 2) of the second band.
class REqualizerParameters {
public:
    enum Kind : int32_t { Enable, Frequency, Gain, Q, Type, Harmonics, HarmonicsSemitones, kindCount };
    static constexpr int32_t count = 6 * kindCount;

    explicit REqualizerParameters(REqualizerBase& owner) : equalizer(owner) { lastSent.fill(-1); }

    double GetParameter(int32_t index) const;
    void SetParameter(int32_t index, double value);  // and then the filters want an update
    static bool IsParameterInterpolated(int32_t index);

    static RString GetParameterName(int32_t index);
    RString GetParameterValueName(int32_t index) const;
    RString GetParameterValueNameFrom01(int32_t index, double value) const;  // what it would show
    // The value that a text stands for; the present one when the text is of no use.
    double ParseParameterValueName(int32_t index, const RString& text) const;

    // Tells the host what changed of a band since it was told last.
    void SendChangedValues(int32_t band, int32_t firstKind, int32_t lastKind);
    void TakeAsSent();  // the host knows the present values already

    std::function<void(int32_t index, double value)> sendAutomation;  // empty without a host

private:
    REqualizerBase& equalizer;
    std::array<double, count> lastSent;
};
