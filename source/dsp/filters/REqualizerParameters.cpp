#include "dsp/filters/REqualizerParameters.h"

#include <algorithm>
#include <cmath>

#include "dsp/filters/REqualizerBase.h"
#include "dsp/filters/RFilter.h"
#include "foundation/texts/RFormatter.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "values/RRounding.h"
#include "values/RTypedText.h"
#include "values/RUnitText.h"

namespace {

using BandPoint = REqualizerBase::BandPoint;
using Kind = REqualizerParameters::Kind;

constexpr auto lastType = static_cast<int32_t>(RFilterType::Notch);

// The range of a field. Host values from 0 to 1 are mapped to it linearly.
struct Range {
    double BandPoint::*field;
    double minimum;
    double maximum;
};

Range GetRange(int32_t kind) {
    switch (kind) {
        case Kind::Frequency:
            return {&BandPoint::x, REqualizerBase::lowestLogFrequency, REqualizerBase::highestLogFrequency};
        case Kind::Gain:
            return {&BandPoint::y, -24, 24};
        case Kind::Q:
            return {&BandPoint::qPosition, 0, 1};
        case Kind::Harmonics:
            return {&BandPoint::harmonicsDepth, -1, 1};
        default:
            return {&BandPoint::harmonicsSemitones, 1, 48};
    }
}

double GetValue(const BandPoint& band, int32_t kind) {
    if (kind == Kind::Enable) return band.enabled;
    if (kind == Kind::Type) return static_cast<double>(band.type) / lastType;
    const auto& [field, minimum, maximum] = GetRange(kind);
    return (band.*field - minimum) / (maximum - minimum);
}

void SetValue(BandPoint& band, int32_t kind, double value) {
    value = std::min(std::max(0.0, value), 1.0);
    if (kind == Kind::Enable) {
        band.enabled = value >= 0.5;
    } else if (kind == Kind::Type) {
        band.type = static_cast<RFilterType>(RRoundHalfUp(value * lastType));
    } else {
        const auto& [field, minimum, maximum] = GetRange(kind);
        band.*field = minimum + value * (maximum - minimum);
    }
}

RString GetTypeText(RFilterType type) {
    return RFilterTypeDescription(type, 1, " ");
}

RString GetValueText(const BandPoint& band, int32_t kind) {
    switch (kind) {
        case Kind::Enable:
            return RString::FromStaticText(band.enabled ? "On" : "Off");
        case Kind::Frequency:
            return RLogFrequencyToText(band.x);
        case Kind::Gain:
            return RFormat("{+0.2} dB", band.y);
        case Kind::Q:
            return RString::FromDouble(RGetQAtPosition(band.qPosition), 6);
        case Kind::Type:
            return GetTypeText(band.type);
        case Kind::Harmonics:
            return RPercentToText(band.harmonicsDepth);
        default:
            return RFormat("{0.02}", band.harmonicsSemitones);
    }
}

// Leaves the band as it is if the text can't be understood.
void ReadValueText(const RString& text, BandPoint& band, int32_t kind) {
    double q = 0;
    switch (kind) {
        case Kind::Enable:
            RTypedToSwitch(text, band.enabled);
            break;
        case Kind::Frequency:
            RTextToLogFrequency(text, band.x);
            break;
        case Kind::Gain:
            RTypedToNumber(text, "{0} dB", band.y);
            break;
        case Kind::Q:
            if (RTypedToNumber(text, "{0}", q)) band.qPosition = RGetPositionOfQ(q);
            break;
        case Kind::Type:
            for (int32_t type = 0; type <= lastType; ++type)
                if (RIsTypedEntry(text, GetTypeText(static_cast<RFilterType>(type))))
                    band.type = static_cast<RFilterType>(type);
            break;
        case Kind::Harmonics:
            RTextToPercent(text, band.harmonicsDepth);
            break;
        default:
            RTypedToNumber(text, "{0}", band.harmonicsSemitones);
    }
}

}  // namespace

double REqualizerParameters::GetParameter(int32_t index) const {
    return GetValue(equalizer.bands[static_cast<size_t>(index / kindCount)], index % kindCount);
}

void REqualizerParameters::SetParameter(int32_t index, double value) {
    const RSynchronizerLock guard(equalizer.lock);
    SetValue(equalizer.bands[static_cast<size_t>(index / kindCount)], index % kindCount, value);
}

bool REqualizerParameters::IsParameterInterpolated(int32_t index) {
    const int32_t kind = index % kindCount;
    return kind != Enable && kind != Type;
}

RString REqualizerParameters::GetParameterName(int32_t index) {
    static constexpr std::array<const char*, kindCount> names = {
        "Enable", "Frequency", "Gain", "Q", "Type", "Harmonics", "Harmonics semitones"};
    return RFormat("Equalizer band {0} - {1} {2}", index / kindCount + 1,
                   names[static_cast<size_t>(index % kindCount)], index / kindCount + 1);
}

RString REqualizerParameters::GetParameterValueName(int32_t index) const {
    return GetValueText(equalizer.bands[static_cast<size_t>(index / kindCount)], index % kindCount);
}

RString REqualizerParameters::GetParameterValueNameFrom01(int32_t index, double value) const {
    BandPoint band;
    SetValue(band, index % kindCount, value);
    return GetValueText(band, index % kindCount);
}

double REqualizerParameters::ParseParameterValueName(int32_t index, const RString& text) const {
    BandPoint band = equalizer.bands[static_cast<size_t>(index / kindCount)];
    ReadValueText(text, band, index % kindCount);
    return std::clamp(GetValue(band, index % kindCount), 0.0, 1.0);
}

void REqualizerParameters::SendChangedValues(int32_t band, int32_t firstKind, int32_t lastKind) {
    if (!sendAutomation) return;
    for (int32_t kind = firstKind; kind <= lastKind; ++kind) {
        const int32_t index = band * kindCount + kind;
        const double value = GetParameter(index);
        double& sent = lastSent[static_cast<size_t>(index)];
        if (std::abs(sent - value) < 1e-50) continue;
        sent = value;
        sendAutomation(index, value);
    }
}

void REqualizerParameters::MarkAsSent() {
    for (int32_t index = 0; index < count; ++index)
        lastSent[static_cast<size_t>(index)] = GetParameter(index);
}
