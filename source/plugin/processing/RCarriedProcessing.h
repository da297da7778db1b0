#pragma once

#include <cstdint>

// What the plug-in carries: the effect, with all that belongs to its sound. It is called on the audio thread,
// with the gate and the data lock held. Tables of channels are laid out as RChannelLayout says.
class RCarriedProcessing {
public:
    // What moves parameters besides the host does so here, in steps whose places don't depend on the length
    // of the blocks: before each step, and where something happens within it or the song jumps. Gives the
    // length of a step in frames; 0: nothing moves, and the next block asks again.
    virtual int32_t BeginStep() { return 0; }
    // While a parameter glides, longer blocks are cut into such steps.
    virtual int32_t GetGlideStep() { return 256; }
    // The next frames. The outputs are silent before, and other buffers than the inputs. Both stay until
    // CompleteOutputs, and the frames of the next call follow right behind these: so the sound may be
    // computed later than parameters move.
    virtual void Process(const float* const* inputs, float* const* outputs, int32_t frames) = 0;
    // At the latest after 1,024 frames of the host.
    virtual void CompleteOutputs() {}
    // A parameter is about to change, at the frame that is processed next. What has not been computed up to
    // there, and depends on it, is computed now. The part is that of its adapter.
    virtual void PlayUntilNow(int32_t /*part*/) {}
    // A channel that is not processed. It is as late as the others, and gets their phase here. The number is
    // its place behind the processed ones.
    virtual void ProcessBypassed(int32_t /*channel*/, float* /*samples*/, int32_t /*frames*/) {}
    // After each block of the host.
    virtual void FinishBlock() {}

    // Takes over parameters that were set quietly.
    virtual void ResetEffects() {}
    // Forgets all sound.
    virtual void ResetSound() {}
    // The same where the song begins anew, or a bypass. What the user holds on purpose stays.
    virtual void RestartSound() { ResetSound(); }
    // Only where the host begins anew: what moves parameters does so too, and two renders are the same.
    virtual void RestartModulation() {}
    // What would be louder is cut off, after oversampling only. Below 0: nothing is.
    virtual float GetClipLevel() const { return -1; }

protected:
    ~RCarriedProcessing() = default;
};
