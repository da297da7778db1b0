#pragma once

#include <cstdint>

// The length of a delay that follows the song. Host tempos waver, and every change of the length lets the
// echoes glide, which costs them treble. So it stands still while the tempo does so on the whole. What this
// makes echoes late by adds up when they go round for long, and is made good before anyone hears it.
class RSongLength {
public:
    explicit RSongLength(double sampleRate = 48'000) noexcept
        : shortestRhythm(0.05 * sampleRate), latest(0.002 * sampleRate) {}

    // For each block: the length that its tempo asks for, and by how much this may waver. All in frames.
    int32_t Follow(double wanted, double waver, int32_t blockLength) noexcept;

private:
    double shortestRhythm;  // shorter echoes are a tone, which has no beat
    double latest;

    int32_t length = 0;
    double mean = 0;  // of what was wanted since the tempo is new, for so many frames
    double frames = 0;
    double late = 0;  // of the echoes, when they have gone round since then
    bool isCatchingUp = false;
};
