#pragma once

#include "streams/audiofiles/RAudioSample.h"

class RStream;

// Reads audio files:
//   RAudioSample sample;
//   RSampleBuffer::LoadFile(sample, path);
// Whatever fails throws, and leaves the sample as it was.
class RSampleBuffer {
public:
    RSampleBuffer() = delete;

    // The extension names the format; a file with any other extension is tried as each of them.
    static void LoadFile(RAudioSample& sample, const RString& path);

    // These want a stream that knows its size and can go back.
    static void LoadWAV(RAudioSample& sample, RStream& stream);
    static void LoadAIFF(RAudioSample& sample, RStream& stream);
    static void LoadRAF(RAudioSample& sample, RStream& stream);  // our own format
    static void LoadFLAC(RAudioSample& sample, RStream& stream);
    static void LoadMP3(RAudioSample& sample, RStream& stream);
};
