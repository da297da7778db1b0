#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "foundation/RTaggedValue.h"
#include "foundation/texts/RString.h"

// A sound in memory: up to eight channels of float samples, where 1 is full scale. A new one has one channel
// and no samples. RSampleBuffer::LoadFile fills it from a file.
class RAudioSample {
public:
    static constexpr int32_t maximalChannelCount = 8;

    RAudioSample() = default;
    RAudioSample(const RAudioSample&) = delete;
    RAudioSample& operator=(const RAudioSample&) = delete;

    int32_t GetChannelCount() const noexcept { return channelCount; }
    int32_t GetLength() const noexcept { return length; }  // in frames: samples of each channel
    bool IsEmpty() const noexcept { return length < 1; }

    // A 0 stands before the first sample and behind the last one, for whoever interpolates.
    // Null for a channel that does not exist, and for a sample that never had a size.
    float* GetChannel(int32_t channel) noexcept {
        return blocks[static_cast<size_t>(channel)] ? blocks[static_cast<size_t>(channel)].get() + 1
                                                    : nullptr;
    }
    const float* GetChannel(int32_t channel) const noexcept {
        return const_cast<RAudioSample*>(this)->GetChannel(channel);
    }

    // A new size brings new samples, which have no values yet.
    void SetSize(int32_t newChannelCount, int32_t newLength);
    void SetFormat(int32_t newChannelCount, double newRate, int32_t newLength, bool clear);

    // Copies or exchanges the samples and what is known about them, not the name and the attachments.
    void Assign(const RAudioSample& other);
    void SwapSound(RAudioSample& other) noexcept;

    // Takes frames as files hold them: little-endian, with one value for each channel in turn. 8 bits are
    // unsigned with 127 as zero; 16, 24 and 32 bits are signed, unless 32 bits hold floats, as 64 always do.
    void SetFromInterleaved(const void* data, int32_t byteCount, int32_t valueBits, int32_t newChannelCount,
                            bool isFloat);
    // The same for a part of the frames, from `first` on; the sample has its size already.
    void SetFrames(int32_t first, const void* data, int32_t count, int32_t valueBits, bool isFloat);

    // What the file said.
    double rate = 44100.0;
    float scale = 0.0f;         // the amplitude of the largest integer, where a format has one
    int32_t bits = 16;          // of each value
    bool isFloatSource = true;  // the values were floats

    RString name;
    RTaggedDataTable attachments;

private:
    std::array<std::unique_ptr<float[]>, maximalChannelCount> blocks;  // each with the two zeros
    int32_t length = 0;
    int32_t channelCount = 1;
};
