#include "streams/audiofiles/RAudioSample.h"

#include <algorithm>
#include <cstring>
#include <new>
#include <utility>

#include "foundation/RThrow.h"
#include "streams/audiofiles/RSampleConversion.h"

namespace {

template <class T>
T Read(const uint8_t* value) noexcept {
    T result;
    std::memcpy(&result, value, sizeof(T));
    return result;
}

// The types of values in audio files: their size in bytes, and their conversion to a sample. The largest
// integer of each type becomes 1, except with 8 bits: there 127 is zero, 254 is 1, and 255 is a little more.
struct Unsigned8 {
    static constexpr size_t size = 1;
    static float Convert(const uint8_t* value) noexcept {
        return static_cast<float>(*value - 127) * 0.007874016f;
    }
};

struct Signed16 {
    static constexpr size_t size = 2;
    static float Convert(const uint8_t* value) noexcept {
        return static_cast<float>(Read<int16_t>(value)) * 3.0518509e-05f;
    }
};

struct Signed24 {
    static constexpr size_t size = 3;
    static float Convert(const uint8_t* value) noexcept {
        const int32_t number = static_cast<int8_t>(value[2]) * 65536 + value[1] * 256 + value[0];
        return static_cast<float>(number) * 1.1920930e-07f;
    }
};

struct Signed32 {
    static constexpr size_t size = 4;
    static float Convert(const uint8_t* value) noexcept {
        return static_cast<float>(Read<int32_t>(value) * 4.656613150633165e-10);
    }
};

// Mono sounds are scaled in single precision, like all channels of a FLAC file.
struct Signed32Mono {
    static constexpr size_t size = 4;
    static float Convert(const uint8_t* value) noexcept {
        return static_cast<float>(Read<int32_t>(value)) * 4.6566134e-10f;
    }
};

struct Float32 {
    static constexpr size_t size = 4;
    static float Convert(const uint8_t* value) noexcept { return RFiniteOrZero(Read<float>(value)); }
};

template <class Value>
void Spread(const uint8_t* source, float* const* targets, int32_t channelCount, int32_t count) {
    const auto spread = [=](auto channels) {
        for (size_t frame = 0; frame < static_cast<size_t>(count); ++frame)
            for (size_t channel = 0; channel < channels; ++channel)
                targets[channel][frame] = Value::Convert(source + (frame * channels + channel) * Value::size);
    };
    // If the number of channels is a constant, the compiler can convert several frames at once.
    if (channelCount == 1)
        spread(std::integral_constant<size_t, 1>());
    else if (channelCount == 2)
        spread(std::integral_constant<size_t, 2>());
    else
        spread(static_cast<size_t>(channelCount));
}

}  // namespace

void RAudioSample::SetSize(int32_t newChannelCount, int32_t newLength) {
    if (newChannelCount == channelCount && newLength == length) return;
    if (newChannelCount < 1 || newChannelCount > maximalChannelCount || newLength < 0)
        throw RException("Invalid size of an audio sample.", RException::InvalidArgument);
    blocks = {};
    length = 0;
    channelCount = newChannelCount;
    const size_t last = static_cast<size_t>(newLength) + 1;
    try {
        for (size_t channel = 0; channel < static_cast<size_t>(newChannelCount); ++channel) {
            blocks[channel] = std::make_unique_for_overwrite<float[]>(last + 1);
            blocks[channel][0] = 0.0f;
            blocks[channel][last] = 0.0f;
        }
    } catch (const std::bad_alloc&) {
        blocks = {};
        RThrow("Out of memory.");
    }
    length = newLength;
}

void RAudioSample::SetFormat(int32_t newChannelCount, double newRate, int32_t newLength, bool clear) {
    SetSize(newChannelCount, newLength);
    rate = newRate;
    if (!clear) return;
    for (int32_t channel = 0; channel < channelCount; ++channel)
        std::fill_n(GetChannel(channel), length, 0.0f);
}

void RAudioSample::Assign(const RAudioSample& other) {
    RAudioSample copy;
    copy.SetFormat(other.channelCount, other.rate, other.length, false);
    copy.scale = other.scale;
    copy.bits = other.bits;
    copy.isFloatSource = other.isFloatSource;
    for (int32_t channel = 0; channel < other.channelCount; ++channel)
        std::copy_n(other.GetChannel(channel), other.length, copy.GetChannel(channel));
    SwapSound(copy);
}

void RAudioSample::SwapSound(RAudioSample& other) noexcept {
    std::swap(blocks, other.blocks);
    std::swap(length, other.length);
    std::swap(channelCount, other.channelCount);
    std::swap(rate, other.rate);
    std::swap(scale, other.scale);
    std::swap(bits, other.bits);
    std::swap(isFloatSource, other.isFloatSource);
}

void RAudioSample::SetFromInterleaved(const void* data, int32_t byteCount, int32_t valueBits,
                                      int32_t newChannelCount, bool isFloat) {
    RCheckSourceBits(valueBits);
    const int32_t frameSize = valueBits / 8 * newChannelCount;
    SetSize(newChannelCount, frameSize > 0 ? byteCount / frameSize : 0);
    SetFrames(0, data, length, valueBits, isFloat);
}

void RAudioSample::SetFrames(int32_t first, const void* data, int32_t count, int32_t valueBits,
                             bool isFloat) {
    RCheckSourceBits(valueBits);
    std::array<float*, maximalChannelCount> targets{};
    for (int32_t channel = 0; channel < channelCount; ++channel)
        targets[static_cast<size_t>(channel)] = GetChannel(channel) + first;
    const auto spread = [&]<class Value>(Value) {
        Spread<Value>(static_cast<const uint8_t*>(data), targets.data(), channelCount, count);
    };
    if (valueBits == 8)
        spread(Unsigned8());
    else if (valueBits == 16)
        spread(Signed16());
    else if (valueBits == 24)
        spread(Signed24());
    else if (isFloat)
        spread(Float32());
    else if (channelCount == 1)
        spread(Signed32Mono());
    else
        spread(Signed32());
}
