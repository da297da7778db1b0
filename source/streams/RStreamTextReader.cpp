/*
 * Splits a stream into lines before decoding them. Fill keeps at least one whole code unit in the
 * buffer, FindLineEnd searches the raw bytes, and Decode converts a line once all of it is known.
 * A line that continues beyond the buffer is collected in `longLine`. The constructor first
 * consumes the header that the encoding asks for and throws if the stream starts differently.
 */
#include "streams/RStreamTextReader.h"

#include <algorithm>

#include "foundation/RException.h"

RStreamTextReader::RStreamTextReader(RStream& source, const RString& encoding, int32_t bufferSize)
    : stream(source), buffer(static_cast<size_t>(std::max(bufferSize, 1))) {
    SetEncoding(encoding);
    const std::string_view header = codec->GetHeader();
    std::string found(header.size(), 0);
    if (!header.empty()) stream.ReadExactly(found.data(), static_cast<int32_t>(found.size()));
    if (found != header) throw RException("Invalid UTF8 header.");
}

void RStreamTextReader::SetEncoding(const RString& encoding) {
    codec = &REncoding::GetCodec(encoding);
    unitSize = static_cast<size_t>(codec->GetUnitSize());
    // Fill needs room for a whole code unit. A smaller buffer would make it request 0 bytes and
    // report the end too early.
    buffer.resize(std::max(buffer.size(), unitSize));
}

// Makes sure that the buffer contains at least one whole code unit. Returns false at the end of the stream.
bool RStreamTextReader::Fill() {
    while (bufferedCount - position < unitSize) {
        // Moves the unread bytes, such as the first half of a code unit, to the front, so that the
        // rest can be read in behind them.
        std::copy(buffer.begin() + position, buffer.begin() + bufferedCount, buffer.begin());
        bufferedCount -= position;
        position = 0;
        const int32_t count =
            stream.Read(buffer.data() + bufferedCount, static_cast<int32_t>(buffer.size() - bufferedCount));
        if (count < 1) return false;
        bufferedCount += static_cast<size_t>(count);
    }
    return true;
}

// Returns the length of the first line in `bytes`, or of all whole code units if it doesn't end there.
size_t RStreamTextReader::FindLineEnd(std::string_view bytes) const {
    size_t end = 0;
    if (unitSize == 1) {
        while (end < bytes.size() && bytes[end] != 0 && bytes[end] != '\n')
            ++end;
        return end;
    }
    // Units have two bytes here, the low one first. Both must be checked: 0x010A has the low byte
    // of a line feed but doesn't end the line. An odd byte at the end isn't counted.
    while (end + 1 < bytes.size() && (bytes[end + 1] != 0 || (bytes[end] != 0 && bytes[end] != '\n')))
        end += 2;
    return end;
}

bool RStreamTextReader::ReadLine(std::u16string& line) {
    line.clear();
    longLine.clear();
    bool ended = false;
    while (!ended && Fill()) {
        const std::string_view bytes(buffer.data() + position, bufferedCount - position);
        const size_t length = FindLineEnd(bytes);
        // A line end was found if a whole unit follows the length. In "ab\ncd", 2 + 1 <= 5 holds
        // and the position moves by 3. In "cd", 2 + 1 > 2, so the line goes on.
        ended = length + unitSize <= bytes.size();
        position += length + (ended ? unitSize : 0);
        if (ended && longLine.empty())
            Decode(bytes.substr(0, length), line);
        else
            longLine += bytes.substr(0, length);
    }
    // Decoding all pieces together keeps a character intact whose bytes were split between two
    // fills.
    if (!longLine.empty()) Decode(longLine, line);
    // An empty line counts if it has an end. Text at the end of the stream counts without one.
    return ended || !line.empty();
}

void RStreamTextReader::Decode(std::string_view bytes, std::u16string& line) const {
    codec->Decode(bytes, line);
    // The byte may also be half of another character. The search only saves time, and the erase
    // compares whole characters.
    if (bytes.find('\r') != bytes.npos) std::erase(line, u'\r');
}

bool RStreamTextReader::ReadLine(RString& line) {
    std::u16string text;
    const bool found = ReadLine(text);
    line = RString::FromWideText(text);
    return found;
}
