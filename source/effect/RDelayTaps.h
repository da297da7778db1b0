#pragma once

#include <array>
#include <cstdint>

#include "dsp/delay/RDelay.h"
#include "effect/RBandPass.h"
#include "effect/RGlide.h"
#include "effect/RSaturator.h"

// The two taps of the delay, for up to eight channels. This is the signal flow of a tap:
//
//     inputs -> band-pass -> predelay -> + -> band-pass -> saturation -> freeze -> delay line -> outputs
//                                        ^                                              |
//                                        +------------------- feedback -----------------+
//
// Only one of the two band-passes is on. In the loops, it filters both taps together, which takes little
// longer than one. All modes, levels and panorama positions are converted to mixing weights. These glide, so
// every change is a crossfade, and no combination of settings needs code of its own.
class RDelayTaps {
public:
    static constexpr int32_t tapCount = 2;
    static constexpr int32_t maximalChannelCount = 8;

    // In the order of the parameter. Only in Default mode is the first echo scaled by the feedback. In
    // PingPong mode, the left delay line feeds the right one and vice versa.
    enum Mode : int32_t { Default, Classic, PingPong };

    struct Settings {
        struct Tap {
            bool operator==(const Tap&) const = default;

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

    void Prepare(int32_t newChannelCount, double sampleRate);
    // Clears all sound, but may keep what frozen taps hold. The next block starts with its settings at once,
    // without gliding.
    void Reset(bool keepsFrozen) noexcept;

    RAudioFilters::Delay& GetLine(int32_t tap) noexcept { return taps[tap].line; }
    // Sets the predelay of left and right in frames. 0 counts as 1. Only has an effect in stereo.
    void SetPredelay(int32_t tap, int32_t left, int32_t right) noexcept;
    void SetBandPass(const RBandPass::Design& design, bool isInLoop) noexcept;

    // Changed settings glide for 10 ms. The output buffers must not be the input buffers.
    void Process(const Settings& settings, const float* const* inputs, float* const* outputs, int32_t count);
    bool HasSound() const noexcept;

private:
    using Inputs = const float* const*;
    // Buffers for inputs that are processed before they reach a tap.
    struct Sources {
        std::array<std::array<float, RMaximalRun>, maximalChannelCount> sound;
        std::array<float*, maximalChannelCount> signals;
    };

    struct Tap {
        bool IsOff() const noexcept { return !settings.isOn && !fade.IsMoving(); }

        RAudioFilters::Delay line;
        std::array<RAudioFilters::Delay, 2> predelays;  // left and right
        Settings::Tap settings;
        REchoWeights weights, oldWeights;
        RGlide fade;   // from `oldWeights` to `weights`
        RGlide hold;   // fades what goes into the line from new sound (0) to its own outputs (1)
        RGlide start;  // fades in the predelays' input when the tap is switched on
        bool isActive = false;
    };

    void MoveTo(const Settings& settings) noexcept;
    void MoveTo(Tap& tap, const Settings::Tap& settings, int32_t frames) const noexcept;
    void ResetTap(int32_t tap) noexcept;
    int32_t GetRun(int32_t count) noexcept;
    int32_t GetRun(Tap& tap, int32_t count) const noexcept;

    void ProcessRun(Inputs inputs, float* const* outputs, int32_t run) noexcept;
    void Copy(Inputs inputs, Sources& sources, int32_t run) const noexcept;
    Inputs Filter(Inputs inputs, Sources& sources, int32_t run) noexcept;
    Inputs FadeToSerial(Inputs inputs, const float* const* outputs, RRamp fade, Sources& sources,
                        int32_t run) const noexcept;
    static std::array<const float*, 2> Predelay(Tap& tap, Inputs sources, int32_t run) noexcept;
    void MixTap(Tap& tap, Inputs sources, float* const* outputs, bool isFirst, int32_t run) const noexcept;
    void ProcessLoops(int32_t run) noexcept;

    int32_t channelCount = 0;
    int32_t fadeLength = 1;
    bool isNew = true;  // there was no sound yet, so nothing has to glide
    std::array<Tap, tapCount> taps;
    RGlide serial;
    RBandPass inputBandPass;
    RBandPass loopBandPass;
    RSaturator saturator;
};
