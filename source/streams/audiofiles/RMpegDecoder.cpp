#include "streams/audiofiles/RMpegDecoder.h"

#include <mpg123.h>

#include "streams/audiofiles/RAudioChunks.h"
#include "streams/audiofiles/RMpegInput.h"

void RMpegDecoder::Delete::operator()(mpg123_handle* handle) const noexcept {
    mpg123_delete(handle);
}

bool RMpegDecoder::Open() {
    handle.reset(mpg123_new(nullptr, nullptr));
    if (!handle) return false;
    mpg123_param(handle.get(), MPG123_ADD_FLAGS, MPG123_QUIET, 0.0);
    mpg123_format_none(handle.get());
    mpg123_format2(handle.get(), 0, MPG123_MONO | MPG123_STEREO, MPG123_ENC_SIGNED_16);

    size_t written;
    long foundRate;
    int encoding;
    if (mpg123_open_feed(handle.get()) != MPG123_OK || Decode(nullptr, 0, written) != MPG123_NEW_FORMAT ||
        mpg123_getformat(handle.get(), &foundRate, &channelCount, &encoding) != MPG123_OK)
        return false;
    rate = static_cast<int32_t>(foundRate);

    // Frames of another format are made like the first, and junk between them may have any length.
    mpg123_format_none(handle.get());
    mpg123_format(handle.get(), foundRate, channelCount, MPG123_ENC_SIGNED_16);
    mpg123_param(handle.get(), MPG123_RESYNC_LIMIT, -1, 0.0);
    return true;
}

int32_t RMpegDecoder::Read(void* buffer, int32_t byteCount) {
    size_t written = 0;
    const int result = Decode(buffer, byteCount, written);
    if (result != MPG123_OK && result != MPG123_NEED_MORE && result != MPG123_DONE)
        RThrowInvalidAudio("Error decompressing MPEG stream.");
    return static_cast<int32_t>(written);
}

// Gives the decoder what it needs to write something, or to find out what it reads.
int RMpegDecoder::Decode(void* buffer, int32_t byteCount, size_t& written) {
    for (int32_t count = 0;;) {
        const int result = mpg123_decode(handle.get(), bytes.data(), static_cast<size_t>(count), buffer,
                                         static_cast<size_t>(byteCount), &written);
        if (result != MPG123_NEED_MORE || written > 0) return result;
        count = input.Read(bytes.data(), bytes.size());
        if (count <= 0) return result;
    }
}
