#include "modulators/RLFOSettings.h"

#include <cmath>

#include "plugin/parameters/RHostParameters.h"
#include "values/RLogFrequency.h"

namespace {

using Value = RParameterValue;

struct Description {
    const char* name;
    Value value;
    int32_t compatibilityOrder;
    // Where files store it, and the value if it is missing there, which can differ from the default.
    const char* item;
    const char* attribute = nullptr;  // null: not stored
    double fallback = 0;
};

Value MakeSeconds(double longest, double defaultSeconds) {
    return Value::MakeFloat(0, longest, defaultSeconds, &RUnit::Milliseconds, Value::Squared);
}
Value MakeTurns(double largest, double defaultTurns) {
    return Value::MakeFloat(0, largest, defaultTurns, &RUnit::Degrees);
}
Value MakeGain(double defaultGain, Value::Scale scale = Value::Linear) {
    return Value::MakeFloat(0, 1, defaultGain, &RUnit::Volume, scale);
}
Value WithFormat(Value value, const char* format) {
    value.format = RString::FromStaticText(format);
    return value;
}

// In the order of RLFOSettings::Name.
const std::array<Description, RLFOSettings::Count>& GetDescriptions() {
    static const double lowest = RToLogFrequency(20);
    static const double highest = RToLogFrequency(20000);
    static const double q = std::sqrt(0.5);
    static const double on = std::pow(10, -0.75);
    static const double off = std::pow(10, -1.25);
    static const auto descriptions = std::to_array<Description>({
        {"Enabled", Value::MakeSwitch(false), 0, ""},
        {"Frequency", Value::MakeFloat(0.001, 1, 0.1, &RUnit::Frequency), 0, "", "Frequency", 0.1},
        {"Side-chain", Value::MakeSwitch(false), 61, "", "SideChain"},
        {"Automated value", Value::MakePercents(0.5), 76, "", "AutomatedValue", 0.5},

        {"Follower - LFO modulation", Value::MakePercents(0), 10, "Envelope", "LFOModulation"},
        {"Follower - Attack", MakeSeconds(1, 0.01), 5, "Envelope", "Attack", 0.01},
        {"Follower - Release", MakeSeconds(1, 0.1), 5, "Envelope", "Release", 0.1},
        {"Follower - Hold", MakeSeconds(1, 0), 62, "Envelope", "Hold"},
        {"Follower - RMS length", MakeSeconds(0.01, 0), 62, "Envelope", "RMSLength", 0.01},
        {"Follower - Phase", MakeTurns(1, 0.75), 5, "Envelope", "PhaseShift", 0.75},
        {"Follower - Interval size", MakeTurns(2, 0.5), 5, "Envelope", "IntervalSize", 0.5},
        {"Follower - Threshold", MakeGain(0.025), 5, "Envelope", "Threshold", 0.025},
        {"Follower - Level min", Value::MakeDecibels(-120, 0, -50), 9, "Envelope", "LevelMin", -50},
        {"Follower - Level max", Value::MakeDecibels(-120, 0, 0), 9, "Envelope", "LevelMax"},
        {"Follower - Bandpass min", Value::MakeLogFrequency(20), 6, "Envelope", "BandPassMin", lowest},
        {"Follower - Bandpass max", Value::MakeLogFrequency(20000), 6, "Envelope", "BandPassMax", highest},
        {"Follower - Bandpass Q",
         WithFormat(Value::MakeFloat(0.05, 10, q, nullptr, Value::FourthPower), "{0.2}"), 6, "Envelope",
         "BandPassQ", q},

        {"Envelope - LFO modulation", Value::MakePercents(0), 10, "AudioEnvelope", "LFOModulation"},
        {"Envelope - Threshold on", MakeGain(on, Value::Squared), 5, "AudioEnvelope", "ThresholdOn", on},
        {"Envelope - Threshold off", MakeGain(off, Value::Squared), 5, "AudioEnvelope", "ThresholdOff", off},
        {"Envelope - RMS length", MakeSeconds(0.1, 0.01), 5, "AudioEnvelope", "RMSLength", 0.01},
        {"Envelope - Phase", MakeTurns(1, 0.75), 5, "AudioEnvelope", "PhaseShift", 0.75},
        {"Envelope - Interval size", MakeTurns(2, 0.5), 5, "AudioEnvelope", "IntervalSize", 0.5},

        {"Randomizer - LFO modulation", Value::MakePercents(0), 10, "Random", "LFOModulation"},
        {"Randomizer - Speed", Value::MakeFloat(-10, 10, 0, &RUnit::Percents), 10, "Random", "Speed"},
        {"Randomizer - Smoothness", Value::MakePercents(1), 10, "Random", "Smoothness", 1},
        {"Randomizer - Phase", MakeTurns(1, 0.75), 10, "Random", "PhaseShift", 0.75},
        {"Randomizer - Interval size", MakeTurns(2, 0.5), 10, "Random", "IntervalSize", 0.5},

        {"Pitch - LFO modulation", Value::MakePercents(0), 50, "Pitch", "LFOModulation"},
        {"Pitch - Shift octaves", WithFormat(Value::MakeInteger(-10, 10, 0), "{+0}"), 50, "Pitch",
         "ShiftOctaves"},
        {"Pitch - Shift semitones", WithFormat(Value::MakeInteger(-24, 24, 0), "{+0}"), 50, "Pitch",
         "ShiftSemitones"},
        {"Pitch - Shift cents", WithFormat(Value::MakeFloat(-100, 100, 0), "{+0.1}"), 50, "Pitch",
         "ShiftCents"},
        {"Pitch - Min frequency", Value::MakeLogFrequency(20), 50, "Pitch", "MinFrequency", lowest},
        {"Pitch - Max frequency", Value::MakeLogFrequency(20000), 50, "Pitch", "MaxFrequency", highest},
        {"Pitch - Min recognized frequency", Value::MakeLogFrequency(50), 54, "Pitch", "MinFrequencyRec",
         RToLogFrequency(50)},
        {"Pitch - Max recognized frequency", Value::MakeLogFrequency(2000), 54, "Pitch", "MaxFrequencyRec",
         highest},
        {"Pitch - Stabilization", Value::MakeFloat(0, 1, 0.01, &RUnit::Milliseconds), 55, "Pitch",
         "Stabilization"},
        {"Pitch - Speed", Value::MakePercents(0.75), 74, "Pitch", "Speed", 1},
        {"Pitch - Threshold", MakeGain(0.1), 51, "Pitch", "Threshold"},
        {"Pitch - Detection accuracy", Value::MakePercents(0.8), 51, "Pitch", "Accuracy", 0.8},
        {"Pitch - Auto-tune speed", Value::MakePercents(0.5), 50, "Pitch", "AutoTuneSpeed", 0.5},
        {"Pitch - Auto-tune depth", Value::MakePercents(0.5), 50, "Pitch", "AutoTuneDepth", 0.5},
    });
    return descriptions;
}

}  // namespace

RLFOSettings::RLFOSettings() {
    for (size_t i = 0; i < parameters.size(); ++i) {
        const Description& description = GetDescriptions()[i];
        parameters[i] = {.name = RString::FromStaticText(description.name),
                         .value = description.value,
                         .compatibilityOrder = description.compatibilityOrder};
    }
}

void RLFOSettings::Reset() {
    for (RPluginParameter& parameter : parameters)
        parameter.value.Set(parameter.value.defaultValue);
}

// Old versions allowed values beyond the current limits. Such settings keep their sound.
void RLFOSettings::Store(const RStoreContext& context) {
    for (size_t i = 0; i < parameters.size(); ++i) {
        const Description& description = GetDescriptions()[i];
        if (!description.attribute) continue;
        const RString item = RString::FromStaticText(description.item);
        const RStoreContext subContext = item.IsEmpty() ? context : context.GetSubItem(item);
        RParameterValue& value = parameters[i].value;
        double number = context.saving ? value.Get() : description.fallback;
        subContext.Store(RString::FromStaticText(description.attribute), number, description.fallback);
        if (context.saving) continue;
        if (value.type == Value::Float)
            value.SetBeyondLimits(number);
        else
            value.Set(number);
    }
}

void RLFOSettings::AddParameters(RHostParameters& host, Name first, Name end, const RString& prefix) {
    for (int32_t name = first; name < end; ++name)
        host.Add(parameters[static_cast<size_t>(name)], prefix);
}
