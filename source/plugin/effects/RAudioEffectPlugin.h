#pragma once

#include "plugin/effects/RPlugin.h"
#include "plugin/midi/RHostTime.h"

// An effect for sound: Prepare, then blocks for Process; Reset where the sound begins anew.
class RAudioEffectPlugin : public RPlugin {
public:
    int64_t Dispatch(uint64_t command, RTaggedValueBlock& arguments) override;

    // What those who use an effect call: Prepare and Process, each with all parameters as they are now.
    int32_t PrepareWithParameters(int32_t channels, double newSampleRate);
    void ProcessWithParameters(const RHostTime& time, const float* const* inputs, float* const* outputs,
                               int32_t count);

    // Memory for so many channels, and all that depends on the rate. The sound is forgotten. UpdateParameters
    // follows.
    virtual int32_t Prepare(int32_t channels, double newSampleRate) = 0;
    // One block, on the audio thread. The outputs are other buffers than the inputs.
    virtual void Process(const RHostTime& time, const float* const* inputs, float* const* outputs,
                         int32_t count) = 0;
    // Forgets the sound and keeps the memory: it may come between two blocks, on the audio thread too.
    virtual void Reset() = 0;
    // The same where the song begins anew, or a bypass. What the user holds on purpose stays.
    virtual void Restart() { Reset(); }
    // Trades all sound with another instance of the same effect that is prepared alike. Each then gets the
    // settings of the other.
    virtual void SwapSound(RAudioEffectPlugin& other) {
        Reset();
        other.Reset();
    }
    virtual bool IsSilent() = 0;  // nothing more is to be heard

    // The largest since the last call, on the audio thread: 1 - gain, from 0 to 1.
    virtual float TakeGainReduction(int32_t /*channel*/) { return 0; }

    virtual int32_t GetLatency() { return 0; }    // in frames
    virtual int32_t GetTailSize() { return -1; }  // in frames; -1: unknown

    // These come while sound runs, and it goes on. For what the effect itself shows in an editor: every 50 ms
    // while one can see it, and when the plug-in has other settings.
    virtual void RefreshDisplays() {}
    virtual void OnCommand107() {}
    virtual void OnCommand104(int32_t) {}  // for effects that need it
};
