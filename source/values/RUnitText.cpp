#include "values/RUnitText.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "foundation/RFormatter.h"
#include "foundation/RTextScanner.h"
#include "values/RAudioEnums.h"
#include "values/RNumberText.h"
#include "values/RRounding.h"

namespace {

constexpr double nothing = 1e-50;

constexpr std::array<const char*, 12> noteNames = {"C",  "C#", "D",  "D#", "E",  "F",
                                                   "F#", "G",  "G#", "A",  "A#", "B"};

bool Contains(const RString& text, const RString& word) {
    return text.FindNoCase(word) >= 0;
}

bool ReadScaled(const RString& text, double factor, double& number) {
    double read = 0.0;
    if (!RTextToNumber(text, read)) return false;
    number = read * factor;
    return true;
}

RString FormatDecibels(double gain, const char* fine, const char* coarse) {
    if (std::abs(gain) < nothing) return "silence";
    const double decibels = 20.0 * std::log10(std::abs(gain));
    return RFormat(RString::FromStaticText(std::abs(decibels) < 10.0 ? fine : coarse), decibels);
}

}  // namespace

RString RPercentToText(double fraction) {
    return RFormat(RString::FromStaticText(std::abs(fraction) < 0.01 ? "{0.2}%" : "{0.1}%"),
                   fraction * 100.0);
}

bool RTextToPercent(const RString& text, double& fraction) {
    return ReadScaled(text, 0.01, fraction);
}

RString RVolumeToDecibelText(double gain) {
    return FormatDecibels(gain, "{0;.2} dB", "{0;.1} dB");
}

RString RVolumeToDecibelNumber(double gain) {
    return FormatDecibels(gain, "{0;.2}", "{0;.1}");
}

bool RDecibelTextToVolume(const RString& text, double& gain) {
    double decibels = 0.0;
    if (!RTextToNumber(text, decibels)) return false;
    const double read = Contains(text, "silence") ? 0.0 : std::pow(10.0, decibels * 0.05);
    if (!std::isfinite(read)) return false;
    gain = read;
    return true;
}

RString RPanToText(double pan) {
    if (std::abs(pan) < nothing) return "center";
    // 0.29 * 100 is a little less than 29.
    const double percents = std::trunc(std::abs(pan) * 100.0 + 1e-9);
    return RFormat(RString::FromStaticText(pan < 0.0 ? "{0;.0}% left" : "{0;.0}% right"), percents);
}

bool RTextToPan(const RString& text, double& pan) {
    if (!ReadScaled(text, 0.01, pan)) return false;
    if (Contains(text, "left")) pan = -std::abs(pan);
    return true;
}

RString RSecondsToMsText(double seconds) {
    const double size = std::abs(seconds);
    const double milliseconds = seconds * 1000.0;
    if (size < nothing) return "0 ms";
    if (size < 0.0001) return RFormat("{0;.3} ms", milliseconds);
    if (size < 0.001) return RFormat("{0;.2} ms", milliseconds);
    if (size < 0.01) return RFormat("{0;.1} ms", milliseconds);
    return RFormat("{0;.0} ms", RRoundHalfUp(milliseconds));
}

bool RMsTextToSeconds(const RString& text, double& seconds) {
    return ReadScaled(text, 0.001, seconds);
}

RString RDegreesToText(double turns) {
    const RString degreeSign = RString::FromChar(u'\u00B0');
    if (std::abs(turns) < nothing) return RFormat("0{0} (0%)", degreeSign);
    return RFormat("{0;.0}{1} ({2.1}%)", RRoundHalfUp(turns * 360.0), degreeSign, turns * 100.0);
}

bool RTextToDegrees(const RString& text, double& turns) {
    if (!RTextToNumber(text, turns)) return false;
    turns /= 360.0;
    return true;
}

RString RFrequencyToText(double frequency) {
    return RFrequencyToTextSeparated(frequency, " ");
}

RString RFrequencyToTextSeparated(double frequency, const RString& separator) {
    const double size = std::abs(frequency);
    if (size < 0.00001) return RFormat("0{0}Hz", separator);
    if (size < 1.0) return RFormat("{0;.4}{1}Hz", frequency, separator);
    if (size < 10.0) return RFormat("{0;.2}{1}Hz", frequency, separator);
    if (size < 100.0) return RFormat("{0;.1}{1}Hz", frequency, separator);
    if (size < 10000.0) return RFormat("{0;.0}{1}Hz", RRoundHalfUp(frequency), separator);
    return RFormat("{0;.1}{1}kHz", frequency * 0.001, separator);
}

bool RTextToFrequency(const RString& text, double& frequency) {
    return ReadScaled(text, Contains(text, "kHz") ? 1000.0 : 1.0, frequency);
}

RString RLogFrequencyToText(double logFrequency) {
    return RFrequencyToText(std::pow(10.0, logFrequency));
}

RString RLogFrequencyToTextSeparated(double logFrequency, const RString& separator) {
    return RFrequencyToTextSeparated(std::pow(10.0, logFrequency), separator);
}

RString RNoteToText(int32_t note) {
    const int32_t octave = note / 12 - (note % 12 < 0 ? 1 : 0);
    return RFormat("{0}{1}", noteNames[static_cast<size_t>(note - octave * 12)], octave);
}

bool RTextToNote(const RString& text, int32_t& note) {
    // Backwards, so that "C#" is not taken for a "C".
    for (size_t name = noteNames.size(); name-- > 0;) {
        const RString noteName = RString::FromStaticText(noteNames[name]);
        if (text.CompareNoCaseAt(0, noteName, 0, noteName.Length()) != 0) continue;
        int32_t digits = 0;
        const int64_t octave = text.SubString(noteName.Length()).ToInteger(10, &digits);
        if (digits == 0 || octave < -100 || octave > 100) return false;
        note = static_cast<int32_t>(octave * 12) + static_cast<int32_t>(name);
        return true;
    }
    return RScanNumber("{0}", text, note);
}

RString RFrequencyToNoteText(double frequency) {
    // Counted from 100 octaves below, so that all that can be heard, and much more, is positive.
    const double note = 12.0 * std::log2(frequency / RReferencePitch) + 60.0 + 1200.0;
    const double nearest = RRoundHalfUp(note);
    if (!std::isfinite(note) || nearest < 0.0) return {};
    const auto index = static_cast<int32_t>(nearest);
    return RFormat("{0}{1} ({2+} cents)", noteNames[static_cast<size_t>(index % 12)], index / 12 - 100,
                   static_cast<int32_t>(RRoundHalfUp((note - nearest) * 100.0)));
}

RString RShapeMixToText(double position) {
    constexpr int32_t last = REnumCount<RSignalGeneratorShape> - 1;
    const int32_t shape = position > 0.0 ? static_cast<int32_t>(std::min(position, last - 1.0)) : 0;
    const double fraction = position > 0.0 ? std::min(position - shape, 1.0) : 0.0;
    const auto percents = static_cast<int32_t>(RRoundHalfUp(fraction * 100.0));
    const RString name = RGetEnumName(static_cast<RSignalGeneratorShape>(shape));
    const RString nextName = RGetEnumName(static_cast<RSignalGeneratorShape>(shape + 1));
    if (percents == 0) return name;
    if (percents == 100) return nextName;
    return RFormat("{0}% {1}, {2}% {3}", 100 - percents, name, percents, nextName);
}

bool RTextToShapeMix(const RString& text, double& position) {
    for (int32_t shape = 0; shape < REnumCount<RSignalGeneratorShape>; ++shape) {
        const RString name = RGetEnumName(static_cast<RSignalGeneratorShape>(shape));
        const RString mixed = RFormat("% {0}, ", name);
        const int32_t place = text.FindNoCase(mixed);
        if (place < 0 && !text.EqualsNoCase(name)) continue;
        double percents = 0.0;
        if (place >= 0 && !RTextToNumber(text.SubString(place + mixed.Length()), percents)) return false;
        position = shape + percents * 0.01;
        return true;
    }
    return RTextToNumber(text, position);
}

RString RGraphDecibelText(double decibels) {
    return RFormat("{+0.2} dB", decibels);
}

RString RUnit::Exchange(double& number, const RString& text) const {
    if (text.IsEmpty()) return toText(number);
    if (text != toText(number)) fromText(text, number);
    return {};
}

constinit const RUnit RUnit::Percents = {RPercentToText, RTextToPercent};
constinit const RUnit RUnit::Volume = {RVolumeToDecibelText, RDecibelTextToVolume};
constinit const RUnit RUnit::SqrtVolume = {[](double root) { return RVolumeToDecibelText(root * root); },
                                           [](const RString& text, double& root) {
                                               const bool isRead = RDecibelTextToVolume(text, root);
                                               if (isRead) root = std::sqrt(root);
                                               return isRead;
                                           }};
constinit const RUnit RUnit::Pan = {RPanToText, RTextToPan};
constinit const RUnit RUnit::Milliseconds = {RSecondsToMsText, RMsTextToSeconds};
constinit const RUnit RUnit::Degrees = {RDegreesToText, RTextToDegrees};
constinit const RUnit RUnit::Frequency = {RFrequencyToText, [](const RString& text, double& frequency) {
                                              double read = 0.0;
                                              if (!RTextToFrequency(text, read) || read <= 0.0) return false;
                                              frequency = read;
                                              return true;
                                          }};
constinit const RUnit RUnit::LogFrequency = {RLogFrequencyToText,
                                             [](const RString& text, double& logFrequency) {
                                                 double frequency = 0.0;
                                                 if (!RUnit::Frequency.fromText(text, frequency))
                                                     return false;
                                                 logFrequency = std::log10(frequency);
                                                 return true;
                                             }};
constinit const RUnit RUnit::ShapeMix = {RShapeMixToText, RTextToShapeMix};
