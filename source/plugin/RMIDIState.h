#pragma once

#include <cstdint>

#include "plugin/RHostTime.h"

// The host's song as the plug-in follows it: the host tells it before each block, and the plug-in moves it on
// within the block.
struct RMIDIState {
    double GetPosition(int32_t frame) const noexcept;  // in quarter notes, of a frame from now on
    void Advance(int32_t frames) noexcept { time.position = GetPosition(frames); }

    // Some hosts report it a little beside the beat.
    void SetBarStart(double position) noexcept;
    void SetLoop(double start, double end) noexcept;  // without a length there is none

    RHostTime time{.tempo = 120, .position = 0, .barStart = 0, .numerator = 4, .denominator = 4};
    double sampleRate = 44100;  // of the processing, which may be a multiple of the host's
    double loopStart = -1;      // in quarter notes; -1: there is no loop
    double loopEnd = -1;
};
