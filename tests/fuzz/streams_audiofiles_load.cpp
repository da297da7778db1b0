// Loads any bytes as an audio file of each format. A sound that loads must be whole and finite.
#include <cmath>
#include <cstdlib>

#include "foundation/RException.h"
#include "streams/RMemoryStream.h"
#include "streams/audiofiles/RSampleBuffer.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    for (const auto load : {RSampleBuffer::LoadWAV, RSampleBuffer::LoadAIFF, RSampleBuffer::LoadRAF,
                            RSampleBuffer::LoadFLAC, RSampleBuffer::LoadMP3}) {
        RMemoryStream stream;
        stream.AttachBuffer(data, static_cast<int32_t>(size));
        RAudioSample sample;
        try {
            load(sample, stream);
        } catch (const RException&) {
            if (!sample.IsEmpty()) std::abort();
            continue;
        }
        if (!(sample.rate > 0) || !std::isfinite(sample.rate)) std::abort();
        for (int32_t channel = 0; channel < sample.GetChannelCount(); ++channel)
            for (int32_t i = 0; i < sample.GetLength(); ++i)
                if (!std::isfinite(sample.GetChannel(channel)[i])) std::abort();
    }
    return 0;
}
