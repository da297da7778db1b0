#pragma once

#include <vector>

#include "foundation/texts/RString.h"

// A sound as the delay wants it: channels of samples, of which 1 is the loudest that a file can hold.
struct WavSound {
    std::vector<std::vector<float>> channels;
    double sampleRate = 48000;
};

void SaveWavFile(const RString& path, const WavSound& sound);  // with 24 bits; throws when it cannot
