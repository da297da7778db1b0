#pragma once

#include <array>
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
    double GetPlayedPosition() const noexcept { return isPlaying ? time.position : -1; }
    // With its position after the last block. False where it begins or jumps.
    bool GoesOnFrom(double position) const noexcept;

    // It has begun at its present position, or jumped there. True when older sound is still on its way to the
    // effects.
    void Begin(bool hasSound) noexcept;
    // True where the first sound from there gets to them.
    bool Advance(int32_t frames) noexcept;
    int32_t GetFramesToSound() const noexcept {
        return isPlaying && framesToSound > 0 ? framesToSound : INT32_MAX;
    }

    // What effects keep in time with: the place of the sound that they have now. While the song stands, and
    // for sound from before it began, the tempo alone, or this position.
    RHostTime GetSoundTime(double before = -1) const noexcept;
    // The same for modulators, which wait where the song begins.
    RHostTime GetSyncTime() const noexcept { return GetSoundTime(beginning); }

    // Some hosts report it a little beside the beat.
    void SetBarStart(double position) noexcept;
    void SetLoop(double start, double end) noexcept;  // without a length there is none

    RHostTime time{
        .tempo = 120, .position = 0, .barStart = 0, .signatureNumerator = 4, .signatureDenominator = 4};
    bool isPlaying = false;
    bool hasJumped = false;
    double sampleRate = 44100;  // of the processing, which may be a multiple of the host's
    int32_t soundDelay = 0;     // from the host to the effects, in frames of the processing
    double loopStart = -1;      // in quarter notes; -1: there is no loop
    double loopEnd = -1;

private:
    // The last stretches of sound with one tempo each, the newest first. They reach back as far as the
    // effects are late.
    struct Stretch {
        double tempo;
        int32_t frames;
    };
    void Remember(int32_t frames) noexcept;

    std::array<Stretch, 256> past{};
    size_t pastCount = 0;
    double beginning = 0;
    int32_t framesToSound = 0;
};
