#pragma once

#include <array>
#include <cstdint>

#include "dsp/RDelay.h"
#include "dsp/RFilter.h"
#include "effect/RFeedbackFilter.h"
#include "effect/RSaturator.h"

// One echo of the delay, for up to eight channels. Its sound goes round like this:
//
//     input -> predelay (stereo) -> + -> band-pass -> saturation -> freeze -> delay line -> output
//                                   ^                                           |
//                                   +----------------- feedback ----------------+
//
// In ping-pong mode the left line feeds the right one and the other way round.
class RDelayTap {
public:
    static constexpr int32_t MaximalChannelCount = 8;

    // As the settings name them. The first echo passes the feedback gain in Default mode only.
    enum Mode : int32_t { Default, Classic, PingPong };

    // A number that moves from frame to frame, so that a change makes no click.
    struct Ramp {
        float At(int32_t frame) const noexcept { return start + static_cast<float>(frame) * step; }

        float start = 0;
        float step = 0;
    };

    // For one block.
    struct Settings {
        Mode mode = Classic;
        Ramp feedback;
        Ramp gain;
        Ramp panorama;  // -1 left to 1 right, for stereo
        bool isFrozen = false;
        // In the feedback loop; null: none.
        const RAudioFilters::Filter* highPass = nullptr;
        const RAudioFilters::Filter* lowPass = nullptr;
        const RSaturator* saturator = nullptr;
    };

    // Silence, for new sound. The lines keep their lengths.
    void Prepare(int32_t newChannelCount, double sampleRate);

    void SetLength(int32_t frames);                 // of the delay: the sound in the lines is stretched to it
    void SetPredelay(int32_t left, int32_t right);  // at least 1 frame each
    void Release();                                 // gives the memory of the lines back
    int32_t GetLength() const noexcept { return lines[0].GetLength(); }
    float GetPeak() const noexcept;  // of the sound that is still in the lines

    // Adds the echoes to the outputs. The inputs may be the outputs.
    void Process(const Settings& settings, const float* const* inputs, float* const* outputs, int32_t count);

private:
    void ProcessRun(const Settings& settings, const float* const* inputs, float* const* outputs,
                    int32_t first, int32_t count);

    int32_t channelCount = 0;
    std::array<RAudioFilters::Delay, MaximalChannelCount> lines;
    std::array<RAudioFilters::Delay, 2> predelays;
    std::array<RFeedbackFilter, MaximalChannelCount / 2> filters;  // each for two channels

    float hold = 0;  // 1: frozen, a line gets back what comes out of it; 0: not; between: on the way
    float holdStep = 0;
};
