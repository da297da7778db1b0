#pragma once

#include <array>
#include <cstdint>
#include <functional>

#include "foundation/texts/RString.h"

class REqualizerBase;

// The parameters of an equalizer for its host: values from 0 to 1, seven consecutive ones for each band. For
// example, parameter 9 is the gain (kind 2) of the second band.
class REqualizerParameters {
public:
    enum Kind : int32_t { Enable, Frequency, Gain, Q, Type, Harmonics, HarmonicsSemitones, kindCount };
    static constexpr int32_t count = 6 * kindCount;

    explicit REqualizerParameters(REqualizerBase& owner) : equalizer(owner) { lastSent.fill(-1); }

    double GetParameter(int32_t index) const;
    void SetParameter(int32_t index, double value);  // call UpdateFilters afterwards
    static bool IsParameterInterpolated(int32_t index);

    static RString GetParameterName(int32_t index);
    RString GetParameterValueName(int32_t index) const;
    RString GetParameterValueNameFrom01(int32_t index, double value) const;  // the text of another value
    // Returns the value that a text stands for, or the current value if the text can't be understood.
    double ParseParameterValueName(int32_t index, const RString& text) const;

    // Sends those values of a band to the host that have changed since they were last sent.
    void SendChangedValues(int32_t band, int32_t firstKind, int32_t lastKind);
    void MarkAsSent();  // call this if the host already knows the current values

    std::function<void(int32_t index, double value)> sendAutomation;  // empty without a host

private:
    REqualizerBase& equalizer;
    std::array<double, count> lastSent;
};
