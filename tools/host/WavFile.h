#pragma once

#include <vector>

#include "foundation/texts/RString.h"

// A sound as the plug-in takes it: the samples of each channel. 1 is the highest value that a file can hold.
struct WavSound {
    std::vector<std::vector<float>> channels;
    double sampleRate = 48000;
};

// Loads a file of any format that the plug-in reads, as two channels: copies mono to both. Throws on failure.
WavSound LoadStereoSound(const RString& path);
void SaveWavFile(const RString& path, const WavSound& sound);  // with 24 bits; throws on failure
