#pragma once

#include <cstdint>

#include "plugin/midi/RHostTime.h"

// What a host tells of its song before a block.
struct RTransport {
    RHostTime time = {};
    double loopStart = -1;  // in quarter notes; -1: there is no loop
    double loopEnd = -1;
    bool isPlaying = false;
    bool hasJumped = false;  // since the last block
};

// The host's song as the plug-in follows it. The host tells it before each block, and the plug-in moves it on
// within the block. All times are known at any time: where a host tells only some, the song goes on from what
// it told last. For the audio thread.
struct RMIDIState {
    void Follow(const RTransport& told) noexcept;

    double GetPosition(int32_t frame) const noexcept;  // in quarter notes, of a frame from now on
    void Advance(int32_t frames) noexcept { time.position = GetPosition(frames); }

    // What effects keep in time with: while the song stands, the tempo alone.
    RHostTime GetSyncTime() const noexcept { return isPlaying ? time : RHostTime{.tempo = time.tempo}; }

    // Some hosts report it a little beside the beat.
    void SetBarStart(double position) noexcept;
    void SetLoop(double start, double end) noexcept;  // without a length there is none

    RHostTime time{
        .tempo = 120, .position = 0, .barStart = 0, .signatureNumerator = 4, .signatureDenominator = 4};
    bool isPlaying = false;
    bool hasJumped = false;
    double sampleRate = 44100;  // of the processing, which may be a multiple of the host's
    double loopStart = -1;      // in quarter notes; -1: there is no loop
    double loopEnd = -1;
};
