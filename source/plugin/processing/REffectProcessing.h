#pragma once

#include <cstdint>

// The processing inside a plug-in: the effect, with everything that belongs to its sound. Called on the
// audio thread, with the gate and the data lock held. RChannelLayout describes the tables of channels.
class REffectProcessing {
public:
    // Moves parameters, as modulators do. Called before each step, and where an event or a jump of the song
    // falls within a step. The positions of the steps don't depend on the block length. Returns the length of
    // the step in frames; 0: nothing moves, and the next block asks again.
    virtual int32_t BeginStep() { return 0; }
    // While a parameter glides, longer blocks are split into steps of this length.
    virtual int32_t GetGlideStep() { return 256; }
    // Processes the next frames. The outputs contain silence, and are never the same buffers as the inputs.
    // All buffers stay valid until CompleteOutputs, and the frames of the next call follow directly after
    // these, so the sound may be computed later than the parameters move.
    virtual void Process(const float* const* inputs, float* const* outputs, int32_t frames) = 0;
    // Finishes all outputs. Called after 1,024 frames of the host at the latest.
    virtual void CompleteOutputs() {}
    // Called when a parameter is about to change at the next frame. Computes the sound up to there that
    // depends on the parameter and has been left for later. `part` is the soundPart of its adapter.
    virtual void PlayUntilNow(int32_t /*part*/) {}
    // Processes a channel that bypasses the effect: it has the same delay as the others, and gets their phase
    // here. `channel` counts only these channels, from 0.
    virtual void ProcessBypassed(int32_t /*channel*/, float* /*samples*/, int32_t /*frames*/) {}

    // Clears all sound. With `keepsFrozen`, as after a bypass, sound that the user has frozen stays.
    virtual void ResetSound(bool /*keepsFrozen*/) {}
    // Restarts whatever moves parameters, so that two renders are identical. Only when the host starts anew.
    virtual void RestartModulation() {}
    // Louder output is clipped, but only after oversampling. Below 0: no clipping.
    virtual float GetClipLevel() const { return -1; }

protected:
    ~REffectProcessing() = default;
};
