#pragma once

#include <cstdint>

#include "foundation/RObject.h"

class RStream;

// Provides the bytes for an RMpegDecoder. Inputs don't own the stream or the input from which they read.
class RMpegInput : public RObject {
public:
    virtual int32_t Read(void* buffer, int32_t count) = 0;  // reads fewer bytes only at the end
};

// Reads the rest of a stream.
class RMpegStreamInput final : public RMpegInput {
public:
    explicit RMpegStreamInput(RStream& source) : stream(source) {}
    int32_t Read(void* buffer, int32_t count) override;

private:
    RStream& stream;
};

// Reads the next `length` bytes of another input.
class RMpegInputWindow final : public RMpegInput {
public:
    RMpegInputWindow(RMpegInput& source, int64_t length) : input(source), bytesLeft(length) {}
    int32_t Read(void* buffer, int32_t count) override;

private:
    RMpegInput& input;
    int64_t bytesLeft;
};

// Reads the first audio stream of an MPEG program stream, the format of films.
class RMpegProgramStream final : public RMpegInput {
public:
    explicit RMpegProgramStream(RMpegInput& source) : input(source) {}
    bool Open() { return FindAudioPacket(); }  // false when there is no audio
    int32_t Read(void* buffer, int32_t count) override;

private:
    bool FindAudioPacket();
    void SkipPacketHeader();
    int ReadByte();  // -1 at the end
    int ReadPacketByte();
    void SkipPacketBytes(int32_t count);

    RMpegInput& input;
    int32_t packetBytesLeft = 0;
    int audioId = -1;  // the id of the packets to read; -1: not known yet
};
