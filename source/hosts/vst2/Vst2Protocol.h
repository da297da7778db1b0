#pragma once

#include <cstddef>
#include <cstdint>

// The parts of the VST 2.4 protocol on 64-bit systems that this plug-in and its test host use. The host and
// the plug-in share these records in memory, so their sizes and offsets are fixed.
namespace Vst2 {

struct AEffect;

// The type of the functions through which the host and the plug-in send each other requests. The meaning of
// the arguments depends on the opcode.
using RequestFunction = intptr_t (*)(AEffect* effect, int32_t opcode, int32_t index, intptr_t value,
                                     void* pointer, float option);
using ProcessFunction = void (*)(AEffect* effect, float** inputs, float** outputs, int32_t frames);

// Packs four characters into one number, with the first one in the highest byte.
constexpr int32_t PackCharacters(const char (&text)[5]) {
    return text[0] << 24 | text[1] << 16 | text[2] << 8 | text[3];
}

// The record through which a host uses a plug-in.
struct AEffect {
    int32_t magic = 0;
    RequestFunction dispatcher = nullptr;
    ProcessFunction process = nullptr;  // adds to the outputs; for the oldest hosts
    void (*setParameter)(AEffect* effect, int32_t index, float value) = nullptr;
    float (*getParameter)(AEffect* effect, int32_t index) = nullptr;
    int32_t numPrograms = 0;
    int32_t numParams = 0;
    int32_t numInputs = 0;
    int32_t numOutputs = 0;
    int32_t flags = 0;  // of EffectFlag
    intptr_t reservedForHost[2] = {};
    int32_t initialDelay = 0;  // the latency in frames
    int32_t realQualities = 0;
    int32_t offQualities = 0;
    float ioRatio = 0;
    void* object = nullptr;  // for the plug-in's own use
    void* user = {};         // for the host's own use
    int32_t uniqueID = 0;
    int32_t version = 0;
    ProcessFunction processReplacing = nullptr;
    void (*processDoubleReplacing)(AEffect* effect, double** inputs, double** outputs,
                                   int32_t frames) = nullptr;
    uint8_t reserved[56] = {};
};
static_assert(sizeof(AEffect) == 192);
static_assert(offsetof(AEffect, dispatcher) == 8 && offsetof(AEffect, getParameter) == 32);
static_assert(offsetof(AEffect, numPrograms) == 40 && offsetof(AEffect, flags) == 56);
static_assert(offsetof(AEffect, initialDelay) == 80 && offsetof(AEffect, ioRatio) == 92);
static_assert(offsetof(AEffect, object) == 96 && offsetof(AEffect, uniqueID) == 112);
static_assert(offsetof(AEffect, processReplacing) == 120 && offsetof(AEffect, reserved) == 136);

constexpr int32_t effectMagic = PackCharacters("VstP");

enum EffectFlag : int32_t {
    HasEditor = 1,
    CanReplace = 16,
    ProgramsAreChunks = 32,
    IsSynth = 256,
};

// Requests of the host to the plug-in. The comments list the arguments in use.
enum EffectOpcode : int32_t {
    effOpen = 0,
    effClose = 1,
    effSetProgram = 2,
    effGetProgram = 3,
    effSetProgramName = 4,
    effGetProgramName = 5,            // pointer: text
    effGetParamLabel = 6,             // index; pointer: text
    effGetParamDisplay = 7,           // index; pointer: text
    effGetParamName = 8,              // index; pointer: text
    effSetSampleRate = 10,            // option
    effSetBlockSize = 11,             // value
    effMainsChanged = 12,             // value: 1 before processing starts, 0 after it has ended
    effEditGetRect = 13,              // pointer: receives the address of an EditorRect
    effEditOpen = 14,                 // pointer: the host's window
    effEditClose = 15,                //
    effEditIdle = 19,                 //
    effIdentify = 22,                 //
    effGetChunk = 23,                 // index: 1 for a preset; pointer: receives the address of the bytes
    effSetChunk = 24,                 // index: 1 for a preset; value: size; pointer: bytes
    effProcessEvents = 25,            // pointer: EventBlock
    effCanBeAutomated = 26,           // index
    effGetInputProperties = 33,       // index; pointer: PinProperties
    effGetOutputProperties = 34,      // index; pointer: PinProperties
    effGetPlugCategory = 35,          //
    effSetSpeakerArrangement = 42,    // value and pointer: SpeakerArrangement of inputs and outputs
    effGetEffectName = 45,            // pointer: text
    effGetVendorString = 47,          // pointer: text
    effGetProductString = 48,         // pointer: text
    effGetVendorVersion = 49,         //
    effCanDo = 51,                    // pointer: text
    effGetTailSize = 52,              //
    effGetVstVersion = 58,            //
    effEditKeyDown = 59,              // index: character; value: virtual key
    effEditKeyUp = 60,                // likewise
    effGetCurrentMidiProgram = 63,    //
    effGetSpeakerArrangement = 69,    // value and pointer: receive the addresses of two SpeakerArrangement
    effSetTotalSampleToProcess = 73,  // value: frames of the file that is rendered next; returns them
};

// Requests of the plug-in to the host.
enum HostOpcode : int32_t {
    audioMasterAutomate = 0,       // index; option: the new value
    audioMasterVersion = 1,        //
    audioMasterWantMidi = 6,       // value: 1
    audioMasterGetTime = 7,        // value: flags of the wanted fields; returns the address of a SongTime
    audioMasterProcessEvents = 8,  // pointer: EventBlock
    audioMasterIOChanged = 13,     //
    audioMasterSizeWindow = 15,    // index: width; value: height; returns 0 if the host can't do that
    audioMasterGetCurrentProcessLevel = 23,  // returns what the calling thread does: see ProcessLevel
    audioMasterUpdateDisplay = 42,           // the host refreshes its display, and asks the user to save
    audioMasterBeginEdit = 43,               // index
    audioMasterEndEdit = 44,                 // index
};

// The answers to audioMasterGetCurrentProcessLevel, if a host supports it.
enum ProcessLevel : int32_t { Offline = 4 };

// In pixels.
struct EditorRect {
    int16_t top = 0;
    int16_t left = 0;
    int16_t bottom = 0;
    int16_t right = 0;
};
static_assert(sizeof(EditorRect) == 8);

// The host's transport state. Positions are in quarter notes.
struct SongTime {
    double frame = 0;
    double sampleRate = 0;
    double nanoseconds = 0;
    double position = 0;
    double tempo = 0;
    double barStart = 0;
    double cycleStart = 0;
    double cycleEnd = 0;
    int32_t signatureNumerator = 0;
    int32_t signatureDenominator = 0;
    int32_t filmOffset = 0;
    int32_t filmRate = 0;
    int32_t framesToClock = 0;
    int32_t flags = 0;

    enum Flag : int32_t {
        HasChanged = 1,
        IsPlaying = 2,
        IsCycling = 4,
        IsWritingAutomation = 64,
        IsReadingAutomation = 128,
        HasPosition = 512,
        HasTempo = 1024,
        HasBarStart = 2048,
        HasCycle = 4096,
        HasSignature = 8192,
    };
};
static_assert(sizeof(SongTime) == 88);
static_assert(offsetof(SongTime, position) == 24 && offsetof(SongTime, tempo) == 32);
static_assert(offsetof(SongTime, cycleEnd) == 56 && offsetof(SongTime, signatureNumerator) == 64);
static_assert(offsetof(SongTime, flags) == 84);

struct MidiEvent {
    static constexpr int32_t midiType = 1;  // events of other types share the first three fields only

    int32_t type = 0;
    int32_t byteSize = 0;
    int32_t frame = 0;
    int32_t flags = 0;
    int32_t noteLength = 0;
    int32_t noteOffset = 0;
    uint8_t message[4] = {};
    int8_t detune = 0;
    uint8_t noteOffVelocity = 0;
    uint8_t reserved[2] = {};
};
static_assert(sizeof(MidiEvent) == 32 && offsetof(MidiEvent, message) == 24);

// A list of events. The array contains `count` pointers, whatever its declared length.
struct EventBlock {
    int32_t count;
    intptr_t reserved;
    MidiEvent* events[2];
};
static_assert(sizeof(EventBlock) == 32 && offsetof(EventBlock, events) == 16);

struct PinProperties {
    char label[64];
    int32_t flags;
    int32_t arrangement;  // of ArrangementType
    char shortLabel[8];
    uint8_t reserved[48];

    enum Flag : int32_t { IsActive = 1, IsFirstOfPair = 2, UsesArrangement = 4 };
};
static_assert(sizeof(PinProperties) == 128 && offsetof(PinProperties, flags) == 64);
static_assert(offsetof(PinProperties, shortLabel) == 72);

enum ArrangementType : int32_t { Mono = 0, Stereo = 1, EightChannelMusic = 25 };

// Followed by eight descriptions of speakers, which aren't needed here.
struct SpeakerArrangement {
    int32_t type;
    int32_t channelCount;
};

}  // namespace Vst2
