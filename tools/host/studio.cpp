// A small host and its user, controlled by a script: see tools/studio.
#include <windows.h>

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <functional>
#include <future>
#include <iostream>
#include <iterator>
#include <map>
#include <memory>
#include <sstream>
#include <string>
#include <thread>

#include "PluginLibrary.h"
#include "PluginTrack.h"
#include "UserInput.h"
#include "WavFile.h"
#include "foundation/RThrow.h"

namespace {

void Print(const RString& text) {
    std::puts(text.ConvertToUTF8().c_str());
    std::fflush(stdout);
}

// Reads the words of a line, from left to right.
class Words {
public:
    explicit Words(const std::string& line) : stream(line) {}

    template <class Value = std::string>
    Value Next(const char* what) {
        Value value{};
        if (!(stream >> value)) RThrow("{0} is missing.", RString::FromUTF8(what));
        return value;
    }
    template <class Value>
    Value NextOr(Value otherwise) {
        Value value{};
        return stream >> value ? value : otherwise;
    }
    std::string Rest() {
        std::string rest;
        std::getline(stream >> std::ws, rest);
        return rest;
    }

private:
    std::istringstream stream;
};

// --- The host: on the GUI thread -------------------------------------------------------------------------

struct Track {
    std::string name;
    std::string format;
    int32_t left;  // of its editor on the screen
    std::unique_ptr<PluginHost> plugin;
    std::unique_ptr<PluginTrack> player;
};

class Studio {
public:
    bool Do(const std::string& command, Words& words);  // returns false if this is no command for the host

private:
    std::unique_ptr<PluginHost> Open(const std::string& format) const;
    void AddTrack(Words& words);
    void Delete(Track& track);
    void End();
    static void OpenEditor(Track& track);
    static void ToggleEditor(Track& track);
    static void Save(Track& track, const std::string& path);
    static void Load(Track& track, const std::string& path);
    static void Set(Track& track, Words& words);
    static void List(Track& track, const std::string& part);
    static void PlayMIDI(Track& track, Words& words);
    void Bounce(Track& track, Words& words) const;

    const PluginLibrary library{L"Varnelle.dll"};
    std::map<std::string, Track> tracks;
};

std::unique_ptr<PluginHost> Studio::Open(const std::string& format) const {
    if (format == "vst2") return library.OpenVst2();
    if (format == "vst3") return library.OpenVst3();
    throw RException("A plug-in is vst2 or vst3.");
}

void Studio::AddTrack(Words& words) {
    const auto name = words.Next("The track's name");
    if (tracks.contains(name)) throw RException("There is a track with this name.");
    const auto format = words.Next("vst2 or vst3");
    const bool isLeftTaken =
        std::any_of(tracks.begin(), tracks.end(), [](const auto& each) { return each.second.left == 0; });
    Track track{.name = name,
                .format = format,
                .left = isLeftTaken ? 960 : 0,
                .plugin = Open(format),
                .player = nullptr};
    const WavSound sound = LoadStereoSound(RString::FromUTF8(words.Next("A sound")));
    track.player = std::make_unique<PluginTrack>(*track.plugin, sound);
    OpenEditor(track);
    tracks[name] = std::move(track);
}

void Studio::Delete(Track& track) {
    track.player.reset();
    for (const std::string& fault : track.plugin->faults)
        Print("Against the rules: " + RString::FromUTF8(fault));
    tracks.erase(std::string(track.name));
}

void Studio::End() {
    while (!tracks.empty())
        Delete(tracks.begin()->second);
}

void Studio::OpenEditor(Track& track) {
    track.player->OpenEditor({track.name.begin(), track.name.end()}, track.left);
}

void Studio::ToggleEditor(Track& track) {
    track.player->IsEditorOpen() ? track.player->CloseEditor() : OpenEditor(track);
}

void Studio::Save(Track& track, const std::string& path) {
    const std::string state = track.plugin->SaveState();
    std::ofstream(path, std::ios::binary) << state;
    Print(RFormat("{0} bytes", state.size()));
}

void Studio::Load(Track& track, const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    const std::string state{std::istreambuf_iterator<char>(file), {}};
    if (!track.plugin->LoadState(state)) throw RException("The plug-in refuses this.");
}

void Studio::Set(Track& track, Words& words) {
    const auto value = words.Next<double>("A value from 0 to 1");
    const RString name = RString::FromUTF8(words.Rest());
    for (int32_t index = 0; index < track.plugin->GetParameterCount(); ++index) {
        if (!track.plugin->GetParameterName(index).EqualsNoCase(name)) continue;
        track.player->BetweenBlocks([&] { track.plugin->SetParameter(index, value); });
        return Print(track.plugin->GetParameterText(index));
    }
    RThrow("There is no parameter {0}.", name);
}

void Studio::List(Track& track, const std::string& part) {
    for (int32_t index = 0; index < track.plugin->GetParameterCount(); ++index) {
        const RString name = track.plugin->GetParameterName(index);
        if (name.FindNoCase(RString::FromUTF8(part)) < 0) continue;
        Print(RFormat("{0}: {1} ({2})", name, track.plugin->GetParameterText(index),
                      track.plugin->GetParameter(index)));
    }
}

void Studio::PlayMIDI(Track& track, Words& words) {
    PluginHost::MIDIMessage message{.frame = 0, .bytes = {}};
    for (uint8_t& byte : message.bytes)
        byte = static_cast<uint8_t>(words.Next<int>("A byte"));
    track.player->BetweenBlocks([&] { track.plugin->PlayMIDI(message); });
}

// Renders with a second instance while the first one goes on playing, as some hosts do.
void Studio::Bounce(Track& track, Words& words) const {
    WavSound sound = LoadStereoSound(RString::FromUTF8(words.Next("A sound")));
    const auto path = words.Next("The result's name");
    const auto block = words.NextOr<size_t>(512);
    const auto renderer = Open(track.format);
    renderer->song = track.plugin->song;
    renderer->song.position = 0;
    renderer->isRendering = true;
    if (!renderer->LoadState(track.plugin->SaveState())) throw RException("The plug-in refuses its state.");
    renderer->Start(sound.sampleRate, static_cast<int32_t>(block));
    for (size_t start = 0; start < sound.channels[0].size(); start += block) {
        const std::vector<float*> channels{&sound.channels[0][start], &sound.channels[1][start]};
        const size_t frames = std::min(block, sound.channels[0].size() - start);
        renderer->Process(channels, channels, static_cast<int32_t>(frames));
    }
    renderer->Stop();
    SaveWavFile(RString::FromUTF8(path), sound);
}

bool Studio::Do(const std::string& command, Words& words) {
    if (command == "track") return AddTrack(words), true;
    if (command == "end") return End(), true;
    using Action = std::function<void(Track&)>;
    const std::map<std::string, Action> actions = {
        {"delete", [&](Track& track) { Delete(track); }},
        {"editor", [](Track& track) { ToggleEditor(track); }},
        {"save", [&](Track& track) { Save(track, words.Next("A file")); }},
        {"load", [&](Track& track) { Load(track, words.Next("A file")); }},
        {"set", [&](Track& track) { Set(track, words); }},
        {"list", [&](Track& track) { List(track, words.Rest()); }},
        {"midi", [&](Track& track) { PlayMIDI(track, words); }},
        {"tempo", [&](Track& track) { track.plugin->song.tempo = words.Next<double>("Beats"); }},
        {"record", [&](Track& track) { track.player->StartSong(true); }},
        {"keep",
         [&](Track& track) {
             SaveWavFile(RString::FromUTF8(words.Next("A file")), track.player->TakeRecording());
         }},
        {"bounce", [&](Track& track) { Bounce(track, words); }},
    };
    const auto action = actions.find(command);
    if (action == actions.end()) return false;
    const auto name = words.Next("The track's name");
    const auto track = tracks.find(name);
    if (track == tracks.end()) RThrow("There is no track {0}.", RString::FromUTF8(name));
    action->second(track->second);
    return true;
}

// --- The user: on a thread of his own, so that he can act while a menu is open ----------------------------

// Waits as long as a hand needs, so that windows receive each step of the mouse.
void Pause(int32_t milliseconds = 60) {
    Sleep(static_cast<DWORD>(milliseconds));
}

void MoveTo(Words& words) {
    const auto x = words.Next<int32_t>("A place");
    UserInput::Move(x, words.Next<int32_t>("A place"));
    Pause();
}

void Click(UserInput::Button button = UserInput::Button::Left) {
    UserInput::Press(button);
    Pause(30);
    UserInput::Release(button);
    Pause(30);
}

// Moves relative to the current pointer position in each step, because knobs move the pointer back while they
// are turned.
void Drag(Words& words) {
    MoveTo(words);
    const auto x = words.Next<int32_t>("How far to the right"), y = words.Next<int32_t>("How far down");
    constexpr int32_t steps = 10;
    UserInput::Press();
    for (int32_t step = 0; step < steps; ++step) {
        UserInput::MoveBy(x * (step + 1) / steps - x * step / steps,
                          y * (step + 1) / steps - y * step / steps);
        Pause(20);
    }
    UserInput::Release();
}

bool Act(const std::string& command, Words& words) {
    using enum UserInput::Button;
    const std::map<std::string, std::function<void()>> actions = {
        {"move", [&] { MoveTo(words); }},
        {"click", [&] { MoveTo(words), Click(); }},
        {"double", [&] { MoveTo(words), Click(), Click(); }},
        {"right", [&] { MoveTo(words), Click(Right); }},
        {"drag", [&] { Drag(words); }},
        {"press", [&] { MoveTo(words), UserInput::Press(); }},
        {"release", [&] { UserInput::Release(); }},
        {"wheel", [&] { MoveTo(words), UserInput::TurnWheel(words.Next<int32_t>("How far")); }},
        {"type", [&] { UserInput::Type(RString::FromUTF8(words.Rest())); }},
        {"key", [&] { UserInput::PressKey(words.Next("A key")); }},
        {"hold", [&] { UserInput::HoldKey(words.Next("A key"), true); }},
        {"let", [&] { UserInput::HoldKey(words.Next("A key"), false); }},
        {"wait", [&] { Pause(static_cast<int32_t>(1000 * words.Next<double>("Seconds"))); }},
        {"look", [&] { UserInput::SaveScreen(RString::FromUTF8(words.Next("A picture"))); }},
    };
    const auto action = actions.find(command);
    if (action == actions.end()) return false;
    action->second();
    Pause();
    return true;
}

// --- The script ------------------------------------------------------------------------------------------

struct Line {
    const std::string& command;
    Words& words;
    bool isKnown;
    std::promise<void> done = {};
};

// Returns what the action returns: whether it knows the command. Prints an exception and returns true.
bool Try(const std::function<bool()>& action) {
    try {
        return action();
    } catch (const RException& exception) {
        Print("! " + exception.GetMessageText());
        return true;
    }
}

constexpr UINT doLine = WM_APP;

// Runs a command for the host when a timer fires. Windows sends timers after all pending input, so the user's
// previous actions are handled by then. The message loops of menus and dialogs dispatch timers, too.
LRESULT CALLBACK HandleLine(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == doLine) SetTimer(window, wParam, USER_TIMER_MINIMUM, nullptr);
    if (message != WM_TIMER) return DefWindowProcW(window, message, wParam, lParam);
    KillTimer(window, wParam);
    auto& line = *reinterpret_cast<Line*>(wParam);
    auto& studio = *reinterpret_cast<Studio*>(GetWindowLongPtrW(window, GWLP_USERDATA));
    line.isKnown = Try([&] { return studio.Do(line.command, line.words); });
    line.done.set_value();
    return 0;
}

void LetHostDo(HWND studio, Line& line) {
    const std::future<void> done = line.done.get_future();
    PostMessageW(studio, doLine, reinterpret_cast<WPARAM>(&line), 0);
    done.wait();
}

void Play(HWND studio) {
    std::string text;
    while (std::getline(std::cin, text)) {
        Words words(text);
        const auto command = words.NextOr<std::string>("#");
        if (command[0] == '#') continue;
        Line line{command, words, Try([&] { return Act(command, words); })};
        if (!line.isKnown) LetHostDo(studio, line);
        if (!line.isKnown) Print("! There is no command " + RString::FromUTF8(command) + ".");
    }
    // Deletes all tracks first, because an open dialog would keep the message loop from ending.
    text = "end";
    Words none(text);
    Line end{text, none, false};
    LetHostDo(studio, end);
    PostMessageW(studio, WM_CLOSE, 0, 0);
}

}  // namespace

int main() {
    Studio studio;
    const HWND window =
        CreateWindowW(L"Static", nullptr, 0, 0, 0, 0, 0, HWND_MESSAGE, nullptr, nullptr, nullptr);
    SetWindowLongPtrW(window, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(&studio));
    SetWindowLongPtrW(window, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(HandleLine));
    const std::jthread player([window] { Play(window); });
    MSG message;
    while (IsWindow(window) && GetMessageW(&message, nullptr, 0, 0) > 0) {
        TranslateMessage(&message);
        DispatchMessageW(&message);
    }
    return 0;
}
