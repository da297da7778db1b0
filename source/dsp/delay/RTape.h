#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "dsp/delay/RTapeSupply.h"

// The memory of a delay line: records up to eight channels and reads them back. Read positions are given as
// ages, in frames behind the write position. They only move forward.
//
// The memory is a ring of pieces. When the write position catches up with the oldest sound that is still
// needed, another piece is inserted, so the tape can have any length.
class RTape {
public:
    static constexpr int32_t maximalChannelCount = 8;
    static constexpr int32_t maximalRun = 128;
    static constexpr int32_t lookAhead = 9;  // frames that the interpolation needs after the read position

    RTape() = default;
    ~RTape() { Reset(); }
    RTape(const RTape&) = delete;
    RTape& operator=(const RTape&) = delete;

    void Prepare(int32_t newChannelCount);  // erases everything
    int32_t GetChannelCount() const noexcept { return channelCount; }

    // --- On the audio thread -------------------------------------------------------------------------------
    void Reset() noexcept;  // erases everything and releases the memory

    // Returns how many frames can be written before the next call, or 0 if there is no memory.
    int32_t GetRoom() noexcept {
        return newest && writeFrame < pieceLength ? pieceLength - writeFrame : AddPiece();
    }
    float* GetWritePointer(int32_t channel) noexcept {
        return newest->samples + channel * pieceLength + writeFrame;
    }
    void Advance(int32_t count) noexcept {
        writeFrame += count;
        recordedLength += count;
    }
    void EraseBefore(int32_t age) noexcept;  // erases older sound

    // Frames that follow each other in memory.
    struct Section {
        const float* GetSound(int32_t channel) const noexcept { return samples + channel * stride; }

        int32_t length;  // in frames
        const float* samples;
        int32_t stride;  // from one channel to the next
    };
    // Returns the section that begins at this age. Before the first recorded frame there is silence.
    Section Find(int32_t age) const noexcept;

    // Reads with interpolation, at any playback rate. Frames that are not recorded yet are like the last one.
    using Sound = std::array<std::array<float, maximalRun>, maximalChannelCount>;
    void Read(double age, double rate, Sound& sound, int32_t count) const noexcept;

private:
    static constexpr int32_t margin = 8;  // frames that the interpolation reads on each side of a position

    int32_t AddPiece() noexcept;
    void EraseOldest() noexcept;
    void Copy(int32_t age, int32_t channel, float* dst, int32_t count) const noexcept;

    int32_t channelCount = 0;
    int32_t pieceLength = 0;  // in frames

    RTapePiece* newest = nullptr;
    RTapePiece* oldest = nullptr;  // pieces between the newest and the oldest one are unused
    int32_t writeFrame = 0;        // write position within the newest piece
    int32_t recordedLength = 0;    // from the beginning of the oldest piece
    std::shared_ptr<RTapeSupply> supply;
};
