#pragma once

#include <array>

#include "streams/RHashStream.h"

// The MD5 digest of RFC 1321. It is good enough to tell texts apart, but not secure.
class RMD5Stream final : public RHashStream {
public:
    RMD5Stream() : RHashStream(64) {}

    // Returns the digest of the text's 8-bit form, in which accented letters lose their accents.
    static RString HashText(const RString& text);

    void Initialize() override;
    void Write(const void* data, int32_t count) override;
    void Finish() override;
    void WriteDigest(RStream& target) override;
    int32_t GetDigestSize() override { return 16; }

private:
    void ProcessBlock(const uint8_t* block) override;

    static constexpr std::array<uint32_t, 4> start{0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476};
    std::array<uint32_t, 4> state = start;
    uint64_t byteCount = 0;
};
