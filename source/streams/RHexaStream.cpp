/*
 * Converts between bytes and pairs of hexadecimal digits in pieces of at most 128 bytes, so that
 * the digits of a piece fit a buffer of 256 characters on the stack.
 */
#include "streams/RHexaStream.h"

#include <algorithm>
#include <array>

void RHexaStream::Write(const void* data, int32_t count) {
    static constexpr char hexDigits[] = "0123456789ABCDEF";
    const auto* bytes = static_cast<const uint8_t*>(data);
    std::array<char, 256> text;
    while (count > 0) {
        const int32_t piece = std::min(count, 128);
        for (size_t i = 0; i < static_cast<size_t>(piece); ++i) {
            text[2 * i] = hexDigits[bytes[i] >> 4];
            text[2 * i + 1] = hexDigits[bytes[i] & 15];
        }
        digits.Write(text.data(), 2 * piece);
        bytes += piece;
        count -= piece;
    }
}

int32_t RHexaStream::Read(void* buffer, int32_t count) {
    auto* bytes = static_cast<uint8_t*>(buffer);
    std::array<uint8_t, 256> text;
    int32_t total = 0;
    while (total < count) {
        const int32_t requested = std::min(count - total, 128);
        // Two digits make a byte, so the division drops an odd digit at the end of the stream: 7
        // digits give 3 bytes.
        const int32_t got = digits.Read(text.data(), 2 * requested) / 2;
        for (size_t i = 0; i < static_cast<size_t>(got); ++i)
            *bytes++ =
                static_cast<uint8_t>(16 * RHexDigitValue(text[2 * i]) + RHexDigitValue(text[2 * i + 1]));
        total += got;
        // A short piece means that the digits have run out, so the caller gets the bytes so far.
        if (got < requested) break;
    }
    return total;
}
