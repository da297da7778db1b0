#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "foundation/texts/REncoding.h"
#include "streams/RStream.h"

// Writes text to a stream, in a named encoding. Call Close before you use the stream again, because some of
// the text may still be in the buffer. The destructor closes the writer too, but can't report errors.
class RStreamTextWriter {
public:
    RStreamTextWriter(RStream& target, const RString& encoding, int32_t bufferSize = 4096);
    ~RStreamTextWriter();
    RStreamTextWriter(const RStreamTextWriter&) = delete;
    RStreamTextWriter& operator=(const RStreamTextWriter&) = delete;

    void Write(std::u16string_view text);
    void Write(const RString& text);
    void WriteLine(const RString& text);
    void Close();

private:
    RStream* stream;
    const REncoding::Codec& codec;
    std::string pending;
    size_t limit;
};
