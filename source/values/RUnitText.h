#pragma once

#include <cstdint>

#include "foundation/texts/RString.h"

// Converts numbers to the texts that users read, and back: "-6.02 dB", "50% left", "1.5 kHz". Each parser
// reads what its formatter writes, and other texts with the same meaning: "-6", "50L", "1,5k" (RTypedText.h).
// If the text makes no sense, it returns false and leaves the number unchanged.

RString RPercentToText(double fraction);
bool RTextToPercent(const RString& text, double& fraction);

RString RVolumeToDecibelText(double gain);    // a linear gain; "silence" for 0
RString RVolumeToDecibelNumber(double gain);  // without "dB"
bool RDecibelTextToVolume(const RString& text, double& gain);

RString RPanToText(double pan);  // -1 left to 1 right
bool RTextToPan(const RString& text, double& pan);

RString RSecondsToMsText(double seconds);
bool RMsTextToSeconds(const RString& text, double& seconds);

RString RDegreesToText(double turns);
bool RTextToDegrees(const RString& text, double& turns);

RString RFrequencyToText(double frequency);  // in Hz
RString RFrequencyToTextSeparated(double frequency, const RString& separator);
bool RTextToFrequency(const RString& text, double& frequency);
RString RLogFrequencyToText(double logFrequency);  // RLogFrequency.h
RString RLogFrequencyToTextSeparated(double logFrequency, const RString& separator);
bool RTextToLogFrequency(const RString& text, double& logFrequency);

// Notes have the numbers of MIDI keys, and note 60 is C5. Its frequency, 440 * 2^(3/12) Hz, is an octave
// above the one that most instruments give to this key.
inline constexpr double RReferencePitch = 523.2511306011972;
RString RNoteToText(int32_t note);
bool RTextToNote(const RString& text, int32_t& note);  // "C#5", "db5" or "61"
RString RFrequencyToNoteText(double frequency);        // the nearest note, and the deviation from it in cents

// A position between the shapes of RSignalGeneratorShape: 2.5 is halfway between shapes 2 and 3.
RString RShapeMixToText(double position);
bool RTextToShapeMix(const RString& text, double& position);

// For the axes and read-outs of graphs, together with the formatters above.
RString RGraphDecibelText(double decibels);

// The formatter and the parser of a unit, for code that stores plain numbers:
//     parameter.value = 0.5;
//     RUnit::Percents.Exchange(parameter.value, "");     gives "50.0%"
//     RUnit::Percents.Exchange(parameter.value, "25%");  makes it 0.25
struct RUnit {
    RString (*toText)(double number);
    bool (*fromText)(const RString& text, double& number);

    // If `text` is empty, returns the number as text. Otherwise reads the number from `text` and returns an
    // empty text. If `text` is what the number shows already, the number stays unchanged, because reading it
    // again would round it to the visible digits.
    RString Exchange(double& number, const RString& text) const;

    static const RUnit Percents;
    static const RUnit Volume;
    static const RUnit SqrtVolume;  // the number is the square root of a gain
    static const RUnit Pan;
    static const RUnit Milliseconds;  // the number is in seconds
    static const RUnit Degrees;       // the number is in turns
    static const RUnit Frequency;     // above 0
    static const RUnit LogFrequency;
    static const RUnit ShapeMix;
};
