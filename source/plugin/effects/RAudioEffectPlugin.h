#pragma once

#include "plugin/effects/RPlugin.h"
#include "plugin/midi/RHostTime.h"

// An audio effect: call Prepare, then Process for each block, and Reset where the sound starts anew.
class RAudioEffectPlugin : public RPlugin {
public:
    int64_t Dispatch(uint64_t command, RTaggedValueBlock& arguments) override;

    // For users of an effect: Prepare and Process, with everything that depends on parameters up to date.
    int32_t PrepareWithParameters(int32_t channels, double newSampleRate);
    void ProcessWithParameters(const RHostTime& time, const float* const* inputs, float* const* outputs,
                               int32_t count);

    // Allocates memory for the channels and computes whatever depends on the sample rate. Clears all sound.
    // The caller then calls UpdateParameters.
    virtual int32_t Prepare(int32_t channels, double newSampleRate) = 0;
    // Processes one block, on the audio thread. The outputs are never the same buffers as the inputs.
    virtual void Process(const RHostTime& time, const float* const* inputs, float* const* outputs,
                         int32_t count) = 0;
    // Clears all sound but keeps the memory. Called between two blocks, also on the audio thread. With
    // `keepsFrozen`, as after a bypass, sound that the user has frozen stays.
    virtual void Reset(bool keepsFrozen) = 0;
    virtual bool IsSilent() = 0;  // true if no more sound will follow

    // Returns the largest gain reduction since the last call, as 1 - gain, from 0 to 1. On the audio thread.
    virtual float TakeGainReduction(int32_t /*channel*/) { return 0; }

    virtual int32_t GetLatency() { return 0; }    // in frames
    virtual int32_t GetTailSize() { return -1; }  // in frames; -1: unknown

    // For what the effect itself shows in an editor, while sound keeps running. RefreshDisplays is called
    // every 50 ms while it is visible, and OnCommand107 when the plug-in's settings have changed.
    virtual void RefreshDisplays() {}
    virtual void OnCommand107() {}
    virtual void OnCommand104(int32_t) {}  // for effects that need it
};
