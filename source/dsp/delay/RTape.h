#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "dsp/delay/RTapeSupply.h"

// The latest sound of some channels. It can be heard again from any age on, which is in frames before the
// head: before the next frame to be recorded. Sound is read and computed in place, a run at a time:
//
//     const RTape::Place old = tape.Find(age);
//     const int32_t run = std::min({count, age, old.length, tape.GetRoom()});
//     for (int32_t i = 0; i < run; ++i)
//         tape.GetHead(channel)[i] = old.GetSound(channel)[i] + ...
//     tape.Advance(run);
//     tape.Keep(age);  // and erase what is older
//
// The memory is a ring of pieces, which can grow while sound runs. The head stands between the newest sound
// and the oldest.
class RTape {
public:
    static constexpr int32_t maximalChannelCount = 8;
    static constexpr int32_t maximalRun = 128;

    RTape() = default;
    ~RTape();
    RTape(const RTape&) = delete;
    RTape& operator=(const RTape&) = delete;

    // Blank, with memory for ages up to this one; 0: none yet. Allocates.
    void Prepare(int32_t newChannelCount, int32_t longestAge);

    // --- On the audio thread -------------------------------------------------------------------------------
    void Reset() noexcept;  // blank
    // This age will be needed, so the memory for it shall come.
    void Expect(int32_t age) noexcept;

    int32_t GetRoom() noexcept {  // frames from the head on; 0 without any memory
        return newest && headFrame < pieceLength ? pieceLength - headFrame : AddPiece();
    }
    float* GetHead(int32_t channel) noexcept { return newest->samples + channel * stride + headFrame; }
    void Advance(int32_t count) noexcept {
        headFrame += count;
        recordedLength += count;
    }
    void Keep(int32_t age) noexcept;

    // The latest frames, so many, go round from now on. Nothing is recorded, and any age is on the tape. It
    // does not begin yet while there are fewer, or many more.
    void BeginLoop(int32_t length) noexcept;
    bool IsLoop() const noexcept { return isLoop; }
    int32_t GetLoopLength() const noexcept { return recordedLength; }
    void Turn(int32_t way) noexcept;  // in frames, on or back
    // The head records on behind what went past it last.
    void EndLoop() noexcept;

    struct Place {
        const float* GetSound(int32_t channel) const noexcept { return samples + channel * stride; }

        int32_t length;  // frames from there on that lie in one piece
        const float* samples;
        int32_t stride;  // from one channel to the next
    };
    Place Find(int32_t age) const noexcept;  // before the beginning there is silence

    // At another speed than 1, or from between two frames. Channels without a destination (null) are left
    // out.
    // With speeds that RoundSpeed gives, ages are exact: the sound does not depend on the runs.
    static double RoundSpeed(double speed) noexcept;
    using Destinations = std::array<float*, maximalChannelCount>;
    void Play(double age, double speed, const Destinations& destinations, int32_t count) const noexcept;

private:
    // The interpolation looks at four frames on each side.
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
    void Copy(int32_t age, int32_t channel, float* dst, int32_t count) const noexcept;

    int32_t channelCount = 0;
    int32_t stride = 0;       // in frames, as all of these
    int32_t pieceLength = 0;  // of which so many are recorded

    RTapePiece* newest = nullptr;  // and the oldest is the next one
    RTapePiece* blank = nullptr;   // a chain of them
    int32_t headFrame = 0;         // within the newest piece
    int32_t recordedLength = 0;
    bool isLoop = false;

    // In pieces.
    int32_t preparedCount = 0;
    int32_t neededCount = 0;
    int32_t ownedCount = 0;  // with those that are ordered
    int32_t usedCount = 0;
    std::shared_ptr<RTapeSupply> supply;
    RTapeSupply::Account account;
};
