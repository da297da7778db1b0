#include <FLAC/stream_decoder.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <exception>
#include <memory>

#include "foundation/RException.h"
#include "streams/RMemoryStream.h"
#include "streams/audiofiles/RSampleBuffer.h"
#include "streams/audiofiles/RSampleConversion.h"

namespace {

// The data that the decoder's callbacks use.
struct RFlacClientData {
    RStream& stream;
    FLAC__StreamMetadata_StreamInfo info{};  // all 0 until the header has been read
    std::array<RMemoryStream, RAudioSample::maximalChannelCount> channels{};  // decoded 32-bit integers
    std::exception_ptr failure{};  // thrown by a stream; it must not pass through the decoder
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

FLAC__StreamDecoderWriteStatus RFlacWrite(const FLAC__StreamDecoder*, const FLAC__Frame* frame,
                                          const FLAC__int32* const* channels, void* clientData) {
    auto& client = *static_cast<RFlacClientData*>(clientData);
    constexpr int64_t maximalSize = INT32_MAX;  // a small file can contain days of silence
    if (frame->header.channels != client.info.channels ||
        frame->header.bits_per_sample != client.info.bits_per_sample ||
        client.channels[0].GetSize() * client.info.channels > maximalSize)
        return FLAC__STREAM_DECODER_WRITE_STATUS_ABORT;
    try {
        for (size_t channel = 0; channel < client.info.channels; ++channel)
            client.channels[channel].Write(
                channels[channel], static_cast<int32_t>(frame->header.blocksize * sizeof(FLAC__int32)));
    } catch (...) {
        client.failure = std::current_exception();
        return FLAC__STREAM_DECODER_WRITE_STATUS_ABORT;
    }
    return FLAC__STREAM_DECODER_WRITE_STATUS_CONTINUE;
}

void IgnoreError(const FLAC__StreamDecoder*, FLAC__StreamDecoderErrorStatus, void*) {}

}  // namespace

void RSampleBuffer::LoadFLAC(RAudioSample& sample, RStream& stream) {
    RFlacClientData client{stream};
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
    check(info.bits_per_sample >= 8 && info.sample_rate >= 11000 && info.channels >= 1 &&
          info.channels <= RAudioSample::maximalChannelCount && info.total_samples >= 1);

    // The decoder stops at some damaged frames, but continues after them if it is called again.
    while (!FLAC__stream_decoder_process_until_end_of_stream(decoder.get()))
        check(FLAC__stream_decoder_get_state(decoder.get()) <= FLAC__STREAM_DECODER_END_OF_STREAM);

    // The length is that of the decoded sound, because the header may claim any.
    const auto length = static_cast<int32_t>(client.channels[0].GetSize() / sizeof(int32_t));
    check(length > 0);
    RAudioSample loaded;
    loaded.bits = static_cast<int32_t>(info.bits_per_sample);
    loaded.SetFormat(static_cast<int32_t>(info.channels), info.sample_rate, length, false);
    const float factor = std::ldexp(4.6566134e-10f, 32 - loaded.bits);
    for (int32_t channel = 0; channel < loaded.GetChannelCount(); ++channel) {
        RMemoryStream& decoded = client.channels[static_cast<size_t>(channel)];
        decoded.Seek(0);
        RConvertAndScaleInt32(loaded.GetChannel(channel),
                              reinterpret_cast<const int32_t*>(decoded.GetCurrentPointer()), length, factor);
    }
    sample.SwapSound(loaded);
}
