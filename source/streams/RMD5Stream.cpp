/*
 * Computes a 16-byte digest from blocks of 64 bytes. Write counts the bytes and hands them to the
 * base class, and ProcessBlock mixes each block into the state. Finish sends its padding through
 * the same Write, so the state is the digest only after Finish, and WriteDigest must come later. A
 * new object is ready for use, but Initialize has to run before another digest.
 */
#include "streams/RMD5Stream.h"

#include <bit>
#include <cmath>
#include <string>

void RMD5Stream::Initialize() {
    RHashStream::Initialize();
    state = start;
    byteCount = 0;
}

void RMD5Stream::Write(const void* data, int32_t count) {
    if (count <= 0) return;
    byteCount += static_cast<uint64_t>(count);
    RHashStream::Write(data, count);
}

// Appends a 1 bit, zeros up to 8 bytes before the end of a block, and the number of bits.
void RMD5Stream::Finish() {
    // Taken before the padding is written, because Write adds the padding to `byteCount` too.
    const uint64_t bits = 8 * byteCount;
    const auto used = static_cast<int32_t>(byteCount % 64);
    const uint8_t one = 0x80;
    Write(&one, 1);
    // The padding must end exactly at the end of a block. With 3 bytes used, 52 zeros give 3 + 1 +
    // 52 + 8 = 64. With 60 used, the length no longer fits, so 59 zeros fill up a second block: 60
    // + 1 + 59 + 8 = 128.
    WriteZeros((used < 56 ? 55 : 119) - used);
    std::array<uint8_t, 8> length;
    for (size_t i = 0; i < length.size(); ++i)
        length[i] = static_cast<uint8_t>(bits >> (8 * i));
    Write(length.data(), 8);
}

void RMD5Stream::WriteDigest(RStream& target) {
    std::array<uint8_t, 16> digest;
    for (size_t i = 0; i < digest.size(); ++i)
        digest[i] = static_cast<uint8_t>(state[i / 4] >> (8 * (i % 4)));
    target.Write(digest.data(), 16);
}

// Runs four rounds of sixteen steps. Each step mixes one word of the block into the state and rotates the
// sum. Each round takes the words in a different order.
void RMD5Stream::ProcessBlock(const uint8_t* bytes) {
    struct Round {
        int firstWord, wordStep;
        std::array<int, 4> shifts;
    };
    static constexpr std::array<Round, 4> rounds{
        {{0, 1, {7, 12, 17, 22}}, {1, 5, {5, 9, 14, 20}}, {5, 3, {4, 11, 16, 23}}, {0, 7, {6, 10, 15, 21}}}};

    std::array<uint32_t, 16> words;
    for (size_t i = 0; i < words.size(); ++i)
        words[i] =
            bytes[4 * i] | bytes[4 * i + 1] << 8 | bytes[4 * i + 2] << 16 | uint32_t{bytes[4 * i + 3]} << 24;

    // Computed once, on the first call. The first entry is the integer part of 2^32 times sin(1),
    // with the angle in radians.
    static const std::array<uint32_t, 64> sines = [] {
        std::array<uint32_t, 64> table;
        for (size_t i = 0; i < table.size(); ++i)
            table[i] = static_cast<uint32_t>(4294967296.0 * std::fabs(std::sin(static_cast<double>(i + 1))));
        return table;
    }();

    auto [a, b, c, d] = state;
    for (int step = 0; step < 64; ++step) {
        const Round& round = rounds[step / 16];
        const uint32_t mixed = step < 16   ? (b & c) | (~b & d)
                               : step < 32 ? (b & d) | (c & ~d)
                               : step < 48 ? b ^ c ^ d
                                           : c ^ (b | ~d);
        // `step` needn't be reduced to its round, because 16 times any `wordStep` vanishes modulo
        // 16. The second round starts with (1 + 5 * 16) % 16 = 1, then takes words 6 and 11.
        const uint32_t sum = a + mixed + sines[step] + words[(round.firstWord + round.wordStep * step) % 16];
        a = d;
        d = c;
        c = b;
        b += std::rotl(sum, round.shifts[step % 4]);
    }
    state = {state[0] + a, state[1] + b, state[2] + c, state[3] + d};
}

RString RMD5Stream::HashText(const RString& text) {
    const std::string bytes = text.ConvertToNarrow();
    RMD5Stream hash;
    hash.Write(bytes.data(), static_cast<int32_t>(bytes.size()));
    hash.Finish();
    return hash.GetDigestText();
}
