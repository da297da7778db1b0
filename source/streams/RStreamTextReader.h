#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/texts/REncoding.h"
#include "streams/RStream.h"

// Reads lines of text from a stream, in a named encoding. It reads ahead by up to the buffer's size,
// so nobody else should read from the stream meanwhile. With a size of 1, everything after the last
// line stays in the stream.
class RStreamTextReader {
public:
    RStreamTextReader(RStream& source, const RString& encoding, int32_t bufferSize = 4096);

    // Reads the next line, without carriage returns and its end (a line feed or a 0). False at the end.
    bool ReadLine(std::u16string& line);
    bool ReadLine(RString& line);

    void SetEncoding(const RString& encoding);  // from the next line on

private:
    bool Fill();
    size_t FindLineEnd(std::string_view bytes) const;
    void Decode(std::string_view bytes, std::u16string& line) const;

    RStream& stream;
    const REncoding::Codec* codec = nullptr;
    size_t unitSize = 1;  // of the encoding, in bytes
    std::vector<char> buffer;
    size_t position = 0;
    size_t bufferedCount = 0;
    std::string longLine;  // a line that was never completely in the buffer
};
