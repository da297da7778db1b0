#pragma once

#include <array>
#include <cstdint>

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

    struct Settings {
        struct Tap {
            bool operator==(const Tap&) const = default;

            bool isOn = false;
            bool isFrozen = false;
            Mode mode = Classic;
            float feedback = 0;      // of the first echo, in Default mode
            float loopFeedback = 0;  // of all others
            float gain = 0;
            float panorama = 0;  // -1 left to 1 right, for stereo
        };
        std::array<Tap, tapCount> taps;
        bool isSerial = false;  // the second tap repeats the first one, not the inputs
        float saturation = 0;
    };

    // With memory for lengths up to these, and for taps with 0 none at all: what is missing is fetched while
    // sound runs. The lines have no length yet. Allocates.
    void Prepare(int32_t newChannelCount, double sampleRate, const std::array<int32_t, tapCount>& longest);
    // Forgets the sound, and the lengths. What comes next begins with its settings as they are.
    void Reset() noexcept { Reset(false); }
    // The same, but frozen loops stay, and fade in again, each time from the same place on.
    void Restart() noexcept { Reset(true); }
    bool IsFrozen(int32_t tap) const noexcept { return taps[tap].isKept || taps[tap].IsFrozen(); }
    bool IsKept(int32_t tap) const noexcept { return taps[tap].isKept; }
    // Without its freeze, such a loop is old sound. True when there was one.
    bool ForgetKept(int32_t tap) noexcept;

    RAudioFilters::Delay& GetLine(int32_t tap) noexcept { return taps[tap].line; }
    // Of stereo; other channels have none. At least 1 frame each.
    void SetPredelay(int32_t tap, int32_t left, int32_t right) noexcept;
    void SetBandPass(const RBandPass::Design& design, bool isInLoop) noexcept;

    // What has changed since the last block takes at least 10 ms. The outputs are other buffers than the
    // inputs.
    void Process(const Settings& settings, const float* const* inputs, float* const* outputs, int32_t count);
    bool HasSound() const noexcept;

private:
    using Inputs = const float* const*;
    // What the inputs become on their way.
    struct Sources {
        std::array<std::array<float, RMaximalRun>, maximalChannelCount> sound;
        std::array<float*, maximalChannelCount> signals;
    };

    struct Tap {
        bool IsOff() const noexcept { return !settings.isOn && !fade.IsMoving(); }
        bool IsHeld() const noexcept { return hold.Get() == 1 && !hold.IsMoving(); }
        bool IsFrozen() const noexcept { return isActive && IsHeld(); }

        RAudioFilters::Delay line;
        RPredelay predelay;
        Settings::Tap settings;
        REchoWeights weights, oldWeights;
        RGlide fade;  // from the old ones
        RGlide hold;
        bool isToHold = false;
        bool isActive = false;
        bool isKept = false;     // frozen, from before a restart or a rest
        bool isFilling = false;  // frozen, but without a sound so far
        bool isFull = false;     // it has one now, and will hold it
    };

    void LimitLoops(Inputs inputs, int32_t count) noexcept;
    void MoveTo(const Settings& settings) noexcept;
    void MoveTo(Tap& tap, const Settings::Tap& settings, int32_t frames) const noexcept;
    void Reset(bool keepsFrozen) noexcept;
    void Forget(int32_t tap) noexcept;
    int32_t GetRun(int32_t count) noexcept;
    int32_t GetRun(Tap& tap, int32_t count) const noexcept;

    void ProcessRun(Inputs inputs, float* const* outputs, int32_t run) noexcept;
    void Copy(Inputs inputs, Sources& sources, int32_t run) const noexcept;
    Inputs Filter(Inputs inputs, Sources& sources, int32_t run) noexcept;
    Inputs FadeToSerial(Inputs inputs, const float* const* outputs, RRamp fade, Sources& sources,
                        int32_t run) const noexcept;
    void Pass(Tap& tap, Inputs sources, float* const* outputs, bool isFirst, int32_t run) const noexcept;
    bool IsHeard(const Tap& tap, int32_t run) const noexcept;
    void ProcessLoops(int32_t run) noexcept;

    int32_t channelCount = 0;
    int32_t fadeLength = 1;
    bool isNew = true;         // no sound yet: nothing to glide from
    int32_t framesInStep = 0;  // since the last step began
    std::array<Tap, tapCount> taps;
    RGlide serial;
    RBandPass inputBandPass;
    RBandPass loopBandPass;
    RSaturator saturator;
    float loudestEcho = 0;
    float halfLifeFrames = 1;  // of that
};
