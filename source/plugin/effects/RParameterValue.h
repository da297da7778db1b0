#pragma once

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstdint>
#include <span>
#include <utility>

#include "foundation/texts/RString.h"
#include "values/RStoreContext.h"
#include "values/RUnitText.h"

// The value of a parameter and its limits; one of the Make functions describes it.
//
// Any thread may read and set it at any time, the audio thread too: that takes no lock and no memory. Only
// texts do.
class RParameterValue {
public:
    // A group is a switch for the parameters that name it.
    enum Type : int32_t { None, Float, Integer, Enumeration, Switch, Group, Button, Text };
    enum Scale : int32_t { Linear, Squared, FourthPower };  // gives small numbers more room

    static RParameterValue MakeFloat(double lowest, double highest, double defaultValue,
                                     const RUnit* unit = nullptr, Scale scale = Linear);
    static RParameterValue MakePercents(double defaultFraction);  // of a fraction from 0 to 1
    static RParameterValue MakeDecibels(double lowest, double highest, double defaultValue);
    // From 20 Hz to 20 kHz, held as a log frequency (RLogFrequency.h).
    static RParameterValue MakeLogFrequency(double defaultFrequency);
    static RParameterValue MakeInteger(int32_t lowest, int32_t highest, int32_t defaultValue);
    // The entries are literals in a table that stays.
    static RParameterValue MakeEnum(std::span<const char* const> entries, int32_t defaultValue);
    static RParameterValue MakeSwitch(bool isOn);
    static RParameterValue MakeGroup(bool isOn);

    // What the user or the host has set: a number, the place of an entry, or 0 for a switch that is off. (One
    // that is on can have any other number: old settings do.) That is what settings, presets and hosts hold.
    double Get() const noexcept { return Read(number); }
    int32_t GetIndex() const noexcept { return static_cast<int32_t>(Get()); }
    bool IsOn() const noexcept { return Get() != 0; }
    // Within the limits; what is not a number changes nothing.
    void Set(double plain) noexcept {
        if (std::isnan(plain)) return;
        plain = std::max(minimum, std::min(maximum, plain));
        SetBeyondLimits(type == Float ? plain : static_cast<int32_t>(plain));
    }
    // Of a float, also beyond the limits: they were wider when old settings were made. Hosts see the nearest
    // value that they know.
    void SetBeyondLimits(double plain) noexcept {
        Write(number, plain);
        Write(isAhead, false);
    }

    // With a value of the same kind.
    void Swap(RParameterValue& other) noexcept {
        const double before = Get();
        SetBeyondLimits(other.Get());
        other.SetBeyondLimits(before);
        std::swap(text, other.text);
    }

    // The same from 0 to 1, as hosts and modulators see it.
    double GetNormalized() const noexcept { return ToNormalized(Get()); }
    void SetNormalized(double normalized) noexcept { Set(FromNormalized(normalized)); }
    double ToNormalized(double plain) const noexcept;
    double FromNormalized(double normalized) const noexcept;

    RString GetText() const { return type == Text ? text : ToText(Get()); }
    RString ToText(double plain) const;
    // What a user typed: a text like those that ToText gives, or a number in the unit that it shows. False,
    // and no change, when it means nothing.
    bool SetText(const RString& typed);
    bool FromText(const RString& typed, double& plain) const;

    // An attribute of settings. What they do not name is not always as it is by default.
    void Store(const RStoreContext& context, const RString& name, double fallback);

    // A new value (amount 1), or one near the old value. Under the effect's lock.
    void Randomize(double amount) noexcept;

    // A host sets it ahead of the sound. What was heard so far counts, until the sound gets to the last of
    // the values that were set so; or until somebody sets it at once.
    void SetAhead(double plain) noexcept {
        const double before = GetHeard();
        Set(plain);
        Write(heard, before);
        Write(isAhead, true);
    }
    // The sound gets to one of them. False when that is of no interest any more.
    bool Hear(double plain, bool isLast) noexcept {
        if (!Read(isAhead)) return false;
        Write(heard, plain);
        Write(isAhead, !isLast);
        return true;
    }
    double GetHeard() const noexcept { return Read(isAhead) ? Read(heard) : Get(); }
    // The plug-in changes what counts now. What the host has set for later still comes.
    void SetHeard(double plain) noexcept { Read(isAhead) ? Write(heard, plain) : Set(plain); }

    // --- For the sound, and for controls ------------------------------------------------------------------
    // What counts at the moment: a modulator moves it away from what is set, or the plug-in takes it to a new
    // value in steps.
    double GetCurrent() const noexcept { return Read(isAway) ? Read(current) : GetHeard(); }
    void SetCurrent(double plain) noexcept {
        Write(current, plain);
        Write(isAway, true);
    }
    void ResetCurrent() noexcept { Write(isAway, false); }
    bool IsAway() const noexcept { return Read(isAway); }

    // For effects that ramp within each block, from where the last one ended. Under the effect's lock.
    struct Ramp {
        double from;
        double to;
    };
    Ramp NextRamp() noexcept {
        const double from = std::exchange(reached, GetCurrent());
        return {from, reached};
    }
    void SkipRamp() noexcept { reached = GetCurrent(); }

    // The description. It does not change any more when others know the value.
    Type type = None;
    Scale scale = Linear;
    bool isRandomizedWhole = false;  // a float, to whole numbers
    double minimum = 0;
    double maximum = 0;
    double defaultValue = 0;
    std::span<const char* const> entries;
    const RUnit* unit = nullptr;  // the texts of a float, in both directions
    RString format;               // of RFormatter, for a number without a unit: "{+0.2} dB"

private:
    template <class T>
    static T Read(const T& field) noexcept {
        return std::atomic_ref(const_cast<T&>(field)).load(std::memory_order_relaxed);
    }
    template <class T>
    static void Write(T& field, T newValue) noexcept {
        std::atomic_ref(field).store(newValue, std::memory_order_relaxed);
    }

    double number = 0;  // a whole one for all types but a float
    RString text;

    bool isAhead = false;
    bool isAway = false;
    double heard = 0;
    double current = 0;
    double reached = 0;  // by the last block
};
