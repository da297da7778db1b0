#pragma once

#include <cstdint>

#include "plugin/midi/RHostTime.h"

// What a host reports about its song before a block.
struct RTransport {
    RHostTime time = {};
    double loopStart = -1;  // in quarter notes; -1: there is no loop
    double loopEnd = -1;
    bool isPlaying = false;
    bool hasJumped = false;  // since the last block
};

// The host's song, as the plug-in follows it. The host reports its position before each block, and the
// plug-in advances it within the block. All times are always valid: if a host reports only some of them, the
// others continue from the last known values. For the audio thread.
struct RMIDIState {
    void Follow(const RTransport& transport) noexcept;

    double GetPosition(int32_t frame) const noexcept;  // in quarter notes, this many frames from now
    double GetPlayedPosition() const noexcept { return isPlaying ? time.position : -1; }
    // Returns false if the song has just started, stopped or jumped. `position` is GetPlayedPosition at the
    // end of the last block.
    bool ContinuesFrom(double position) const noexcept;

    void Advance(int32_t frames) noexcept { time.position = GetPosition(frames); }

    // For everything that follows the song. While the song is stopped, only the tempo is known.
    RHostTime GetSyncTime() const noexcept { return isPlaying ? time : RHostTime{.tempo = time.tempo}; }

    // Rounds the position to a beat, because some hosts report it slightly off.
    void SetBarStart(double position) noexcept;
    void SetLoop(double start, double end) noexcept;  // without a length, there is no loop

    RHostTime time{
        .tempo = 120, .position = 0, .barStart = 0, .signatureNumerator = 4, .signatureDenominator = 4};
    bool isPlaying = false;
    bool hasJumped = false;
    double sampleRate = 44100;  // of the processing, which may be a multiple of the host's
    double loopStart = -1;      // in quarter notes; -1: there is no loop
    double loopEnd = -1;
};
