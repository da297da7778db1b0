#pragma once

#include <cstdint>

#include "foundation/RTaggedValue.h"

// How an effect and its host talk, in numbers that both sides keep. Each kind of effect is one exported
// function; a call names the effect, a command and up to four values:
//
//     RTaggedValueBlock arguments{channelCount, &sampleRate};
//     int64_t answer = function(effect, RPluginCommand::Prepare, &arguments);
//
// A call without an effect makes one. RAudioEffectPluginHost does all this for a host.
using RPluginFunction = int64_t (*)(void* effect, uint64_t command, RTaggedValueBlock* arguments);

// The way back, which the effect gets with SetHost. The last value is 0.
using RPluginHostFunction = int64_t (*)(void* host, uint64_t command, RTaggedValueBlock* arguments, int64_t);

static_assert(sizeof(RTaggedValueBlock) == 4 * 16);  // {int32 kind, 8 bytes} each

// To the effect: the values, and what it answers where that is not 0. Other commands answer -1.
namespace RPluginCommand {
enum : uint64_t {
    SetHost = 0,           // host object, RPluginHostFunction: the effect
    Delete = 1,            // waits for the block that is being processed
    GetDescription = 2,    // RPluginDescription*, which lives as long as the effect
    HostCommand3 = 3,      // after loading
    ParameterChanged = 4,  // index, or -1 for all: the next block follows it
    ShowEditorArea = 5,    // where the effect may place controls of its own
    HideEditorArea = 6,    // the same place
    GetEffect = 7,         // the effect
    SaveParameters = 11,   // RXMLItem*
    LoadParameters = 12,   // RXMLItem*
    HostCommand13 = 13,
    HostCommand14 = 14,        // a value: -1
    RandomizeParameters = 15,  // double*, the amount: 1 for new values, less for a change of the old ones
    HostCommand20 = 20,        // two values: -1

    // Of effects for sound.
    Prepare = 100,          // channel count, double* sample rate: forgets all sound
    Process = 101,          // const RHostTime*, float* const* inputs, float* const* outputs, frame count
    IsSilent = 102,         // 1 when the effect has nothing left to say
    GetLatency = 103,       // in frames
    Command104 = 104,       // a value
    GetTailSize = 105,      // in frames; -1: unknown
    RefreshDisplays = 106,  // every 50 ms while an editor shows the effect
    Command107 = 107,       // in an editor, when the plug-in has other settings
};
}

// To the host: 0, or -1 for others. The effect may hold its lock meanwhile, so the host notes what it hears
// and acts on it later.
namespace RPluginHostCommand {
enum : uint64_t {
    Command0 = 0,       // a value: what the host answers
    StatesChanged = 2,  // several parameters changed
    ValueChanged = 3,   // index
};
}
