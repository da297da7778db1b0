#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/texts/RString.h"

// A test host with one plug-in, which calls it as real hosts do, strictly by the rules of the format. This
// base class has what both formats can do. Violations of the rules by the plug-in are collected in `faults`.
class PluginHost {
public:
    virtual ~PluginHost() = default;

    virtual RString GetName() = 0;
    virtual int32_t GetInputCount() = 0;  // channels, side-chains included
    virtual int32_t GetOutputCount() = 0;
    virtual int32_t GetLatency() = 0;
    virtual double GetTailSeconds() = 0;  // infinite when the sound may go on for ever

    // Values are from 0 to 1. A change takes effect at this frame of the next block.
    virtual int32_t GetParameterCount() = 0;
    virtual RString GetParameterName(int32_t index) = 0;
    virtual RString GetParameterText(int32_t index) = 0;
    virtual double GetParameter(int32_t index) = 0;
    virtual void SetParameter(int32_t index, double value, int32_t frame = 0) = 0;

    virtual std::string SaveState() = 0;
    virtual bool LoadState(std::string_view state) = 0;

    // Call Process between Start and Stop. Channels that are missing in a list are not connected.
    bool isRendering = false;  // to a file; Start tells the plug-in
    virtual void Start(double sampleRate, int32_t maximalFrames) = 0;
    virtual void Process(const std::vector<float*>& inputs, const std::vector<float*>& outputs,
                         int32_t frames) = 0;
    virtual void Stop() = 0;

    struct MIDIMessage {
        int32_t frame;
        std::array<uint8_t, 3> bytes;
        friend bool operator==(const MIDIMessage&, const MIDIMessage&) = default;
    };
    void PlayMIDI(const MIDIMessage& message) { midiToPlay.push_back(message); }  // with the next block

    // The editor opens in a window of the host: a native window, or what an offscreen window system takes as
    // one.
    struct Size {
        int32_t width = 0;
        int32_t height = 0;
        friend bool operator==(const Size&, const Size&) = default;
    };
    virtual Size GetEditorSize() = 0;
    virtual bool OpenEditor(void* window) = 0;
    virtual void CloseEditor() = 0;
    // The user resizes the host's window. Returns the nearest size that the editor can have.
    virtual Size ResizeEditor(Size /*wanted*/) { return GetEditorSize(); }
    // Passes on a key of the host, with its VST key code, or 0. Returns true if the editor used it.
    virtual bool PressKey(char16_t character, int32_t virtualKey, bool isDown = true) = 0;
    std::function<bool(Size)> onEditorSize;  // the editor asks for a size; return false to refuse

    struct Song {
        double tempo = 120;
        double position = 0;  // in quarter notes
        int32_t signatureNumerator = 4;
        int32_t signatureDenominator = 4;
        bool isPlaying = true;
    } song;

    // What the plug-in has reported to the host.
    struct Edit {
        int32_t parameter;
        double value;
        friend bool operator==(const Edit&, const Edit&) = default;
    };
    std::vector<Edit> edits;
    std::function<void(const Edit&)> onEdit;  // some hosts react within the call
    std::vector<int32_t> held;                // parameters that the user is editing
    int32_t finishedEdits = 0;
    int32_t saveRequests = 0;  // for changes of settings that are not parameters
    std::function<void()> onSaveRequest;
    std::function<void()> onLatencyChange;
    std::vector<MIDIMessage> playedMIDI;
    int32_t latencyChanges = 0;
    std::vector<std::string> faults;

protected:
    void BeginEdit(int32_t parameter) {
        if (std::find(held.begin(), held.end(), parameter) != held.end())
            faults.push_back("an edit begins twice");
        held.push_back(parameter);
    }
    void EndEdit(int32_t parameter) {
        if (std::erase(held, parameter) != 1) faults.push_back("an edit ends that has not begun");
        ++finishedEdits;
    }
    void RequestSave() {
        ++saveRequests;
        if (onSaveRequest) onSaveRequest();
    }

    void Advance(int32_t frames, double sampleRate) {
        if (song.isPlaying) song.position += frames * song.tempo / (sampleRate * 60);
    }

    std::vector<MIDIMessage> midiToPlay;
};
