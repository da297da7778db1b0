/*
 * Encodes text into `pending` and passes it on once `limit` bytes have gathered. The constructor
 * writes the encoding's header straight to the stream, so it precedes all text. Close writes the
 * rest and lets go of the stream, so nothing may be written afterwards.
 */
#include "streams/RStreamTextWriter.h"

#include <algorithm>
#include <utility>

RStreamTextWriter::RStreamTextWriter(RStream& target, const RString& encoding, int32_t bufferSize)
    : stream(&target),
      codec(REncoding::GetCodec(encoding)),
      limit(static_cast<size_t>(std::max(bufferSize, 1))) {
    const std::string_view header = codec.GetHeader();
    if (!header.empty()) target.Write(header.data(), static_cast<int32_t>(header.size()));
}

RStreamTextWriter::~RStreamTextWriter() {
    try {
        Close();
    } catch (...) {
    }
}

void RStreamTextWriter::Write(std::u16string_view text) {
    codec.Encode(text, pending);
    // The limit is a threshold, not a maximum: a long text is encoded completely and then written
    // in one go.
    if (pending.size() < limit) return;
    stream->Write(pending.data(), static_cast<int32_t>(pending.size()));
    pending.clear();
}

void RStreamTextWriter::Write(const RString& text) {
    std::u16string scratch;
    Write(text.GetWideBuffer(scratch));
}

void RStreamTextWriter::WriteLine(const RString& text) {
    Write(text);
    Write(u"\n");
}

void RStreamTextWriter::Close() {
    // Cleared before the write, so if that throws, the destructor doesn't try again.
    RStream* const last = std::exchange(stream, nullptr);
    if (last && !pending.empty()) last->Write(pending.data(), static_cast<int32_t>(pending.size()));
}
