// Plays a sound through the delay of Varnelle.dll, which stands beside this program, and keeps the sound with
// its echoes:
//
//     host [sound.wav] [result.wav] [--parameter value]...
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
#include "plugin/RAudioEffectPluginHost.h"
#include "streams/RFile.h"
#include "values/RNumberText.h"
#include "values/RUnitText.h"

namespace {

constexpr size_t maximalChannelCount = 8;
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

RString RemoveBlanks(RString text) {
    text.ReplaceChar(u' ', "");
    return text;
}

// A plain number is the value itself, such as 0.25 s. One that the value cannot be, and a text with a unit,
// is what the plug-in would show: "250 ms", "1.5 kHz", "-6 dB".
bool Read(const RString& text, RPluginParameter& parameter) {
    if (parameter.type == RPluginParameter::Enumeration) {
        for (const char* const entry : parameter.entries)
            if (RemoveBlanks(text).EqualsNoCase(RemoveBlanks(entry))) return parameter.SetValueText(entry);
        return false;
    }
    bool hasDigits = false;
    bool hasUnit = false;
    for (int32_t i = 0; i < text.Length(); ++i) {
        const bool isDigit = text[i] >= u'0' && text[i] <= u'9';
        hasDigits |= isDigit;
        hasUnit |= !isDigit && text[i] != u'.' && text[i] != u'-';
    }
    double number = 0;
    if (parameter.type == RPluginParameter::Float && !hasUnit && RTextToNumber(text, number) &&
        number >= parameter.minimum && number <= parameter.maximum) {
        parameter.SetValue(number);
        return true;
    }
    return parameter.SetValueText(text) && (hasDigits || parameter.GetValueText().EqualsNoCase(text));
}

void PrintParameters(const RPluginHost& delay) {
    Print(
        "host [sound.wav] [result.wav] [--parameter value]...\n\nThe parameters and what they are at first:");
    for (const RPluginParameter& parameter : delay.GetDescription().parameters) {
        if (parameter.type == RPluginParameter::Group) Print("");
        RString line = "  --" + parameter.id + " \"" + parameter.GetValueText() + "\"";
        while (line.Length() < 36)
            line += " ";
        line += parameter.name;
        for (const char* const entry : parameter.entries)
            line += RString(entry == parameter.entries.front() ? ": " : ", ") + entry;
        Print(line);
    }
    Print("\n  --tempo 120                       of the song, for the synchronization");
}

void Set(RPluginHost& delay, const RString& id, const RString& value) {
    const auto parameters = delay.GetDescription().parameters;
    const auto parameter = std::find_if(parameters.begin(), parameters.end(),
                                        [&](const auto& each) { return each.id.EqualsNoCase(id); });
    if (parameter == parameters.end())
        throw RException(RFormat("There is no parameter {0}. See --help.", id));
    if (!Read(value, *parameter)) throw RException(RFormat("{0} cannot be \"{1}\". See --help.", id, value));
    delay.NotifyParameterChanged(static_cast<int32_t>(parameter - parameters.begin()));
    Print(RFormat("{0}: {1}", parameter->name, parameter->GetValueText()));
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
        if (id == "help") return PrintParameters(*delay);
        if (++i == arguments.size()) throw RException(RFormat("--{0} needs a value.", id));
        if (id != "tempo")
            Set(*delay, id, arguments[i]);
        else if (!RTextToNumber(arguments[i], tempo) || !(tempo > 0))
            throw RException(RFormat("The tempo cannot be \"{0}\".", arguments[i]));
    }

    WavSound sound = files.empty() ? MakeSound() : LoadWavFile(files[0]);
    if (sound.channels.size() > maximalChannelCount)
        throw RException("The delay takes eight channels at most.");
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
