#include <FLAC/stream_decoder.h>

#include <algorithm>
#include <cmath>
#include <exception>
#include <memory>

#include "foundation/RException.h"
#include "streams/RStream.h"
#include "streams/audiofiles/RAudioChunks.h"
#include "streams/audiofiles/RSampleBuffer.h"
#include "streams/audiofiles/RSampleConversion.h"

namespace {

// The data that the decoder's callbacks use.
struct RFlacClientData {
    RStream& stream;
    RAudioSample sample{};
    FLAC__StreamMetadata_StreamInfo info{};  // all 0 until the header has been read
    int32_t end = 0;                         // the frame after the last one that was decoded
    std::exception_ptr failure{};            // thrown by the stream; it must not pass through the decoder

    // Fills the samples up to `position` with silence, in place of frames that were too damaged to decode.
    void FillUpTo(int32_t position) {
        for (int32_t channel = 0; position > end && channel < sample.GetChannelCount(); ++channel)
            std::fill(sample.GetChannel(channel) + end, sample.GetChannel(channel) + position, 0.0f);
        end = std::max(end, position);
    }
};

FLAC__StreamDecoderReadStatus RFlacRead(const FLAC__StreamDecoder*, FLAC__byte* buffer, size_t* byteCount,
                                        void* clientData) {
    auto& client = *static_cast<RFlacClientData*>(clientData);
    try {
        const size_t requested = std::min<size_t>(*byteCount, INT32_MAX);
        *byteCount = static_cast<size_t>(client.stream.Read(buffer, static_cast<int32_t>(requested)));
    } catch (...) {
        client.failure = std::current_exception();
        return FLAC__STREAM_DECODER_READ_STATUS_ABORT;
    }
    return *byteCount > 0 ? FLAC__STREAM_DECODER_READ_STATUS_CONTINUE
                          : FLAC__STREAM_DECODER_READ_STATUS_END_OF_STREAM;
}

void RFlacMetadata(const FLAC__StreamDecoder*, const FLAC__StreamMetadata* block, void* clientData) {
    if (block->type == FLAC__METADATA_TYPE_STREAMINFO)
        static_cast<RFlacClientData*>(clientData)->info = block->data.stream_info;
}

// Each frame contains its position, so the sound after a damaged frame stays in time.
FLAC__StreamDecoderWriteStatus RFlacWrite(const FLAC__StreamDecoder*, const FLAC__Frame* frame,
                                          const FLAC__int32* const* channels, void* clientData) {
    auto& client = *static_cast<RFlacClientData*>(clientData);
    RAudioSample& sample = client.sample;
    const uint64_t first = frame->header.number.sample_number;
    const auto count = static_cast<int32_t>(frame->header.blocksize);
    const auto length = static_cast<uint64_t>(sample.GetLength());
    if (static_cast<int32_t>(frame->header.channels) != sample.GetChannelCount() ||
        static_cast<int32_t>(frame->header.bits_per_sample) != sample.bits || first > length ||
        frame->header.blocksize > length - first)
        return FLAC__STREAM_DECODER_WRITE_STATUS_ABORT;

    const auto position = static_cast<int32_t>(first);
    const float factor = std::ldexp(4.6566134e-10f, 32 - sample.bits);
    client.FillUpTo(position);
    for (int32_t channel = 0; channel < sample.GetChannelCount(); ++channel)
        RConvertAndScaleInt32(sample.GetChannel(channel) + position, channels[channel], count, factor);
    client.end = std::max(client.end, position + count);
    return FLAC__STREAM_DECODER_WRITE_STATUS_CONTINUE;
}

void IgnoreError(const FLAC__StreamDecoder*, FLAC__StreamDecoderErrorStatus, void*) {}

// No FLAC frame contains more samples per byte than this, so a short file can't claim to be a long sound.
constexpr int64_t maximalSamplesPerByte = 8192;

}  // namespace

void RSampleBuffer::LoadFLAC(RAudioSample& sample, RStream& stream) {
    RFlacClientData client{stream};
    const int64_t byteCount = RGetBytesLeft(stream);
    const std::unique_ptr<FLAC__StreamDecoder, decltype(&FLAC__stream_decoder_delete)> decoder(
        FLAC__stream_decoder_new(), FLAC__stream_decoder_delete);
    if (!decoder) throw RException("Error allocating flac decoder.");
    if (FLAC__stream_decoder_init_stream(decoder.get(), RFlacRead, nullptr, nullptr, nullptr, nullptr,
                                         RFlacWrite, RFlacMetadata, IgnoreError,
                                         &client) != FLAC__STREAM_DECODER_INIT_STATUS_OK)
        throw RException("Error initializing flac decoder.");

    const auto check = [&](bool succeeded) {
        if (client.failure) std::rethrow_exception(client.failure);
        if (!succeeded) throw RException("Could not load flac file.");
    };
    check(FLAC__stream_decoder_process_until_end_of_metadata(decoder.get()));
    const FLAC__StreamMetadata_StreamInfo& info = client.info;
    const uint64_t maximalLength = std::min<int64_t>(byteCount * maximalSamplesPerByte, INT32_MAX);
    check(info.bits_per_sample >= 8 && info.sample_rate >= 11000 && info.channels >= 1 &&
          info.channels <= RAudioSample::maximalChannelCount && info.total_samples >= 1 &&
          info.total_samples <= maximalLength);
    client.sample.bits = static_cast<int32_t>(info.bits_per_sample);
    client.sample.SetFormat(static_cast<int32_t>(info.channels), info.sample_rate,
                            static_cast<int32_t>(info.total_samples), false);

    // The decoder stops at some damaged frames, but continues after them if it is called again.
    while (!FLAC__stream_decoder_process_until_end_of_stream(decoder.get()))
        check(FLAC__stream_decoder_get_state(decoder.get()) <= FLAC__STREAM_DECODER_END_OF_STREAM);
    check(client.end > 0);
    client.FillUpTo(client.sample.GetLength());
    sample.SwapSound(client.sample);
}
