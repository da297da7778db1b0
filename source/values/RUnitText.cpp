#include "values/RUnitText.h"

#include <algorithm>
#include <cmath>

#include "foundation/texts/RFormatter.h"
#include "values/RLogFrequency.h"
#include "values/RNumberText.h"
#include "values/RRounding.h"
#include "values/RSignalGeneratorShape.h"
#include "values/RTypedText.h"

namespace {

constexpr double epsilon = 1e-50;

constexpr RString noteNames[] = {"C", "C#", "D", "D#", "E", "F", "F#", "G", "G#", "A", "A#", "B"};

bool ReadScaled(const RString& typed, const RString& format, double factor, double& number) {
    double read = 0.0;
    if (!RTypedToNumber(typed, format, read)) return false;
    number = read * factor;
    return true;
}

RString FormatDecibels(double gain, const RString& fine, const RString& coarse) {
    if (std::abs(gain) < epsilon) return "silence";
    const double decibels = 20.0 * std::log10(std::abs(gain));
    return RFormat(std::abs(decibels) < 10.0 ? fine : coarse, decibels);
}

RString SqrtVolumeToText(double root) {
    return RVolumeToDecibelText(root * root);
}

bool TextToSqrtVolume(const RString& text, double& root) {
    if (!RDecibelTextToVolume(text, root)) return false;
    root = std::sqrt(root);
    return true;
}

bool TextToPositiveFrequency(const RString& text, double& frequency) {
    double read = 0.0;
    if (!RTextToFrequency(text, read) || read <= 0.0) return false;
    frequency = read;
    return true;
}

}  // namespace

RString RPercentToText(double fraction) {
    return RFormat(std::abs(fraction) < 0.01 ? RString("{0.2}%") : "{0.1}%", fraction * 100.0);
}

bool RTextToPercent(const RString& text, double& fraction) {
    return ReadScaled(text, "{0}%", 0.01, fraction);
}

RString RVolumeToDecibelText(double gain) {
    return FormatDecibels(gain, "{0;.2} dB", "{0;.1} dB");
}

RString RVolumeToDecibelNumber(double gain) {
    return FormatDecibels(gain, "{0;.2}", "{0;.1}");
}

bool RDecibelTextToVolume(const RString& text, double& gain) {
    double decibels = 0.0;
    if (!RTypedToNumber(text, "{0} dB", decibels)) return false;
    const double read = std::pow(10.0, decibels * 0.05);
    if (!std::isfinite(read)) return false;
    gain = read;
    return true;
}

RString RPanToText(double pan) {
    if (std::abs(pan) < epsilon) return "center";
    // The small addition is needed because 0.29 * 100 is slightly less than 29. Hosts and the banks of
    // multiparameters keep values as floats, which are even less exact.
    const double percents = std::trunc(std::abs(pan) * 100.0 + 1e-5);
    return RFormat(pan < 0.0 ? RString("{0;.0}% left") : "{0;.0}% right", percents);
}

bool RTextToPan(const RString& text, double& pan) {
    if (text.Trimmed().EqualsNoCase("center")) {
        pan = 0.0;
        return true;
    }
    if (ReadScaled(text, "{0}%", 0.01, pan)) return true;
    const struct {
        RString name;
        double side;
    } sides[] = {{"left", -1.0}, {"L", -1.0}, {"right", 1.0}, {"R", 1.0}};
    for (const auto& [name, side] : sides) {
        if (text.Trimmed().EqualsNoCase(name)) {
            pan = side;
            return true;
        }
        if (ReadScaled(text, "{0}% " + name, 0.01, pan) || ReadScaled(text, "{0} " + name, 0.01, pan)) {
            pan = side * std::abs(pan);
            return true;
        }
    }
    return false;
}

RString RSecondsToMsText(double seconds) {
    const double magnitude = std::abs(seconds);
    const double milliseconds = seconds * 1000.0;
    if (magnitude < epsilon) return "0 ms";
    if (magnitude < 0.0001) return RFormat("{0;.3} ms", milliseconds);
    if (magnitude < 0.001) return RFormat("{0;.2} ms", milliseconds);
    if (magnitude < 0.01) return RFormat("{0;.1} ms", milliseconds);
    return RFormat("{0;.0} ms", RRoundHalfUp(milliseconds));
}

bool RMsTextToSeconds(const RString& text, double& seconds) {
    return ReadScaled(text, "{0} ms", 0.001, seconds);
}

RString RDegreesToText(double turns) {
    const RString degreeSign = RString::FromChar(u'\u00B0');
    if (std::abs(turns) < epsilon) return RFormat("0{0} (0%)", degreeSign);
    return RFormat("{0;.0}{1} ({2.1}%)", RRoundHalfUp(turns * 360.0), degreeSign, turns * 100.0);
}

bool RTextToDegrees(const RString& text, double& turns) {
    const int32_t degreeSign = text.FindChar(u'\u00B0');
    return ReadScaled(degreeSign < 0 ? text : text.SubString(0, degreeSign), "{0}", 1.0 / 360.0, turns);
}

RString RFrequencyToText(double frequency) {
    return RFrequencyToTextSeparated(frequency, " ");
}

RString RFrequencyToTextSeparated(double frequency, const RString& separator) {
    const double magnitude = std::abs(frequency);
    if (magnitude < 0.00001) return RFormat("0{0}Hz", separator);
    if (magnitude < 1.0) return RFormat("{0;.4}{1}Hz", frequency, separator);
    if (magnitude < 10.0) return RFormat("{0;.2}{1}Hz", frequency, separator);
    if (magnitude < 100.0) return RFormat("{0;.1}{1}Hz", frequency, separator);
    if (magnitude < 10000.0) return RFormat("{0;.0}{1}Hz", RRoundHalfUp(frequency), separator);
    return RFormat("{0;.1}{1}kHz", frequency * 0.001, separator);
}

bool RTextToFrequency(const RString& text, double& frequency) {
    return RTypedToNumber(text, "{0} Hz", frequency);
}

RString RLogFrequencyToText(double logFrequency) {
    return RFrequencyToText(RFromLogFrequency(logFrequency));
}

RString RLogFrequencyToTextSeparated(double logFrequency, const RString& separator) {
    return RFrequencyToTextSeparated(RFromLogFrequency(logFrequency), separator);
}

bool RTextToLogFrequency(const RString& text, double& logFrequency) {
    double frequency = 0.0;
    if (!RTextToFrequency(text, frequency) || frequency <= 0.0) return false;
    logFrequency = RToLogFrequency(frequency);
    return true;
}

RString RNoteToText(int32_t note) {
    const int32_t octave = note / 12 - (note % 12 < 0 ? 1 : 0);
    return RFormat("{0}{1}", noteNames[static_cast<size_t>(note - octave * 12)], octave);
}

bool RTextToNote(const RString& text, int32_t& note) {
    const RString typed = text.Trimmed();
    const RString letters = "C D EF G A B";  // each letter at the index of its semitone in the octave
    const int32_t letter = letters.FindNoCase(typed.SubString(0, 1));
    if (letter < 0) return RTypedToNumber(typed, "{0}", note);

    const int32_t shift = typed[1] == u'#' ? 1 : typed[1] == u'b' ? -1 : 0;
    int32_t octave = 0;
    if (!RTypedToNumber(typed.SubString(shift == 0 ? 1 : 2), "{0}", octave)) return false;
    if (std::abs(octave) > 100) return false;
    note = octave * 12 + letter + shift;
    return true;
}

RString RFrequencyToNoteText(double frequency) {
    // Shifted up by 100 octaves, so that the numbers of all audible notes, and of many more, are positive.
    const double note = 12.0 * std::log2(frequency / RReferencePitch) + 60.0 + 1200.0;
    const double nearest = RRoundHalfUp(note);
    if (!std::isfinite(note) || nearest < 0.0) return {};
    const auto index = static_cast<int32_t>(nearest);
    return RFormat("{0}{1} ({2+} cents)", noteNames[static_cast<size_t>(index % 12)], index / 12 - 100,
                   static_cast<int32_t>(RRoundHalfUp((note - nearest) * 100.0)));
}

RString RShapeMixToText(double position) {
    constexpr int32_t last = RLastSignalGeneratorShape;
    const int32_t shape = position > 0.0 ? static_cast<int32_t>(std::min(position, last - 1.0)) : 0;
    const double fraction = position > 0.0 ? std::min(position - shape, 1.0) : 0.0;
    const auto percents = static_cast<int32_t>(RRoundHalfUp(fraction * 100.0));
    const RString name = RGetEnumName(static_cast<RSignalGeneratorShape>(shape));
    const RString nextName = RGetEnumName(static_cast<RSignalGeneratorShape>(shape + 1));
    if (percents == 0) return name;
    if (percents == 100) return nextName;
    return RFormat("{0}% {1}, {2}% {3}", 100 - percents, name, percents, nextName);
}

bool RTextToShapeMix(const RString& input, double& position) {
    RString text = input;
    text.ReplaceNoCase("Exponencial", "Exponential");  // the spelling in older files
    for (int32_t shape = 0; shape < REnumCount<RSignalGeneratorShape>; ++shape) {
        const RString name = RGetEnumName(static_cast<RSignalGeneratorShape>(shape));
        const RString mixed = RFormat("% {0}, ", name);
        const int32_t start = text.FindNoCase(mixed);
        if (start < 0 && !text.Trimmed().EqualsNoCase(name)) continue;
        double percents = 0.0;
        if (start >= 0 && !RTextToNumber(text.SubString(start + mixed.Length()), percents)) return false;
        position = shape + percents * 0.01;
        return true;
    }
    return RTypedToNumber(text, "{0}", position);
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
constinit const RUnit RUnit::SqrtVolume = {SqrtVolumeToText, TextToSqrtVolume};
constinit const RUnit RUnit::Pan = {RPanToText, RTextToPan};
constinit const RUnit RUnit::Milliseconds = {RSecondsToMsText, RMsTextToSeconds};
constinit const RUnit RUnit::Degrees = {RDegreesToText, RTextToDegrees};
constinit const RUnit RUnit::Frequency = {RFrequencyToText, TextToPositiveFrequency};
constinit const RUnit RUnit::LogFrequency = {RLogFrequencyToText, RTextToLogFrequency};
constinit const RUnit RUnit::ShapeMix = {RShapeMixToText, RTextToShapeMix};
