#pragma once

#include "streams/audiofiles/RAudioSample.h"

class RStream;

// Reads audio files:
//   RAudioSample sample;
//   RSampleBuffer::LoadFile(sample, path);
// If loading fails, these functions throw and leave the sample as it was.
class RSampleBuffer {
public:
    RSampleBuffer() = delete;

    // The extension of the file selects the format. If it is unknown, all formats are tried.
    static void LoadFile(RAudioSample& sample, const RString& path);

    // These need a stream that supports GetSize and seeking backward.
    static void LoadWAV(RAudioSample& sample, RStream& stream);
    static void LoadAIFF(RAudioSample& sample, RStream& stream);
    static void LoadRAF(RAudioSample& sample, RStream& stream);  // our own format
    static void LoadFLAC(RAudioSample& sample, RStream& stream);
    static void LoadMP3(RAudioSample& sample, RStream& stream);
};
