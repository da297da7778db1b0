#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "foundation/RTaggedValue.h"
#include "foundation/texts/RString.h"

// A sound in memory: up to eight channels of float samples, where 1 is full scale. A new object has one
// channel and no samples. RSampleBuffer::LoadFile fills it from a file.
class RAudioSample {
public:
    static constexpr int32_t maximalChannelCount = 8;

    RAudioSample() = default;
    RAudioSample(const RAudioSample&) = delete;
    RAudioSample& operator=(const RAudioSample&) = delete;

    int32_t GetChannelCount() const noexcept { return channelCount; }
    int32_t GetLength() const noexcept { return length; }  // in frames (samples per channel)
    bool IsEmpty() const noexcept { return length < 1; }

    // Returns the samples of a channel, with a 0 before the first and after the last one for interpolation.
    // Returns null if there is no such channel, or if the sample has never been given a size.
    float* GetChannel(int32_t channel) noexcept {
        return blocks[static_cast<size_t>(channel)] ? blocks[static_cast<size_t>(channel)].get() + 1
                                                    : nullptr;
    }
    const float* GetChannel(int32_t channel) const noexcept {
        return const_cast<RAudioSample*>(this)->GetChannel(channel);
    }

    // If the size changes, the sample gets new memory, which is not initialised.
    void SetSize(int32_t newChannelCount, int32_t newLength);
    void SetFormat(int32_t newChannelCount, double newRate, int32_t newLength, bool clear);

    // Copy or exchange the samples and their properties, but not the name and the attachments.
    void Assign(const RAudioSample& other);
    void SwapSound(RAudioSample& other) noexcept;

    // Converts interleaved, little-endian frames. 8-bit values are unsigned, with 127 as zero. Values of 16,
    // 24 and 32 bits are signed integers. 32-bit values can also be floats.
    void SetFromInterleaved(const void* data, int32_t byteCount, int32_t valueBits, int32_t newChannelCount,
                            bool isFloat);
    // The same for `count` frames, stored from frame `first` on. The sample must already have its size.
    void SetFrames(int32_t first, const void* data, int32_t count, int32_t valueBits, bool isFloat);

    // Properties of the file from which the samples were loaded.
    double rate = 44100.0;
    float scale = 0.0f;         // the amplitude of the largest integer, if the format stores it
    int32_t bits = 16;          // per value
    bool isFloatSource = true;  // the values were floats

    RString name;
    RTaggedDataTable attachments;

private:
    std::array<std::unique_ptr<float[]>, maximalChannelCount> blocks;  // including the zeros at both ends
    int32_t length = 0;
    int32_t channelCount = 1;
};
