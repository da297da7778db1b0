#pragma once

#include <vector>

#include "foundation/texts/RString.h"

// A sound as the delay wants it: channels of samples, of which 1 is the loudest that a file can hold.
struct WavSound {
    std::vector<std::vector<float>> channels;
    double sampleRate = 48000;
};

// Any format that the plug-in reads, with two channels: a single one is heard on both sides. Throws when it
// cannot.
WavSound LoadStereoSound(const RString& path);
void SaveWavFile(const RString& path, const WavSound& sound);  // with 24 bits; throws when it cannot
