#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/texts/REncoding.h"
#include "streams/RStream.h"

// Reads a stream as lines of text in a named encoding. It reads ahead by up to its buffer's size, so the
// stream is its own until the end; a size of 1 leaves everything behind the last line in the stream.
class RStreamTextReader {
public:
    RStreamTextReader(RStream& source, const RString& encoding, int32_t bufferSize = 4096);

    // The next line without its end (a line feed or a 0) and without carriage returns; false at the end.
    bool ReadLine(std::u16string& line);
    bool ReadLine(RString& line);

    void SetEncoding(const RString& encoding);  // from the next line on

    // For a text that names its own encoding: the line that was read last is decoded in this one, too. False
    // when that changes nothing.
    bool CorrectEncoding(const RString& encoding, std::u16string& lastLine);

private:
    bool Fill();
    size_t FindLineEnd(std::string_view bytes) const;
    void Decode(std::string_view bytes, std::u16string& line) const;

    RStream& stream;
    const REncoding::Codec* codec = nullptr;
    size_t unitSize = 1;  // of the encoding, in bytes
    std::vector<char> buffer;
    size_t position = 0;
    size_t held = 0;
    std::string longLine;       // the start of a line that is not whole in the buffer
    std::string_view lastLine;  // its bytes, where they stand
};
