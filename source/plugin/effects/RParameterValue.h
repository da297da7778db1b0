#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <span>
#include <utility>

#include "foundation/texts/RString.h"
#include "values/RStoreContext.h"
#include "values/RUnitText.h"

// The value of a parameter and its limits. Create it with one of the Make functions.
//
// Any thread, including the audio thread, may read and set it at any time. That takes no lock and doesn't
// allocate, except for texts.
class RParameterValue {
public:
    // A Group is a switch for all parameters that name it as their group.
    enum Type : int32_t { None, Float, Integer, Enumeration, Switch, Group, Button, Text };
    enum Scale : int32_t { Linear, Squared, FourthPower };  // the others give small numbers more room

    static RParameterValue MakeFloat(double lowest, double highest, double defaultValue,
                                     const RUnit* unit = nullptr, Scale scale = Linear);
    static RParameterValue MakePercents(double defaultFraction);  // a fraction from 0 to 1, shown in percent
    static RParameterValue MakeDecibels(double lowest, double highest, double defaultValue);
    // From 20 Hz to 20 kHz, stored as a log frequency (RLogFrequency.h).
    static RParameterValue MakeLogFrequency(double defaultFrequency);
    static RParameterValue MakeInteger(int32_t lowest, int32_t highest, int32_t defaultValue);
    // The entries are string literals, in a table that outlives the value.
    static RParameterValue MakeEnum(std::span<const char* const> entries, int32_t defaultValue);
    static RParameterValue MakeSwitch(bool isOn);
    static RParameterValue MakeGroup(bool isOn);

    // The value that the user or the host has set: a number, the index of an entry, or 0 for a switch that is
    // off (other numbers mean on, as in old settings). Settings, presets and hosts use this value.
    double Get() const noexcept { return number; }
    int32_t GetIndex() const noexcept { return static_cast<int32_t>(Get()); }
    bool IsOn() const noexcept { return Get() != 0; }
    // Limits the value to its range. NaN is ignored.
    void Set(double plain) noexcept {
        if (std::isnan(plain)) return;
        plain = std::max(minimum, std::min(maximum, plain));
        SetBeyondLimits(type == Float ? plain : static_cast<int32_t>(plain));
    }
    // For floats that may exceed the limits, because these were wider when old settings were saved. Hosts see
    // the nearest value within the limits.
    void SetBeyondLimits(double plain) noexcept { number = plain; }

    // The value as hosts and modulators see it, from 0 to 1.
    double GetNormalized() const noexcept { return ToNormalized(Get()); }
    void SetNormalized(double normalized) noexcept { Set(FromNormalized(normalized)); }
    double ToNormalized(double plain) const noexcept;
    double FromNormalized(double normalized) const noexcept;

    RString GetText() const { return type == Text ? text : ToText(Get()); }
    RString ToText(double plain) const;
    // Parses what a user typed: a text like those of ToText, or a number in the displayed unit. Returns false
    // and changes nothing if the text makes no sense.
    bool SetText(const RString& typed);
    bool FromText(const RString& typed, double& plain) const;

    // Saves or loads an attribute. If it is missing, loading sets `fallback`, which may not be the default.
    void Store(const RStoreContext& context, const RString& name, double fallback);

    // Sets a new random value (amount 1), or one near the old value. Call with the effect's lock held.
    void Randomize(double amount) noexcept;

    // --- For the sound, and for controls ------------------------------------------------------------------
    // The value in effect now. It differs from the set value while a modulator moves it, or while the plug-in
    // takes it to a new value in steps.
    double GetCurrent() const noexcept { return hasTemporaryValue ? current : number; }
    void SetCurrent(double plain) noexcept {
        current = plain;
        hasTemporaryValue = true;
    }
    void ResetCurrent() noexcept { hasTemporaryValue = false; }
    bool HasTemporaryValue() const noexcept { return hasTemporaryValue; }

    // For effects that ramp within each block, from where the last one ended. Hold the effect's lock.
    struct Ramp {
        double from;
        double to;
    };
    Ramp NextRamp() noexcept {
        const double from = std::exchange(rampEnd, GetCurrent());
        return {from, rampEnd};
    }
    void SkipRamp() noexcept { rampEnd = GetCurrent(); }

    // The description. It must not change once others use the value.
    Type type = None;
    Scale scale = Linear;
    bool isRandomizedWhole = false;  // Randomize gives this float whole numbers
    double minimum = 0;
    double maximum = 0;
    double defaultValue = 0;
    std::span<const char* const> entries;
    const RUnit* unit = nullptr;  // converts a float to text and back
    RString format;               // for RFormatter, if there is no unit: "{+0.2} dB"

private:
    RAtomicValue<double> number = 0;  // always whole, except for floats
    RString text;

    RAtomicValue<bool> hasTemporaryValue = false;
    RAtomicValue<double> current = 0;
    double rampEnd = 0;  // where the ramp of the last block ended
};
