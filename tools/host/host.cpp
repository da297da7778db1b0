// Plays a sound through the delay of Varnelle.dll, which stands beside this program, and keeps the sound with
// its echoes:
//
//     host [sound] [result.wav] [--option value]...
//
// It knows the DLL by its exported functions alone; what they take stands in plugin/RPluginInterface.h.
#include <windows.h>

#include <shellapi.h>
#undef GetCurrentDirectory  // it would rename RFile's

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <memory>
#include <new>
#include <numbers>
#include <utility>
#include <vector>

#include "WavFile.h"
#include "foundation/RException.h"
#include "foundation/RFormatter.h"
#include "plugin/effects/RAudioEffectPluginHost.h"
#include "streams/RFile.h"
#include "streams/audiofiles/RSampleBuffer.h"
#include "values/RNumberText.h"
#include "values/RUnitText.h"

namespace {

constexpr double tailSeconds = 30;  // for the echoes after the sound
constexpr double fadeSeconds = 3;   // when they don't end by themselves
constexpr float quiet = 1e-4f;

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

RString GetFolder(HMODULE library) {
    wchar_t path[MAX_PATH] = {};
    GetModuleFileNameW(library, path, MAX_PATH);
    return RFile::GetDirectory(RString::FromWideText(reinterpret_cast<const char16_t*>(path)));
}

template <class Function>
Function FindExport(HMODULE library, const char* name) {
    const auto function = reinterpret_cast<Function>(reinterpret_cast<void*>(GetProcAddress(library, name)));
    if (!function) throw RException(RFormat("Varnelle.dll does not export {0}.", name));
    return function;
}

// In a shell "Input filter" is easier to write as input-filter.
bool IsSameWord(RString typed, RString entry) {
    for (RString* const text : {&typed, &entry})
        for (const char16_t character : {u' ', u'-'})
            text->ReplaceChar(character, "");
    return typed.EqualsNoCase(entry);
}

// What the plug-in would show: "250 ms", "1.5 kHz", "-6 dB". A plain number is the value itself, such as 0.25
// s, where the value can be that.
bool Read(const RString& text, RParameterValue& value) {
    if (value.type == RParameterValue::Enumeration) {
        for (const char* const name : value.entries) {
            const RString entry = RString::FromStaticText(name);
            if (IsSameWord(text, entry)) return value.SetText(entry);
        }
        return false;
    }
    if (!value.SetText(text)) return false;
    bool isPlain = value.type == RParameterValue::Float;
    for (int32_t i = 0; i < text.Length(); ++i)
        isPlain &= (text[i] >= u'0' && text[i] <= u'9') || text[i] == u'.' || text[i] == u'-';
    double number = 0;
    if (isPlain && RTextToNumber(text, number) && number >= value.minimum && number <= value.maximum)
        value.Set(number);
    return true;
}

// What the user sees, as an option: "Tap 1 - Left offset" is --tap1-left-offset.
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

RString GetOption(const RPluginParameter& parameter) {
    const bool isGroup = parameter.value.type == RParameterValue::Group;
    return MakeOption(isGroup ? parameter.name : parameter.GetFullName());
}

RString GetRange(const RParameterValue& value) {
    if (value.type == RParameterValue::Group || value.type == RParameterValue::Switch) return "On, Off";
    if (value.entries.empty()) return value.ToText(value.minimum) + " to " + value.ToText(value.maximum);
    RString range;
    for (const char* const entry : value.entries)
        range += (range.IsEmpty() ? RString() : RString(", ")) + RString::FromStaticText(entry);
    return range;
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

// tools/host/options.txt holds the same, for ./run to know it without a host.
void PrintHelp(const RPluginHost& delay) {
    Print("./run [sound] [result.wav] [--option value]...\n");
    Print(
        "Gives a sound its echoes. The sound is a WAV, AIFF, FLAC or MP3 file, or a few notes when there is "
        "none.");
    Print(
        "These are the options, with what they are at first and what they can be. \"tap1-\" may be left "
        "out.\n");
    PrintOption("tempo", "120", "any number of beats a minute");
    for (const RPluginParameter* const parameter : delay.GetDescription().GetShownOrder()) {
        const RParameterValue& value = parameter->value;
        if (value.type == RParameterValue::Group) Print("");
        PrintOption(GetOption(*parameter), value.GetText(), GetRange(value));
    }
}

void Set(RPluginHost& delay, const RString& option, const RString& value) {
    const auto parameters = delay.GetDescription().parameters;
    const auto found = std::find_if(parameters.begin(), parameters.end(), [&](const auto* each) {
        return option.EqualsNoCase(GetOption(*each)) || option.EqualsNoCase(MakeOption(each->name));
    });
    if (found == parameters.end())
        throw RException(RFormat("There is no option --{0}. See ./run --help.", option));
    RPluginParameter& parameter = **found;
    if (!Read(value, parameter.value))
        throw RException(RFormat("--{0} cannot be \"{1}\". See ./run --help.", option, value));
    delay.NotifyParameterChanged(parameter);
    Print(RFormat("{0}: {1}", parameter.GetFullName(), parameter.value.GetText()));
}

WavSound LoadSound(const RString& path) {
    RAudioSample sample;
    RSampleBuffer::LoadFile(sample, path);
    WavSound sound{.channels = {}, .sampleRate = sample.rate};
    for (int32_t channel = 0; channel < sample.GetChannelCount(); ++channel)
        sound.channels.emplace_back(sample.GetChannel(channel),
                                    sample.GetChannel(channel) + sample.GetLength());
    return sound;
}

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

// The echoes of the sound, and of the silence that is added to it.
std::vector<std::vector<float>> Process(RAudioEffectPluginHost& delay, WavSound& sound, double tempo) {
    constexpr int32_t block = 512;
    const size_t length = sound.channels[0].size() + static_cast<size_t>(tailSeconds * sound.sampleRate);
    for (auto& channel : sound.channels)
        channel.resize(length / block * block);
    auto echoes = sound.channels;
    for (size_t start = 0; start < echoes[0].size(); start += block) {
        std::vector<const float*> inputs;
        std::vector<float*> outputs;
        for (size_t channel = 0; channel < echoes.size(); ++channel) {
            inputs.push_back(sound.channels[channel].data() + start);
            outputs.push_back(echoes[channel].data() + start);
        }
        delay.Process({.tempo = tempo}, inputs.data(), outputs.data(), block);
    }
    return echoes;
}

// Ends the sound where it is quiet, or makes it quiet.
void Finish(WavSound& sound) {
    size_t end = 0;
    for (const auto& channel : sound.channels)
        for (size_t frame = end; frame < channel.size(); ++frame)
            if (std::abs(channel[frame]) > quiet) end = frame + 1;
    const auto fade = static_cast<size_t>(fadeSeconds * sound.sampleRate);
    const size_t length = sound.channels[0].size();
    for (auto& channel : sound.channels) {
        for (size_t frame = length - fade; frame < length; ++frame)
            channel[frame] *= static_cast<float>(length - frame) / static_cast<float>(fade);
        channel.resize(end);
    }
}

// A file holds nothing above 1: there the sound would be distorted.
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

// The path as one can type it in this folder, also in a shell that runs this program under Wine.
RString GetTypedPath(const RString& path) {
    return RFile::GetRelativePath(RFile::MakeAbsolutePath(path),
                                  RFile::MakeAbsolutePath(RFile::GetCurrentDirectory()));
}

void Run() {
    const HMODULE library = LoadLibraryW(L"Varnelle.dll");
    if (!library) throw RException("Varnelle.dll cannot be loaded: " + RGetLastErrorText());
    if (!FindExport<bool (*)()>(library, "InitDll")()) throw RException("Varnelle.dll does not start.");
    std::unique_ptr<RAudioEffectPluginHost> delay;
    if (RAudioEffectPluginHost::Load("Delay",
                                     FindExport<RPluginFunction>(library, "RDelayAudioEffectPluginInterface"),
                                     delay) != RAudioEffectPluginHost::Loaded)
        throw RException("Varnelle.dll gives no delay.");

    std::vector<RString> files;
    double tempo = 120;
    const std::vector<RString> arguments = GetArguments();
    for (size_t i = 0; i < arguments.size(); ++i) {
        if (arguments[i].SubString(0, 2) != "--") {
            files.push_back(arguments[i]);
            continue;
        }
        const RString id = arguments[i].SubString(2);
        if (id == "help") return PrintHelp(*delay);
        if (++i == arguments.size()) throw RException(RFormat("--{0} needs a value.", id));
        if (id != "tempo")
            Set(*delay, id, arguments[i]);
        else if (!RTextToNumber(arguments[i], tempo) || !(tempo > 0))
            throw RException(RFormat("The tempo cannot be \"{0}\".", arguments[i]));
    }

    WavSound sound = files.empty() ? MakeSound() : LoadSound(files[0]);
    delay->Prepare(static_cast<int32_t>(sound.channels.size()), sound.sampleRate);
    const auto echoes = Process(*delay, sound, tempo);
    float peak = 0;
    for (size_t channel = 0; channel < echoes.size(); ++channel) {
        for (size_t frame = 0; frame < echoes[channel].size(); ++frame) {
            sound.channels[channel][frame] += echoes[channel][frame];
            peak = std::max(peak, std::abs(echoes[channel][frame]));
        }
    }
    if (!(peak > quiet)) throw RException("The delay gives no echoes.");
    Finish(sound);
    TurnDown(sound);
    const RString result = files.size() > 1 ? files[1] : GetTypedPath(GetFolder(library) + "/echo.wav");
    SaveWavFile(result, sound);
    Print("The sound with its echoes: " + result);

    delay.reset();
    if (!FindExport<bool (*)()>(library, "ExitDll")() || !FreeLibrary(library))
        throw RException("Varnelle.dll does not end.");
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
