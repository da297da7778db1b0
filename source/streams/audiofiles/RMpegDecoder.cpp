#include "streams/audiofiles/RMpegDecoder.h"

#include <mpg123.h>

#include <utility>
#include <vector>

#include "foundation/RThrow.h"
#include "streams/RStream.h"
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

    Frame none;
    long foundRate;
    int encoding;
    if (mpg123_open_feed(handle.get()) != MPG123_OK || Decode(none) != MPG123_NEW_FORMAT ||
        mpg123_getformat(handle.get(), &foundRate, &channelCount, &encoding) != MPG123_OK)
        return false;
    rate = static_cast<int32_t>(foundRate);
    frameEnd = mpg123_framepos(handle.get());

    // From now on, convert frames of other formats to that of the first, and skip any amount of junk.
    mpg123_format_none(handle.get());
    mpg123_format(handle.get(), foundRate, channelCount, MPG123_ENC_SIGNED_16);
    mpg123_param(handle.get(), MPG123_RESYNC_LIMIT, -1, 0.0);
    return true;
}

// A frame begins with eleven set bits. Images, programs and other kinds of audio contain such bits too, and
// would be decoded to noise. But in MPEG audio, each frame follows directly after the last one. So frames
// that stand alone are dropped, and if there are many of them, the input isn't MPEG audio.
void RMpegDecoder::DecodeTo(RStream& samples) {
    int64_t frameCount = 0;
    int64_t strayCount = 0;
    std::vector<unsigned char> stray;
    Frame frame;
    int result = Decode(frame);
    for (; result == MPG123_OK || result == MPG123_NEW_FORMAT; result = Decode(frame)) {
        if (result == MPG123_NEW_FORMAT) continue;
        if (!FollowsPreviousFrame()) {
            ++strayCount;
            stray.assign(frame.samples, frame.samples + frame.byteCount);
            continue;
        }
        ++frameCount;
        samples.Write(stray.data(), static_cast<int32_t>(stray.size()));
        stray.clear();
        samples.Write(frame.samples, static_cast<int32_t>(frame.byteCount));
    }
    const bool isAtEnd = result == MPG123_NEED_MORE || result == MPG123_DONE;
    if (!isAtEnd || frameCount < strayCount) RThrowInvalidContents("Error decompressing MPEG stream.");
}

// Returns whether the current frame starts where the last one ended. Always false for layer 1: it was made
// for cassettes, and its frames begin like the runs of FF in programs.
bool RMpegDecoder::FollowsPreviousFrame() {
    mpg123_frameinfo info;
    mpg123_info(handle.get(), &info);
    const int64_t start = mpg123_framepos(handle.get());
    const int64_t lastEnd = std::exchange(frameEnd, start + info.framesize);
    return start == lastEnd && info.layer > 1;
}

// Feeds the decoder with input until it returns a frame, a new format or an error, or the input ends.
int RMpegDecoder::Decode(Frame& frame) {
    for (;;) {
        off_t number;
        const int result = mpg123_decode_frame(handle.get(), &number, &frame.samples, &frame.byteCount);
        if (result != MPG123_NEED_MORE) return result;
        const int32_t count = input.Read(bytes.data(), bytes.size());
        if (count <= 0 || mpg123_feed(handle.get(), bytes.data(), static_cast<size_t>(count)) != MPG123_OK)
            return result;
    }
}
