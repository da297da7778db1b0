#pragma once

#include <cstdint>

#include "dsp/delay/RTape.h"

// A position from which a tape is read, with its playback rate and level.
struct RReadPosition {
    // Reads `count` frames into `sound`, from its frame `first` on. A run of sound can be read in several
    // parts: the write position of the tape only moves after all of them.
    void Read(const RTape& tape, RTape::Sound& sound, int32_t first, int32_t count) noexcept;

    double age = 0;   // frames behind the write position
    double rate = 1;  // playback rate: frames of the tape for each output frame
    float level = 1;
};

// When the read position jumps, the sound from the old position fades out while the new one fades in.
class RReadCrossfade {
public:
    void Prepare(int32_t newLength) noexcept;

    // --- On the audio thread -------------------------------------------------------------------------------
    void Begin(const RReadPosition& from) noexcept;
    void Stop() noexcept { framesLeft = 0; }
    bool IsOn() const noexcept { return framesLeft > 0; }
    int32_t GetLength() const noexcept { return length; }
    int32_t GetFramesLeft() const noexcept { return framesLeft; }

    // These concern the old position.
    double GetAge() const noexcept { return IsOn() ? old.age : 0; }
    void SetRate(double rate) noexcept { old.rate = rate; }
    void MoveBack(int32_t frames) noexcept { old.age += frames; }
    // Returns how many frames can be read before more sound has to be recorded.
    int32_t GetRecordedRun() noexcept;
    // Adds the sound of the old position to `sound`, which was read at the new one.
    void Mix(const RTape& tape, RTape::Sound& sound, int32_t run) noexcept;

private:
    RReadPosition old;
    int32_t length = 1;
    int32_t framesLeft = 0;
};
