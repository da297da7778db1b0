#pragma once

#include <array>
#include <cstdint>
#include <limits>

#include "dsp/delay/RDelay.h"
#include "dsp/delay/RPredelay.h"
#include "effect/RBandPass.h"
#include "effect/RGlide.h"
#include "effect/RSaturator.h"

// The two echoes of the delay, for up to eight channels. The sound of a tap goes round like this:
//
//     inputs -> band-pass -> predelay -> + -> band-pass -> saturation -> freeze -> delay line -> outputs
//                                        ^                                              |
//                                        +------------------- feedback -----------------+
//
// Only one of the two band-passes is on. Both taps pass the stages together, which takes little longer than
// one. All modes, levels and places are weights: how much of each signal goes where. These glide, so every
// change is a crossfade, and no combination needs code of its own.
class RDelayTaps {
public:
    static constexpr int32_t tapCount = 2;
    static constexpr int32_t maximalChannelCount = 8;

    // As the settings name them. The first echo passes the feedback gain in Default mode only. In PingPong,
    // the left line feeds the right one and the other way round.
    enum Mode : int32_t { Default, Classic, PingPong };
    static constexpr int32_t modeCount = 3;

    struct Settings {
        struct Tap {
            bool isOn = false;
            bool isFrozen = false;
            Mode mode = Classic;
            float feedback = 0;
            float gain = 0;
            float panorama = 0;  // -1 left to 1 right, for stereo
        };
        std::array<Tap, tapCount> taps;
        bool isSerial = false;  // the second tap repeats the first one, not the inputs
        float saturation = 0;
    };

    // With memory for lengths up to these; lines may become longer. They have no length yet. Allocates.
    void Prepare(int32_t newChannelCount, double sampleRate, int32_t longest, int32_t longestPredelay);
    // Forgets the sound, and the lengths. What comes next begins with its settings as they are.
    void Reset() noexcept;

    RAudioFilters::Delay& GetLine(int32_t tap) noexcept { return taps[tap].line; }
    void SetPredelay(int32_t tap, int32_t left, int32_t right) noexcept;  // for stereo, at least 1 frame each
    void SetBandPass(const RBandPass::Design& design, bool isInLoop) noexcept;

    // What has changed since the last block takes at least 10 ms. The outputs are other buffers than the
    // inputs.
    void Process(const Settings& settings, const float* const* inputs, float* const* outputs, int32_t count);
    bool HasSound() const noexcept;

private:
    using Signals = std::array<const float*, maximalChannelCount>;
    using Memory = std::array<std::array<float, RMaximalRun>, maximalChannelCount>;

    struct Tap {
        bool IsOff() const noexcept;

        RAudioFilters::Delay line;
        RPredelay predelay;
        RGlide feedback, gain, panorama, hold;
        std::array<RGlide, modeCount> modes;  // 1 for the one that is on
        bool isActive = false;
        bool isGliding = true;
        REchoWeights weights, nextWeights;  // where a run begins, and where it ends
    };

    void MoveTo(const Settings& settings, int32_t count) noexcept;
    void Forget(int32_t tap) noexcept;
    int32_t GetRun(int32_t count) noexcept;
    int32_t GetRun(Tap& tap, int32_t count) const noexcept;
    void MoveWeights(Tap& tap, int32_t run) const noexcept;

    void ProcessRun(Signals inputs, float* const* outputs, int32_t run) noexcept;
    Signals FilterInputs(const Signals& inputs, Memory& memory, int32_t run) noexcept;
    Signals FadeToSerial(const Signals& inputs, const float* const* outputs, RRamp fade, Memory& memory,
                         int32_t run) const noexcept;
    void Pass(Tap& tap, Signals sources, float* const* outputs, bool isFirst, int32_t run) const noexcept;
    void ProcessLoops(int32_t run) noexcept;

    int32_t channelCount = 0;
    int32_t fadeLength = 1;
    bool isNew = true;  // no sound yet: nothing to glide from
    std::array<Tap, tapCount> taps;
    RGlide serial;
    RBandPass inputBandPass{std::numeric_limits<float>::max()};
    RBandPass loopBandPass{10};
    RSaturator saturator;
};
