#include "values/RUnitValues.h"

#include <cmath>

// The increments are floats, so that stepping always leads to exactly the same numbers as in existing songs.
RValueVolume::RValueVolume(RValueLink<double> number, double lowest, double highest)
    : RUnitValue(number, lowest, highest) {
    SetIncrements(0.0004f, 0.1f);
}

RValuePan::RValuePan(RValueLink<double> number, double lowest, double highest)
    : RUnitValue(number, lowest, highest) {
    SetIncrements(0.01f, 0.1f);
}

RValueTimeMS::RValueTimeMS(RValueLink<double> number, double lowest, double highest)
    : RUnitValue(number, lowest, highest) {
    increment = 0.001f;
    maximalIncrement = 0.01f;
}

RValueFrequency::RValueFrequency(RValueLink<double> number, double lowest, double highest)
    : RUnitValue(number, lowest, highest) {
    SetIncrements(1.0, 100.0);
}

double RValueFrequency::GetRelative() const {
    if (maximum == minimum) return 1.0;
    return std::log(GetNumber() / minimum) / std::log(maximum / minimum);
}

double RValueFrequency::GetNumberAt(double position) const {
    return minimum * std::pow(maximum / minimum, position);
}

RValuePitch::RValuePitch(RValueLink<double> number, double lowest, double highest)
    : RValueNumber(number, lowest, highest) {
    format = "{0;+.02}";
    SetIncrements(0.1f, 1.0);
}

RString RValueMIDINote::GetTextAt(double position) const {
    return RString::FromInteger(static_cast<int32_t>(GetNumberAt(position)));
}

RString RValueMIDINote::GetTextAtIndex(int32_t index) const {
    return index >= 0 && index <= 127 ? RNoteToText(index) : RString();
}
