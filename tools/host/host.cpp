// Plays a sound through the Varnelle.dll beside this program, as a VST 3 host does, and saves the result:
//
//     host [sound] [result.wav] [--option value]...
#include <windows.h>

#include <shellapi.h>
#undef GetCurrentDirectory  // it would rename RFile's

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <new>
#include <numbers>
#include <utility>
#include <vector>

#include "PluginLibrary.h"
#include "PluginTrack.h"
#include "SoundDevice.h"
#include "WavFile.h"
#include "foundation/RThrow.h"
#include "foundation/texts/RFormatter.h"
#include "streams/RFile.h"
#include "streams/RMemoryStream.h"
#include "streams/xml/RXMLItem.h"
#include "values/RNumberText.h"
#include "values/RUnitText.h"

namespace {

constexpr double tailSeconds = 30;  // added after the sound, for its echoes
constexpr double fadeSeconds = 3;   // at the end, if the echoes still sound there
constexpr float silenceThreshold = 1e-4f;

void Print(const RString& text) {
    std::puts(text.ConvertToUTF8().c_str());
}

std::vector<RString> GetArguments() {
    int count = 0;
    wchar_t** const arguments = CommandLineToArgvW(GetCommandLineW(), &count);
    std::vector<RString> texts;
    for (int i = 1; i < count; ++i)
        texts.push_back(RString::FromWideText(reinterpret_cast<const char16_t*>(arguments[i])));
    LocalFree(arguments);
    return texts;
}

// Ignores spaces and hyphens, because in a shell input-filter is easier to write than "Input filter".
bool IsSameWord(RString typed, RString entry) {
    for (RString* const text : {&typed, &entry})
        for (const char16_t character : {u' ', u'-'})
            text->ReplaceChar(character, "");
    return typed.EqualsNoCase(entry);
}

// Turns the name of a parameter into an option: "Tap 1 - Left offset" becomes --tap1-left-offset.
RString MakeOption(const RString& caption) {
    std::u16string option;
    for (int32_t i = 0; i < caption.Length(); ++i) {
        const bool isNumber = caption[i] >= u'0' && caption[i] <= u'9';
        if (isNumber && option.ends_with(u'-')) option.pop_back();
        if (caption[i] != u' ' && caption[i] != u'-')
            option += caption[i];
        else if (!option.ends_with(u'-'))
            option += u'-';
    }
    return RString::FromWideText(option).LowerCase();
}

// --- Parameters ------------------------------------------------------------------------------------------

// A parameter that is offered as an option. Those of modulators, multiparameters and MIDI are not.
struct Parameter {
    int32_t index;
    int32_t band;  // from 1; 0: for all bands together
    RString caption;
};

std::vector<Parameter> GetParameters(Vst3Host& varnelle) {
    std::vector<Parameter> parameters;
    for (int32_t index = 0; index < varnelle.GetParameterCount(); ++index) {
        if (varnelle.GetInfo(index).flags != Vst3::ParameterInfo::CanAutomate) continue;
        RString caption = varnelle.GetParameterName(index);
        const bool isOfBand = caption.SubString(0, 5) == "Band " && caption.SubString(6, 3) == " - ";
        const int32_t band = isOfBand ? caption[5] - u'0' : 0;
        if (isOfBand) caption = caption.SubString(9);
        // "Tap 1 - Tap 1" switches the tap itself.
        const int32_t group = caption.FindNoCase(" - ");
        if (group >= 0 && caption.SubString(0, group) == caption.SubString(group + 3))
            caption = caption.SubString(0, group);
        const bool isForAll = group < 0 && caption.SubString(0, 5) != "Multi";
        if (isOfBand || isForAll) parameters.push_back({index, band, caption});
    }
    std::stable_partition(parameters.begin(), parameters.end(),
                          [](const Parameter& parameter) { return parameter.band == 0; });
    return parameters;
}

// Returns the entries of a parameter that is a choice, each with a value that selects it. Empty for numbers.
std::vector<std::pair<RString, double>> GetChoices(Vst3Host& varnelle, int32_t index) {
    constexpr int32_t steps = 200;
    constexpr size_t maximalCount = 20;
    std::vector<std::pair<RString, double>> choices;
    for (int32_t step = 0; step <= steps; ++step) {
        const double value = static_cast<double>(step) / steps;
        const RString text = varnelle.GetValueText(index, value);
        if (choices.empty() || !(choices.back().first == text)) choices.emplace_back(text, value);
        if (choices.size() > maximalCount) return {};
    }
    return choices;
}

bool ParseValue(Vst3Host& varnelle, int32_t index, const RString& text, double& value) {
    const auto choices = GetChoices(varnelle, index);
    for (const auto& [choice, choiceValue] : choices) {
        if (!IsSameWord(text, choice)) continue;
        value = choiceValue;
        return true;
    }
    return choices.empty() && varnelle.ParseParameter(index, text, value);
}

// Sets a parameter in all bands, or in one if the option begins with "band2-". "tap1-" may be left out.
void Set(Vst3Host& varnelle, const RString& option, const RString& text) {
    const bool namesBand = option.SubString(0, 4).EqualsNoCase("band") && option.SubString(5, 1) == "-";
    const int32_t band = namesBand ? option[4] - u'0' : 0;
    const RString name = namesBand ? option.SubString(6) : option;
    bool isKnown = false;
    for (const Parameter& parameter : GetParameters(varnelle)) {
        const RString parameterOption = MakeOption(parameter.caption);
        if (!name.EqualsNoCase(parameterOption) && !("tap1-" + name).EqualsNoCase(parameterOption)) continue;
        if (namesBand && band != parameter.band) continue;
        double value = 0;
        if (!ParseValue(varnelle, parameter.index, text, value))
            RThrow("--{0} cannot be \"{1}\". See ./run --help.", option, text);
        varnelle.SetParameter(parameter.index, value);
        const RString prefix = namesBand ? RFormat("Band {0} - ", band) : RString();
        if (!isKnown)
            Print(RFormat("{0}{1}: {2}", prefix, parameter.caption,
                          varnelle.GetValueText(parameter.index, value)));
        isKnown = true;
    }
    if (!isKnown) RThrow("There is no option --{0}. See ./run --help.", option);
}

// The number of bands is not a parameter, so this changes it in the saved state and loads that.
void SetBandCount(Vst3Host& varnelle, const RString& text) {
    const int64_t count = text.ToInteger();
    if (count < 1 || count > 6) RThrow("--bands cannot be \"{0}\". See ./run --help.", text);
    const std::string state = varnelle.SaveState();
    RMemoryStream stream;
    stream.AttachBuffer(state.data(), static_cast<int32_t>(state.size()));
    RXMLItem settings;
    if (!settings.LoadFromCompressedStream(stream)) throw RException("Varnelle gives no settings.");
    settings.SetAttributeInt("BandCount", static_cast<int32_t>(count));
    for (int32_t limit = 1; limit < count; ++limit)  // equal logarithmic steps from 20 Hz to 20 kHz
        settings.SetAttributeDouble("Limit" + RString::FromInteger(limit - 1),
                                    std::log10(20.0) + 3.0 * limit / static_cast<double>(count));
    RMemoryStream changed;
    settings.SaveToCompressedStream(changed);
    if (!varnelle.LoadState(*changed.GetBuffer())) throw RException("Varnelle refuses its settings.");
}

void PrintOption(const RString& option, const RString& value, const RString& range) {
    RString line = "  --" + option;
    for (const auto& [text, column] : {std::pair(value, 30), std::pair(range, 46)}) {
        while (line.Length() < column)
            line += " ";
        line += text;
    }
    Print(line);
}

// tools/host/options.txt has the same text, for ./run to use before anything is built. Of options that differ
// only in their numbers, it lists the first.
void PrintHelp(Vst3Host& varnelle) {
    Print("./run [sound] [result.wav] [--option value]...\n");
    Print(
        "Plays a sound through Varnelle: a WAV, AIFF, FLAC or MP3 file, or a few notes when there is none.");
    Print("With --editor it opens the editor on your screen, and plays until you close that.\n");
    Print(
        "These are the options, with what they are at first and what they can be. They are for all bands, "
        "or");
    Print(
        "for one: --band2-delay. \"tap1-\" may be left out. What ends with 1 is also there with higher "
        "numbers.\n");
    PrintOption("tempo", "120", "any number of beats a minute");
    PrintOption("bands", "3", "1, 2, 3, 4, 5, 6");
    for (const Parameter& parameter : GetParameters(varnelle)) {
        const RString option = MakeOption(parameter.caption);
        bool isFirst = parameter.band <= 1;
        for (int32_t i = 0; i < option.Length(); ++i)
            isFirst &= option[i] < u'2' || option[i] > u'9';
        if (!isFirst) continue;
        if (option == "tap1" || option == "synchronization1" || option == "delay-mode") Print("");
        RString range;
        for (const auto& [choice, value] : GetChoices(varnelle, parameter.index))
            range += (range.IsEmpty() ? RString() : RString(", ")) + choice;
        if (range.IsEmpty())
            range = varnelle.GetValueText(parameter.index, 0) + " to " +
                    varnelle.GetValueText(parameter.index, 1);
        PrintOption(option, varnelle.GetParameterText(parameter.index), range);
    }
}

// --- Sound -----------------------------------------------------------------------------------------------

// Four plucked strings, from left to right.
WavSound MakeSound() {
    constexpr double notes[] = {220, 277.18, 329.63, 440};
    WavSound sound;
    sound.channels.assign(2, std::vector<float>(static_cast<size_t>(2 * sound.sampleRate)));
    for (int32_t note = 0; note < 4; ++note) {
        const auto start = static_cast<size_t>(note * 0.25 * sound.sampleRate);
        for (size_t frame = start; frame < sound.channels[0].size(); ++frame) {
            const double seconds = static_cast<double>(frame - start) / sound.sampleRate;
            double sample = 0;
            for (int32_t partial = 1; partial <= 8; ++partial)
                sample += std::sin(2 * std::numbers::pi * notes[note] * partial * seconds) *
                          std::exp(-3.0 * (partial + 1) * seconds) / partial;
            sound.channels[0][frame] += static_cast<float>(0.05 * (4 - note) * sample);
            sound.channels[1][frame] += static_cast<float>(0.05 * (1 + note) * sample);
        }
    }
    return sound;
}

// Replaces the sound by the plug-in's output, without its latency and with silence added for the echoes.
void Process(Vst3Host& varnelle, WavSound& sound) {
    constexpr int32_t block = 512;
    const auto latency = static_cast<size_t>(varnelle.GetLatency());
    const size_t length = sound.channels[0].size() + static_cast<size_t>(tailSeconds * sound.sampleRate);
    for (auto& channel : sound.channels)
        channel.resize((length + latency) / block * block);
    varnelle.Start(sound.sampleRate, block);
    for (size_t start = 0; start < sound.channels[0].size(); start += block) {
        const std::vector<float*> channels{&sound.channels[0][start], &sound.channels[1][start]};
        varnelle.Process(channels, channels, block);
    }
    varnelle.Stop();
    for (auto& channel : sound.channels)
        channel.erase(channel.begin(), channel.begin() + static_cast<ptrdiff_t>(latency));
}

// Cuts the silence at the end, and fades out echoes that still sound there.
void Finish(WavSound& sound) {
    size_t end = 0;
    for (const auto& channel : sound.channels)
        for (size_t frame = end; frame < channel.size(); ++frame)
            if (std::abs(channel[frame]) > silenceThreshold) end = frame + 1;
    const auto fade = static_cast<size_t>(fadeSeconds * sound.sampleRate);
    const size_t length = sound.channels[0].size();
    for (auto& channel : sound.channels) {
        for (size_t frame = length - fade; frame < length; ++frame)
            channel[frame] *= static_cast<float>(length - frame) / static_cast<float>(fade);
        channel.resize(end);
    }
}

// Scales the sound to a peak of 1 if it is louder, because a file would clip it.
void TurnDown(WavSound& sound) {
    float peak = 0;
    for (const auto& channel : sound.channels)
        for (const float sample : channel)
            peak = std::max(peak, std::abs(sample));
    if (peak <= 1) return;
    for (auto& channel : sound.channels)
        for (float& sample : channel)
            sample /= peak;
    Print(RFormat("With its echoes the sound is too loud for a file. It is turned down: {0}",
                  RVolumeToDecibelText(1 / peak)));
}

// Returns the path relative to the current folder, which is also valid in a Linux shell that started Wine.
RString GetTypedPath(const RString& path) {
    return RFile::GetRelativePath(RFile::MakeAbsolutePath(path),
                                  RFile::MakeAbsolutePath(RFile::GetCurrentDirectory()));
}

// Plays the sound in a loop until the user closes the editor.
void PlayInWindow(PluginHost& plugin, const WavSound& sound) {
    SoundDevice device(sound.sampleRate);
    if (!device.IsOpen()) Print("There is no sound device. The meters show what it would play.");
    PluginTrack track(plugin, sound, device.IsOpen() ? &device : nullptr);
    track.onUserClosedEditor = [] { PostQuitMessage(0); };
    track.OpenEditor(device.IsOpen() ? L"Varnelle" : L"Varnelle, without a sound device");
    MSG message;
    while (GetMessageW(&message, nullptr, 0, 0) > 0) {
        TranslateMessage(&message);
        DispatchMessageW(&message);
    }
}

void Run() {
    const PluginLibrary library(L"Varnelle.dll");
    const auto varnelle = library.OpenVst3();

    std::vector<RString> files;
    std::vector<std::pair<RString, RString>> options;
    bool opensEditor = false;
    const std::vector<RString> arguments = GetArguments();
    for (size_t i = 0; i < arguments.size(); ++i) {
        if (arguments[i].SubString(0, 2) != "--") {
            files.push_back(arguments[i]);
            continue;
        }
        const RString option = arguments[i].SubString(2);
        if (option == "help") return PrintHelp(*varnelle);
        if (option == "editor") {
            opensEditor = true;
            continue;
        }
        if (++i == arguments.size()) RThrow("--{0} needs a value.", option);
        options.emplace_back(option, arguments[i]);
    }
    // The number of bands comes first, because loading a state sets all parameters.
    for (const auto& [option, value] : options)
        if (option == "bands") SetBandCount(*varnelle, value);
    for (const auto& [option, value] : options) {
        if (option == "bands") continue;
        if (option != "tempo")
            Set(*varnelle, option, value);
        else if (!RTextToNumber(value, varnelle->song.tempo) || !(varnelle->song.tempo > 0))
            RThrow("The tempo cannot be \"{0}\".", value);
    }

    WavSound sound = files.empty() ? MakeSound() : LoadStereoSound(files[0]);
    if (opensEditor) return PlayInWindow(*varnelle, sound);
    Process(*varnelle, sound);
    Finish(sound);
    if (sound.channels[0].empty()) throw RException("Varnelle gives no sound.");
    TurnDown(sound);
    const RString result = files.size() > 1 ? files[1] : GetTypedPath(library.GetFolder() + "/echo.wav");
    SaveWavFile(result, sound);
    Print("The sound with its echoes: " + result);
    for (const std::string& fault : varnelle->faults)
        Print("Varnelle breaks a rule of its host: " + RString::FromUTF8(fault));
}

}  // namespace

int main() {
    try {
        Run();
        return 0;
    } catch (const RException& exception) {
        std::fprintf(stderr, "%s\n", exception.GetMessageText().ConvertToUTF8().c_str());
        return 1;
    } catch (const std::bad_alloc&) {
        std::fputs("There is not enough memory for this sound.\n", stderr);
        return 1;
    }
}
