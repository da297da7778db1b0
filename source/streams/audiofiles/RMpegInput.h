#pragma once

#include <cstdint>

#include "foundation/RObject.h"

class RStream;

// Where an RMpegDecoder gets its bytes. An input works on what is beneath it and does not own that.
class RMpegInput : public RObject {
public:
    virtual int32_t Read(void* buffer, int32_t count) = 0;  // fewer than asked for only at the end
};

// The rest of a stream.
class RMpegStreamInput final : public RMpegInput {
public:
    explicit RMpegStreamInput(RStream& source) : stream(source) {}
    int32_t Read(void* buffer, int32_t count) override;

private:
    RStream& stream;
};

// The next bytes of another input.
class RMpegInputWindow final : public RMpegInput {
public:
    RMpegInputWindow(RMpegInput& source, int64_t length) : input(source), left(length) {}
    int32_t Read(void* buffer, int32_t count) override;

private:
    RMpegInput& input;
    int64_t left;
};

// The first audio stream of an MPEG program stream, which is how films hold their sound.
class RMpegProgramStream final : public RMpegInput {
public:
    explicit RMpegProgramStream(RMpegInput& source) : input(source) {}
    bool Open() { return FindAudioPacket(); }  // false when there is no audio
    int32_t Read(void* buffer, int32_t count) override;

private:
    bool FindAudioPacket();
    void SkipPacketHead();
    int ReadByte();  // -1 at the end
    int ReadPacketByte();
    void SkipPacketBytes(int32_t count);

    RMpegInput& input;
    int32_t packetLeft = 0;
    int audioId = -1;  // of the packets to take, once it is known
};
