#include "streams/audiofiles/RAudioChunks.h"

#include <algorithm>
#include <cstring>
#include <vector>

#include "foundation/RThrow.h"
#include "streams/RStream.h"
#include "streams/audiofiles/RAudioSample.h"
#include "streams/audiofiles/RSampleConversion.h"

namespace {

// Converts the values of an AIFF file, which are big-endian. Its 8-bit values are signed and become unsigned.
void MakeLittleEndian(std::vector<uint8_t>& values, int32_t byteCount, int32_t valueSize) {
    RSwapSampleBytes(values.data(), byteCount, valueSize);
    if (valueSize > 1) return;
    for (uint8_t& value : values)
        value = static_cast<uint8_t>(std::max<int>(static_cast<int8_t>(value), -127) + 127);
}

}  // namespace

int64_t RGetBytesLeft(RStream& stream) {
    return stream.GetSize() - stream.GetPosition();
}

RChunkHeader::RChunkHeader(RStream& stream, std::endian order) {
    char bytes[8] = {};
    const int32_t count = stream.Read(bytes, sizeof(bytes));
    hasId = count >= 4;
    hasSize = count == 8;
    std::memcpy(id, bytes, sizeof(id));
    size = RReadNumber<uint32_t>(bytes + 4, order);
}

void RChunkHeader::SkipBody(RStream& stream) const {
    stream.Seek(int64_t{size} + size % 2, RStream::FromCurrent);
}

void RReadFrames(RStream& stream, std::endian order, int32_t channelCount, int64_t byteCount,
                 RAudioSample& sample, const RString& truncationError) {
    RCheckSourceBits(sample.bits);
    const int32_t valueSize = sample.bits / 8;
    const int32_t frameSize = valueSize * channelCount;
    if (byteCount > RGetBytesLeft(stream) || byteCount / frameSize > INT32_MAX)
        RThrowInvalidContents(truncationError);
    sample.SetSize(channelCount, static_cast<int32_t>(byteCount / frameSize));

    const int32_t blockLength = (1 << 16) / frameSize;
    std::vector<uint8_t> block(static_cast<size_t>(blockLength * frameSize));
    for (int32_t done = 0; done < sample.GetLength();) {
        const int32_t length = std::min(blockLength, sample.GetLength() - done);
        const int32_t size = length * frameSize;
        if (stream.Read(block.data(), size) != size) RThrowInvalidContents(truncationError);
        if (order == std::endian::big) MakeLittleEndian(block, size, valueSize);
        sample.SetFrames(done, block.data(), length, sample.bits, sample.isFloatSource);
        done += length;
    }
}
