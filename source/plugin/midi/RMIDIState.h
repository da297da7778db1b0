#pragma once

#include <array>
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

    // Call when the song starts at its current position, or jumps there. `hasOldSound`: older sound is still
    // on its way to the effects.
    void Begin(bool hasOldSound) noexcept;
    // Returns true when the first sound from the new position reaches the effects.
    bool Advance(int32_t frames) noexcept;
    int32_t GetFramesToSound() const noexcept {
        return isPlaying && framesToSound > 0 ? framesToSound : INT32_MAX;
    }

    // Returns the time in the song of the sound that the effects have now, for everything that follows the
    // song. While the song is stopped, only the tempo is known. For sound from before the song started, the
    // position is unknown or `fallbackPosition`.
    RHostTime GetSoundTime(double fallbackPosition = -1) const noexcept;
    // The same for modulators, which wait at the position where the song starts.
    RHostTime GetSyncTime() const noexcept { return GetSoundTime(startPosition); }

    // Rounds the position to a beat, because some hosts report it slightly off.
    void SetBarStart(double position) noexcept;
    void SetLoop(double start, double end) noexcept;  // without a length, there is no loop

    RHostTime time{
        .tempo = 120, .position = 0, .barStart = 0, .signatureNumerator = 4, .signatureDenominator = 4};
    bool isPlaying = false;
    bool hasJumped = false;
    double sampleRate = 44100;  // of the processing, which may be a multiple of the host's
    int32_t soundDelay = 0;     // from the host to the effects, in frames of the processing
    double loopStart = -1;      // in quarter notes; -1: there is no loop
    double loopEnd = -1;

private:
    // The most recent stretches of sound with a constant tempo, newest first. They reach back by soundDelay.
    struct TempoSegment {
        double tempo;
        int32_t frames;
    };
    void Remember(int32_t frames) noexcept;

    std::array<TempoSegment, 256> history{};
    size_t historyCount = 0;
    double startPosition = 0;
    int32_t framesToSound = 0;
};
