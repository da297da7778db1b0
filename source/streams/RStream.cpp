/*
 * Provides the defaults of the stream interface. The basic operations throw until a subclass
 * overrides them, while the helpers for text, lines, skipping and copying are built on the virtual
 * Read, Write, GetPosition and GetSize. A subclass with these few methods therefore gets the rest,
 * and may replace a slow default by a faster one. The loops take a short count from Read as the
 * end of the data, so an override must fill the request whenever it can.
 */
#include "streams/RStream.h"

#include <algorithm>
#include <array>
#include <string>

#include "foundation/RThrow.h"
#include "streams/RHexaStream.h"
#include "streams/RMemoryStream.h"

RStream* RStream::GetSubStream() {
    RThrowNotImplemented("return substream");
}

void RStream::Write(const void*, int32_t) {
    RThrowNotImplemented("write to stream");
}

int32_t RStream::Read(void*, int32_t) {
    RThrowNotImplemented("read from stream");
}

int64_t RStream::GetPosition() {
    RThrowNotImplemented("get stream position");
}

void RStream::Flush() {
    RThrowNotImplemented("flush stream");
}

bool RStream::IsEndOfStream() {
    RThrowNotImplemented("end of stream test");
}

void RStream::Truncate() {
    RThrowNotImplemented("truncate stream");
}

int64_t RStream::GetSize() {
    RThrowNotImplemented("stream size detection");
}

void RStream::WriteZeros(int32_t count) {
    static constexpr std::array<char, 1024> zeros{};
    // The last subtraction may make the count negative, which ends the loop: 1500 zeros are
    // written as 1024 and 476, and the count goes from 1500 to 476 to -548.
    for (; count > 0; count -= static_cast<int32_t>(zeros.size()))
        Write(zeros.data(), std::min(count, static_cast<int32_t>(zeros.size())));
}

void RStream::WriteText(const RString& text) {
    const std::string bytes = text.ConvertToUTF8();
    Write(bytes.data(), static_cast<int32_t>(bytes.size()));
}

void RStream::WriteTextLine(const RString& text) {
    WriteText(text);
    Write("\n", 1);
}

RStream::LineStatus RStream::ReadLineToBuffer(char* buffer, int32_t size) {
    // Stays NoMoreLines until a character is stored. Text at the end of the stream thus counts as
    // a line even without a line feed, but an empty rest doesn't.
    LineStatus status = NoMoreLines;
    for (; size > 1;) {
        char byte;
        // Reading single bytes leaves everything after the line in the stream for the next caller.
        if (Read(&byte, 1) < 1) {
            *buffer = 0;
            return status;
        }
        if (byte == 0 || byte == '\n') {
            *buffer = 0;
            return LineEnded;
        }
        if (byte == '\r') continue;
        *buffer++ = byte;
        --size;
        status = LineEnded;
    }
    *buffer = 0;
    return LineGoesOn;
}

void RStream::Seek(int64_t offset, int32_t origin) {
    int64_t distance = offset;
    // Each origin is converted to a distance from the current position. At position 100 of 250,
    // offset 130 from the start gives 30, and offset -50 from the end gives -50 + 150 = 100.
    if (origin == FromStart)
        distance -= GetPosition();
    else if (origin == FromEnd)
        distance += GetSize() - GetPosition();
    else if (origin != FromCurrent)
        throw RException("Invalid seek origin.", RException::InvalidArgument);
    if (distance < 0) RThrowNotImplemented("backward seek in a stream");

    std::array<char, 1024> skipped;
    while (distance > 0) {
        const auto piece = static_cast<int32_t>(std::min<int64_t>(distance, skipped.size()));
        // Fewer bytes than requested mean the end of the stream, where the seek stops without an
        // error.
        if (Read(skipped.data(), piece) < piece) return;
        distance -= piece;
    }
}

RString RStream::ReadLine() {
    RString line;
    if (!TryReadLine(line)) RThrow(RException::InvalidData, "Could not load a line from stream.");
    return line;
}

bool RStream::TryReadLine(RString& line) {
    line.Clear();
    std::array<char, 256> piece;
    LineStatus status;
    do {
        status = ReadLineToBuffer(piece.data(), static_cast<int32_t>(piece.size()));
        line.AppendText(piece.data());
    } while (status == LineGoesOn);
    // If the stream ends just after a full piece, the last status is NoMoreLines although there is
    // text. For a final line of 255 characters, the first call returns LineGoesOn and the second
    // finds nothing, so the text itself must be checked.
    return status == LineEnded || !line.IsEmpty();
}

RString RStream::ReadAllAsHex(bool fromStart) {
    if (fromStart) Seek(0);
    RMemoryStream text;
    RHexaStream digits(text);
    std::array<char, 4096> block;
    // A negative count would be true as a condition, so it is raised to 0 to end the loop.
    while (const int32_t count = std::max(Read(block.data(), static_cast<int32_t>(block.size())), 0))
        digits.Write(block.data(), count);
    return RString::FromUTF8(*text.GetBuffer());
}

RString RStream::ReadAllAsText(bool fromStart) {
    if (fromStart) Seek(0);
    RString result;
    std::array<char, 256> bytes;
    std::array<char16_t, 256> text;
    int32_t count;
    while ((count = Read(bytes.data(), static_cast<int32_t>(bytes.size()))) > 0) {
        size_t length = 0;
        for (int32_t i = 0; i < count; ++i) {
            // 8-bit text is always sign-extended.
            const auto unit = static_cast<char16_t>(static_cast<signed char>(bytes[i]));
            // A 0 becomes a line feed, and other control characters except tabs and line feeds are
            // dropped, including carriage returns. Bytes from 128 up pass the test for 32, because
            // the extension makes them large: 0xE9 becomes 0xFFE9.
            if (unit == 0)
                text[length++] = u'\n';
            else if (unit >= 32 || unit == u'\t' || unit == u'\n')
                text[length++] = unit;
        }
        result.AppendWide({text.data(), length});
    }
    return result;
}

void RStream::CopyTo(RStream& target) {
    std::array<char, 4096> block;
    int32_t count;
    do {
        count = Read(block.data(), static_cast<int32_t>(block.size()));
        if (count > 0) target.Write(block.data(), count);
    } while (count == static_cast<int32_t>(block.size()));
}

void RStream::ReadExactly(void* buffer, int32_t count) {
    // When this throws, the buffer may already hold some of the data, and the stream has moved
    // past it.
    if (Read(buffer, count) != count) ThrowReadError();
}

void RStream::ThrowReadError() {
    RThrow(RException::InvalidData, "Could not read required data from stream.");
}
