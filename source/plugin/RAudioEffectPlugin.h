#pragma once

#include "plugin/RHostTime.h"
#include "plugin/RPlugin.h"

// An effect for sound.
class RAudioEffectPlugin : public RPlugin {
public:
    int64_t Dispatch(uint64_t command, RTaggedValueBlock& arguments) override;

    // For new sound of this kind. The parameters are computed anew right after it.
    virtual int32_t Prepare(int32_t channels, double newSampleRate) = 0;
    // One block, on the audio thread. The outputs are other buffers than the inputs.
    virtual void Process(const RHostTime& time, const float* const* inputs, float* const* outputs,
                         int32_t count) = 0;
    virtual int32_t GetTailLevel() = 0;  // 1 when nothing more is to be heard, else 0

    virtual int32_t GetLatency() { return 0; }    // in frames
    virtual int32_t GetTailSize() { return -1; }  // in frames; -1: unknown

    // The three come while sound runs, also regularly while an editor is open.
    virtual void Reset() {}
    virtual void OnCommand104(int32_t) {}
    virtual void OnCommand107() {}
};
