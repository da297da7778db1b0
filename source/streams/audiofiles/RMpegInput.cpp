#include "streams/audiofiles/RMpegInput.h"

#include <algorithm>
#include <array>

#include "streams/RStream.h"

int32_t RMpegStreamInput::Read(void* buffer, int32_t count) {
    return stream.Read(buffer, count);
}

int32_t RMpegInputWindow::Read(void* buffer, int32_t count) {
    const int32_t read = input.Read(buffer, static_cast<int32_t>(std::min<int64_t>(count, bytesLeft)));
    bytesLeft -= read;
    return read;
}

int32_t RMpegProgramStream::Read(void* buffer, int32_t count) {
    char* target = static_cast<char*>(buffer);
    int32_t bytesLeft = count;
    while (bytesLeft > 0 && (packetBytesLeft > 0 || FindAudioPacket())) {
        const int32_t read = input.Read(target, std::min(bytesLeft, packetBytesLeft));
        if (read <= 0) break;
        target += read;
        bytesLeft -= read;
        packetBytesLeft -= read;
    }
    return count - bytesLeft;
}

// Every part of a program stream begins with the bytes 0, 0, 1 and an id. From 0xBB on, a length follows.
bool RMpegProgramStream::FindAudioPacket() {
    uint32_t lastBytes = UINT32_MAX;
    for (int byte; (byte = ReadByte()) >= 0;) {
        lastBytes = lastBytes << 8 | static_cast<uint32_t>(byte);
        const int id = byte;
        if (lastBytes >> 8 != 1 || id < 0xBB) continue;
        const int highByte = ReadByte();
        packetBytesLeft = highByte << 8 | ReadByte();
        if ((id & 0xE0) == 0xC0 && (audioId < 0 || id == audioId)) {
            audioId = id;
            SkipPacketHeader();
            if (packetBytesLeft > 0) return true;
        }
        SkipPacketBytes(packetBytesLeft);
        lastBytes = UINT32_MAX;
    }
    return false;
}

// Skips the header of a packet, mostly time stamps. MPEG-2 headers contain their length. In MPEG-1, the first
// bits show which fields follow.
void RMpegProgramStream::SkipPacketHeader() {
    int byte;
    do
        byte = ReadPacketByte();
    while (byte == 0xFF);  // stuffing bytes
    if (byte >> 6 == 2) {
        ReadPacketByte();
        SkipPacketBytes(ReadPacketByte());
        return;
    }
    if (byte >> 6 == 1) {  // two bytes with the size of a buffer
        ReadPacketByte();
        byte = ReadPacketByte();
    }
    if (byte >> 4 == 2) SkipPacketBytes(4);
    if (byte >> 4 == 3) SkipPacketBytes(9);
}

int RMpegProgramStream::ReadByte() {
    uint8_t byte;
    return input.Read(&byte, 1) == 1 ? byte : -1;
}

int RMpegProgramStream::ReadPacketByte() {
    return packetBytesLeft-- > 0 ? ReadByte() : -1;
}

void RMpegProgramStream::SkipPacketBytes(int32_t count) {
    std::array<char, 4096> skipped;
    packetBytesLeft -= count;
    for (int32_t read = 1; count > 0 && read > 0; count -= read)
        read = input.Read(skipped.data(), std::min<int32_t>(count, skipped.size()));
}
