#pragma once

#include <cstdint>

#include "foundation/RTaggedValue.h"

// The interface between an effect and its host. Both sides rely on the command numbers, so these never
// change. Each kind of effect is one exported function. It gets the effect, a command and up to four values:
//
//     RTaggedValueBlock arguments{channelCount, &sampleRate};
//     int64_t answer = function(effect, RPluginCommand::Prepare, &arguments);
//
// A call without an effect creates one. RAudioEffectPluginHost does all this for a host.
using RPluginFunction = int64_t (*)(void* effect, uint64_t command, RTaggedValueBlock* arguments);

// The function through which the effect calls its host. SetHost passes it. The last argument is always 0.
using RPluginHostFunction = int64_t (*)(void* host, uint64_t command, RTaggedValueBlock* arguments, int64_t);

static_assert(sizeof(RTaggedValueBlock) == 4 * 16);  // {int32 kind, 8 bytes} each

// Commands to the effect: the arguments, and the answer if it is not 0. Unknown commands return -1.
namespace RPluginCommand {
enum : uint64_t {
    SetHost = 0,           // host object, RPluginHostFunction; returns the effect
    Delete = 1,            // waits for the block that is being processed
    GetDescription = 2,    // returns RPluginDescription*, valid as long as the effect
    HostCommand3 = 3,      // after loading
    ParameterChanged = 4,  // index, or -1 for all; takes effect with the next block
    ShowEditorArea = 5,    // the area for the effect's own controls
    HideEditorArea = 6,    // the same area
    GetEffect = 7,         // returns the effect
    SaveParameters = 11,   // RXMLItem*
    LoadParameters = 12,   // RXMLItem*
    HostCommand13 = 13,
    HostCommand14 = 14,        // a value; returns -1
    RandomizeParameters = 15,  // double*, the amount: 1 for new values, less for a change of the old ones
    HostCommand20 = 20,        // two values; returns -1

    // For audio effects only.
    Prepare = 100,          // channel count, double* sample rate: clears all sound
    Process = 101,          // const RHostTime*, float* const* inputs, float* const* outputs, frame count
    IsSilent = 102,         // returns 1 if no more sound will follow
    GetLatency = 103,       // returns frames
    Command104 = 104,       // a value
    GetTailSize = 105,      // returns frames; -1: unknown
    RefreshDisplays = 106,  // every 50 ms while an editor shows the effect
    Command107 = 107,       // when the plug-in's settings have changed, while an editor shows the effect
};
}

// Calls to the host, which return 0, or -1 if they are unknown. The effect may hold its lock during the call,
// so the host only takes note and acts on it later.
namespace RPluginHostCommand {
enum : uint64_t {
    Command0 = 0,       // a value; returns the host's answer
    StatesChanged = 2,  // several parameters changed
    ValueChanged = 3,   // index
};
}
