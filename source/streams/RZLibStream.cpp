/*
 * Compresses data written to it into another stream, or decompresses data read from that stream,
 * depending on how it was opened. Both directions go through the `compressed` buffer, and Advance
 * counts the uncompressed bytes against the limit. A compressing stream needs Finish before Close
 * or another Open. A decompressing one fetches whole buffers, so it may take bytes from the source
 * that lie beyond the end of the compressed data.
 */
#include "streams/RZLibStream.h"

#include <zlib.h>

#include <algorithm>

#include "foundation/RThrow.h"

namespace {

[[noreturn]] void ThrowInvalidContent(RException::Code code) {
    RThrow(code, "Source compressed stream has invalid content.");
}

void EndDeflate(z_stream* state) {
    deflateEnd(state);
    delete state;
}

void EndInflate(z_stream* state) {
    inflateEnd(state);
    delete state;
}

}  // namespace

void RZLibStream::Open(RStream* stream, bool compress, int32_t quality, int64_t maximalSize) {
    Close();
    if (!stream) return;
    position = 0;
    limit = maximalSize;
    ended = false;
    if (compress) {
        deflater = State(new z_stream{}, EndDeflate);
        // Maps a quality of 1 to 100 to zlib's levels 0 to 9: 100 gives 99 / 10 = 9, 50 gives 4,
        // and 10 or less gives 0, which stores without compressing.
        if (deflateInit(deflater.get(), std::clamp((quality - 1) / 10, 0, 9)) != Z_OK) {
            deflater.reset();
            RThrow(RException::CannotOpen, "Could not initialize deflating.");
        }
    } else {
        inflater = State(new z_stream{}, EndInflate);
        if (inflateInit(inflater.get()) != Z_OK) {
            inflater.reset();
            RThrow(RException::CannotOpen, "Could not initialize inflating.");
        }
    }
    // Set only after zlib is ready, so a failed Open leaves the stream closed.
    subStream = stream;
}

void RZLibStream::Close() {
    // The deflater exists until Finish has written the end of the data. Closing earlier would
    // leave a truncated result, so it is refused.
    if (deflater) throw RException("ZLIB stream has not been terminated.", RException::InvalidData);
    inflater.reset();
    subStream = nullptr;
    ended = false;
}

// The limit applies to compression too, because more data could not be read back.
void RZLibStream::Advance(int64_t count) {
    position += count;
    if (position > limit) RThrow("Out of memory.");
}

void RZLibStream::Deflate(int flush) {
    do {
        deflater->next_out = compressed.data();
        deflater->avail_out = static_cast<uInt>(compressed.size());
        deflate(deflater.get(), flush);
        const auto produced = static_cast<int32_t>(compressed.size() - deflater->avail_out);
        // A completely filled buffer means that zlib may hold more output. Once some room is left,
        // it has also consumed all of the input, so the caller's data isn't needed any longer.
        if (produced > 0) subStream->Write(compressed.data(), produced);
    } while (deflater->avail_out == 0);
}

void RZLibStream::Write(const void* data, int32_t count) {
    if (!deflater) return RStream::Write(data, count);
    if (count <= 0) return;
    Advance(count);
    // zlib declares the input pointer without const, but deflate only reads from it.
    deflater->next_in = static_cast<Bytef*>(const_cast<void*>(data));
    deflater->avail_in = static_cast<uInt>(count);
    Deflate(Z_NO_FLUSH);
}

void RZLibStream::Finish() {
    if (!deflater) return;
    Deflate(Z_FINISH);
    // Marks the data as complete, so that Close succeeds and another Finish does nothing.
    deflater.reset();
}

int32_t RZLibStream::Read(void* buffer, int32_t count) {
    // Must come before the test of `inflater`, which is already gone at the end. The base class
    // would throw instead of returning 0.
    if (ended) return 0;
    if (!inflater) return RStream::Read(buffer, count);
    if (count <= 0) return 0;
    inflater->next_out = static_cast<Bytef*>(buffer);
    inflater->avail_out = static_cast<uInt>(count);
    while (!ended && inflater->avail_out > 0) {
        // Input left over from the previous call is still in `compressed` and must be used up
        // before the buffer is filled again.
        if (inflater->avail_in == 0) {
            const int32_t got = subStream->Read(compressed.data(), static_cast<int32_t>(compressed.size()));
            // Compressed data marks its own end, so a source that runs out before that mark is
            // incomplete.
            if (got <= 0) ThrowInvalidContent(RException::General);
            inflater->next_in = compressed.data();
            inflater->avail_in = static_cast<uInt>(got);
        }
        const int result = inflate(inflater.get(), Z_SYNC_FLUSH);
        ended = result == Z_STREAM_END;
        // Z_BUF_ERROR only says that no progress was possible. With no input left, that is
        // harmless, and the loop fetches more.
        const bool needsInput = result == Z_BUF_ERROR && inflater->avail_in == 0;
        if (!ended && result != Z_OK && !needsInput) ThrowInvalidContent(RException::InvalidData);
    }
    // Computed before the reset below, which deletes the state that holds `avail_out`.
    const int32_t produced = count - static_cast<int32_t>(inflater->avail_out);
    if (ended) inflater.reset();  // frees 40 KB
    Advance(produced);
    return produced;
}

bool RZLibStream::IsEndOfStream() {
    if (!subStream) return RStream::IsEndOfStream();
    // Without the end mark, the source must be at its end and no fetched input may be waiting.
    return ended || ((!inflater || inflater->avail_in == 0) && subStream->IsEndOfStream());
}

void RZLibStream::Flush() {
    if (!subStream) return RStream::Flush();
    subStream->Flush();
}
