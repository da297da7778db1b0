#pragma once

#include <array>
#include <cstdint>

#include "dsp/delay/RDelay.h"
#include "effect/RBandPass.h"
#include "effect/RRamp.h"
#include "effect/RSaturator.h"

// One echo of the delay, for up to eight channels. Its sound goes round like this:
//
//     input -> predelay (stereo) -> + -> band-pass -> saturation -> freeze -> delay line -> output
//                                   ^                                           |
//                                   +----------------- feedback ----------------+
//
// The band-pass can also stand before the loop. In ping-pong mode the left line feeds the right one and the
// other way round.
class RDelayTap {
public:
    static constexpr int32_t MaximalChannelCount = 8;

    // As the settings name them. The first echo passes the feedback gain in Default mode only.
    enum Mode : int32_t { Default, Classic, PingPong };

    // What cannot move in small steps. A change is a crossfade: for a moment the tap computes both routings.
    struct Routing {
        bool operator==(const Routing&) const = default;

        bool isOn = false;
        bool isSerial = false;  // repeats what is in the outputs already, not the inputs
        Mode mode = Classic;
        RBandPass::Design bandPass;
    };

    // For one block.
    struct Settings {
        Routing routing;
        RRamp feedback;
        RRamp gain;
        RRamp panorama;  // -1 left to 1 right, for stereo
        RRamp saturation;
        const RSaturator* saturator = nullptr;  // null: none
        bool isFrozen = false;
    };

    // Memory for lengths up to these. The lines have no length yet.
    void Prepare(int32_t newChannelCount, double sampleRate, int32_t longest, int32_t longestPredelay);
    // Forgets the sound, and the length of the delay. What comes next begins with its settings as they are.
    void Reset();

    void SetLength(int32_t frames);                 // of the delay: the sound in the lines is stretched to it
    void SetPredelay(int32_t left, int32_t right);  // at least 1 frame each
    int32_t GetLength() const noexcept { return lines[0].GetLength(); }
    float GetPeak() const noexcept;  // of the sound that is still in the lines

    // Adds the echoes to the outputs. The sound of a tap that is off is forgotten.
    void Process(const Settings& settings, const float* const* inputs, float* const* outputs, int32_t count);

private:
    // So many frames at most are computed at once.
    static constexpr int32_t maximalRun = 128;
    using Channels = std::array<std::array<float, maximalRun>, MaximalChannelCount>;
    using BandPasses = std::array<RBandPass, MaximalChannelCount / 2>;  // each for two channels

    void ClearLines();
    void ProcessRun(const Settings& settings, const float* const* inputs, float* const* outputs,
                    int32_t first, int32_t count);
    template <class Stage>
    void RunStage(Channels& sound, int32_t count, const Stage& stage);
    void Feed(const Routing& route, BandPasses& filters, const Settings& settings, const Channels& echoes,
              Channels& sound, int32_t first, int32_t count) const;
    void Place(const Routing& route, const Settings& settings, Channels& echoes, int32_t first,
               int32_t count) const;
    void Silence(Channels& sound, int32_t count) const;
    bool IsPingPong(const Routing& route) const noexcept {
        return channelCount == 2 && route.mode == PingPong;
    }

    int32_t channelCount = 0;
    int32_t longestLength = 0;
    std::array<RAudioFilters::Delay, MaximalChannelCount> lines;
    std::array<RAudioFilters::Delay, 2> predelays;

    Routing routing;
    Routing oldRouting;
    BandPasses bandPasses;
    BandPasses oldBandPasses;
    bool isNew = true;  // no sound yet: nothing to fade from

    // They move from 0 to 1 and back by this step.
    float fadeStep = 0;
    float crossfade = 1;  // from the old routing to the new one
    float hold = 0;       // of a freeze: at 1 a line gets back what comes out of it
};
