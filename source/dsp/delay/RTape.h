#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "dsp/delay/RTapeSupply.h"

// The memory of a delay line: records up to eight channels and reads them back. Read positions are given as
// ages, in frames behind the write position. Sound is read and written in place, one run of frames after the
// other:
//
//     const RTape::Section old = tape.Find(age);
//     const int32_t run = std::min({count, age, old.length, tape.GetRoom()});
//     for (int32_t i = 0; i < run; ++i)
//         tape.GetWritePointer(channel)[i] = old.GetSound(channel)[i] + ...
//     tape.Advance(run);
//     tape.EraseBefore(age);
//
// The memory is a ring of pieces, which can grow while sound is processed. The write position is between the
// newest sound and the oldest.
class RTape {
public:
    static constexpr int32_t maximalChannelCount = 8;
    static constexpr int32_t maximalRun = 128;
    static constexpr double rounding = 1e-6;  // ages that differ by less are the same, in frames
    static constexpr int32_t lookAhead = 5;   // frames that the interpolation needs after the read position

    RTape() = default;
    ~RTape();
    RTape(const RTape&) = delete;
    RTape& operator=(const RTape&) = delete;

    // Erases everything and allocates memory for ages up to `longestAge`, or none for 0.
    void Prepare(int32_t newChannelCount, int32_t longestAge);
    int32_t GetChannelCount() const noexcept { return channelCount; }

    // --- On the audio thread -------------------------------------------------------------------------------
    void Reset() noexcept;  // erases everything
    // Requests memory for ages up to this one. Another thread allocates it.
    void RequestMemory(int32_t age) noexcept;

    // Returns how many frames can be written before the next call, or 0 if there is no memory.
    int32_t GetRoom() noexcept {
        return newest && writeFrame < pieceLength ? pieceLength - writeFrame : AddPiece();
    }
    float* GetWritePointer(int32_t channel) noexcept {
        return newest->samples + channel * stride + writeFrame;
    }
    void Advance(int32_t count) noexcept {
        writeFrame += count;
        recordedLength += count;
    }
    void EraseBefore(int32_t age) noexcept;  // erases older sound

    // Makes a loop of the latest `length` frames, if there are that many. Until EndLoop nothing can be
    // recorded, and ages wrap around at the ends of the loop.
    void BeginLoop(int32_t length) noexcept;
    bool IsLoop() const noexcept { return isLoop; }
    // Returns the number of frames on the tape, or in the loop.
    int32_t GetRecordedLength() const noexcept { return recordedLength; }
    // Moves the write position along the loop, forward or (if negative) back.
    void MoveWritePosition(int32_t frames) noexcept;
    // Opens the loop at the write position, where recording continues.
    void EndLoop() noexcept;

    // Frames that follow each other in memory.
    struct Section {
        const float* GetSound(int32_t channel) const noexcept { return samples + channel * stride; }

        int32_t length;  // in frames
        const float* samples;
        int32_t stride;  // from one channel to the next
    };
    // Returns the section that begins at this age. Before the first recorded frame there is silence.
    Section Find(int32_t age) const noexcept;

    // Reads with interpolation, for playback rates other than 1 and for positions between two frames.
    // Channels whose destination is null are skipped. Round the rate with RoundRate: then ages have no
    // rounding errors, and the sound does not depend on the length of the runs.
    static double RoundRate(double rate) noexcept;
    using Destinations = std::array<float*, maximalChannelCount>;
    void Read(double age, double rate, const Destinations& destinations, int32_t count) const noexcept;
    // Reads all channels into a run of sound, from its frame `first` on.
    using Sound = std::array<std::array<float, maximalRun>, maximalChannelCount>;
    void Read(double age, double rate, Sound& sound, int32_t first, int32_t count) const noexcept;

private:
    // The interpolation reads four frames on each side of a position.
    static constexpr int32_t margin = 4;
    static constexpr int32_t spliceMargin = 2 * margin;

    void Restock() noexcept;
    void ReturnSpare() noexcept;
    int32_t AddPiece() noexcept;
    void Insert(RTapePiece* piece, int32_t length) noexcept;
    void JoinEnds() noexcept;
    void DeletePieces() noexcept;
    int32_t GetPieceCount(int32_t age) const noexcept;
    RTapePiece* TakeBlank() noexcept;
    RTapePiece* TakeOldest() noexcept;
    void EraseOldest() noexcept;
    bool IsOldestBefore(int32_t age) const noexcept;
    void Copy(int32_t age, int32_t channel, float* dst, int32_t count) const noexcept;

    int32_t channelCount = 0;
    int32_t stride = 0;       // frames of memory for each channel of a piece
    int32_t pieceLength = 0;  // frames that are recorded in a piece

    RTapePiece* newest = nullptr;  // its `later` piece is the oldest one
    RTapePiece* blank = nullptr;   // list of unused pieces
    int32_t writeFrame = 0;        // write position within the newest piece
    int32_t recordedLength = 0;
    bool isLoop = false;

    // Numbers of pieces.
    int32_t preparedCount = 0;
    int32_t neededCount = 0;
    int32_t ownedCount = 0;  // includes requested ones
    int32_t usedCount = 0;
    std::shared_ptr<RTapeSupply> supply;
    RTapeSupply::Client client;
};
