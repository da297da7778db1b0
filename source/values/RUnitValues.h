#pragma once

#include <cstdint>

#include "values/RUnitText.h"
#include "values/RValueNumber.h"

// Number values that are shown and typed with a unit. The default arguments are the initial state for a value
// that is then read from a window definition.

// Makes a number value use the texts of a unit.
template <const RUnit& unit, class Base = RValueNumber<double>>
class RUnitValue : public Base {
public:
    using Base::Base;

protected:
    using Number = decltype(Base::minimum);

    RString ToText(Number number) const override { return unit.toText(number); }
    bool FromText(const RString& text, Number& number) const override {
        double read = number;
        if (!unit.fromText(text, read)) return false;
        number = static_cast<Number>(read);
        return true;
    }
};

class RValuePercents : public RUnitValue<RUnit::Percents> {
public:
    explicit RValuePercents(RValueLink<double> number = 0.0, double lowest = 0.0, double highest = 1.0)
        : RUnitValue(number, lowest, highest) {}
};

using RValuePercentsF = RUnitValue<RUnit::Percents, RValueNumber<float>>;
using RValueStepPercents = RUnitValue<RUnit::Percents, RValueStepDouble>;
using RValueDegreesFrom01 = RUnitValue<RUnit::Degrees>;  // stored in turns: 0.25 is shown as 90 degrees

class RValueVolume : public RUnitValue<RUnit::Volume> {
public:
    explicit RValueVolume(RValueLink<double> number = 1.0, double lowest = 0.0, double highest = 1.0);
};

class RValuePan : public RUnitValue<RUnit::Pan> {
public:
    explicit RValuePan(RValueLink<double> number = 0.0, double lowest = -1.0, double highest = 1.0);
};

// A time that is stored in seconds, but shown in milliseconds.
class RValueTimeMS : public RUnitValue<RUnit::Milliseconds> {
public:
    explicit RValueTimeMS(RValueLink<double> number = 1.0, double lowest = 0.0, double highest = 1.0);
};

// A frequency in Hz on a logarithmic scale: equal distances are equal musical intervals.
class RValueFrequency : public RUnitValue<RUnit::Frequency> {
public:
    explicit RValueFrequency(RValueLink<double> number = 1000.0, double lowest = 20.0,
                             double highest = 20000.0);

    bool StepFine(int32_t count) override { return MoveRelative(count * 0.001); }
    double GetRelative() const override;

protected:
    bool FromText(const RString& text, double& number) const override {
        return RTextToFrequency(text, number);
    }
    double GetNumberAt(double position) const override;
};

// A frequency that is stored as log10 of Hz (RLogFrequency.h).
class RValueFrequencyLog : public RUnitValue<RUnit::LogFrequency> {
public:
    explicit RValueFrequencyLog(RValueLink<double> number = 2.0, double lowest = 1.3010299956639813,
                                double highest = 4.301029995663981)
        : RUnitValue(number, lowest, highest) {}
};

// A frequency in Hz on a linear scale.
class RValueFrequencyLinear : public RUnitValue<RUnit::Frequency> {
public:
    explicit RValueFrequencyLinear(RValueLink<double> number = 1000.0, double lowest = 20.0,
                                   double highest = 20000.0)
        : RUnitValue(number, lowest, highest) {}

    // Returns the plain number, without a unit.
    RString GetTextAt(double position) const override { return RValueNumber::ToText(GetNumberAt(position)); }

protected:
    bool FromText(const RString& text, double& number) const override {
        return RTextToFrequency(text, number);
    }
};

class RValuePitch : public RValueNumber<double> {
public:
    explicit RValuePitch(RValueLink<double> number = 1.0, double lowest = 0.25, double highest = 4.0);
};

// A position between the shapes of a signal generator, from 0 to 15.
class RValueSignalGeneratorShape : public RUnitValue<RUnit::ShapeMix> {
public:
    explicit RValueSignalGeneratorShape(RValueLink<double> number = 5.0, double lowest = 0.0,
                                        double highest = 15.0)
        : RUnitValue(number, lowest, highest) {}

    static RString FormatShapeMix(double position) { return RShapeMixToText(position); }

    // The range 0 to 1 of `position` covers all shapes, whatever the limits of the value are.
    RString GetTextAt(double position) const override { return FormatShapeMix(15.0 * position); }
};

class RValueMIDINote : public RValueNumber<int32_t> {
public:
    explicit RValueMIDINote(RValueLink<int32_t> number = 0, int32_t lowest = 0, int32_t highest = 127)
        : RValueNumber(number, lowest, highest) {}

    const RCharFilter& GetCharFilter() const override { return RCharFilter::AllFilter; }
    // GetTextAtIndex returns the names of all notes, but GetTextAt only the plain number.
    RString GetTextAt(double position) const override;
    RString GetTextAtIndex(int32_t index) const override;

protected:
    RString ToText(int32_t note) const override { return RNoteToText(note); }
    bool FromText(const RString& text, int32_t& note) const override { return RTextToNote(text, note); }
};
