#include "dsp/delay/RTape.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "dsp/delay/RInterpolation.h"
#include "foundation/threads/RSharedThread.h"

namespace {

constexpr std::array<float, RTape::maximalRun> silence{};

}  // namespace

void RTape::Prepare(int32_t newChannelCount, int32_t longestAge) {
    if (!supply) {
        RInterpolation::Prepare();
        supply = RGetSharedThread<RTapeSupply>();
        supply->Add(client);
    }
    // The tape keeps the pieces that it has, since they fit any number of channels.
    Reset();
    channelCount = std::clamp(newChannelCount, 1, maximalChannelCount);
    stride = RTapePiece::sampleCount / channelCount;
    pieceLength = stride - spliceMargin;
    preparedCount = neededCount = longestAge > 0 ? GetPieceCount(longestAge) : 0;
    for (; ownedCount > preparedCount && blank; --ownedCount)
        supply->Return(client, std::exchange(blank, blank->later));
    for (; ownedCount < preparedCount; ++ownedCount) {
        RTapePiece* const piece = supply->Take();
        if (!piece) break;
        piece->later = std::exchange(blank, piece);
    }
}

RTape::~RTape() {
    if (supply) supply->Remove(client);
    DeletePieces();
}

void RTape::DeletePieces() noexcept {
    Reset();
    for (RTapePiece* piece :
         {std::exchange(blank, nullptr), client.delivered.TakeAll(), client.returned.TakeAll()})
        while (piece)
            supply->Delete(std::exchange(piece, piece->later));
    ownedCount = 0;
}

// Returns how many pieces hold the sound up to this age. The oldest and the newest one are partly used.
int32_t RTape::GetPieceCount(int32_t age) const noexcept {
    return (age + maximalRun) / pieceLength + 2;
}

void RTape::Reset() noexcept {
    if (newest) blank = std::exchange(newest->later, blank);
    newest = nullptr;
    writeFrame = recordedLength = usedCount = 0;
    isLoop = false;
}

void RTape::RequestMemory(int32_t age) noexcept {
    const int32_t count = std::max(GetPieceCount(age), preparedCount);
    // Much more than is needed stays for a while, since the length may soon grow again.
    if (count > neededCount || count < neededCount / 4) neededCount = count;
    Restock();
}

// Requests some pieces at a time, well before they are used.
void RTape::Restock() noexcept {
    constexpr int32_t stock = 16;
    if (ownedCount >= std::min(neededCount, usedCount + stock)) return;
    const int32_t count = std::min(stock, neededCount - ownedCount);
    supply->Request(client, count);
    ownedCount += count;
}

int32_t RTape::AddPiece() noexcept {
    RTapePiece* piece = TakeBlank();
    if (!piece && newest) piece = TakeOldest();
    if (!piece) return 0;
    Insert(piece, pieceLength);
    newest = piece;
    writeFrame = 0;
    Restock();
    ReturnSpare();
    return pieceLength;
}

// Inserts a piece after the newest one, where it is the oldest.
void RTape::Insert(RTapePiece* piece, int32_t length) noexcept {
    piece->first = 0;
    piece->end = length;
    piece->earlier = newest ? newest : piece;
    piece->later = newest ? newest->later : piece;
    piece->earlier->later = piece->later->earlier = piece;
    ++usedCount;
}

// Returns only one piece for each new one, because this wakes a thread, which costs time.
void RTape::ReturnSpare() noexcept {
    if (ownedCount <= neededCount || !blank) return;
    supply->Return(client, std::exchange(blank, blank->later));
    --ownedCount;
}

RTapePiece* RTape::TakeBlank() noexcept {
    if (!blank) blank = client.delivered.TakeAll();
    if (blank) return std::exchange(blank, blank->later);
    // Requested pieces are late only if a host renders faster than real time.
    RTapePiece* const piece = supply->Take();
    if (piece) ++ownedCount;
    return piece;
}

RTapePiece* RTape::TakeOldest() noexcept {
    RTapePiece* const piece = newest->later;
    if (piece == newest) newest = nullptr;
    piece->earlier->later = piece->later;
    piece->later->earlier = piece->earlier;
    recordedLength -= piece->end - piece->first;
    --usedCount;
    return piece;
}

void RTape::EraseOldest() noexcept {
    RTapePiece* const piece = TakeOldest();
    piece->later = std::exchange(blank, piece);
}

// Erases only a few pieces in each run, because after a very long delay there are many.
void RTape::EraseBefore(int32_t age) noexcept {
    constexpr int32_t mostErased = 2;
    for (int32_t i = 0; i < mostErased && IsOldestBefore(age + margin); ++i)
        EraseOldest();
}

bool RTape::IsOldestBefore(int32_t age) const noexcept {
    const RTapePiece& oldest = *newest->later;
    return recordedLength - (oldest.end - oldest.first) > age;
}

void RTape::BeginLoop(int32_t length) noexcept {
    if (recordedLength < length) return;
    while (IsOldestBefore(length))
        EraseOldest();
    newest->later->first += recordedLength - length;
    recordedLength = length;
    newest->end = writeFrame;
    JoinEnds();
    isLoop = true;
}

// Joins the first and the last piece of a loop if they fit into one. Otherwise a loop that is frozen and
// released many times would get more and more short pieces.
void RTape::JoinEnds() noexcept {
    const RTapePiece& oldest = *newest->later;
    const int32_t count = oldest.end - oldest.first;
    if (&oldest == newest || writeFrame + count > pieceLength) return;
    for (int32_t channel = 0; channel < channelCount; ++channel)
        std::copy_n(oldest.samples + channel * stride + oldest.first, count, GetWritePointer(channel));
    newest->end += count;
    recordedLength += count;
    EraseOldest();
}

void RTape::MoveWritePosition(int32_t frames) noexcept {
    writeFrame += frames;
    while (writeFrame >= newest->end) {
        writeFrame -= newest->end;
        newest = newest->later;
        writeFrame += newest->first;
    }
    while (writeFrame < newest->first) {
        writeFrame -= newest->first;
        newest = newest->earlier;
        writeFrame += newest->end;
    }
}

// Recording continues in the newest piece, so the sound after the write position moves to a piece of its
// own. Some frames before it are copied, too, for the interpolation.
void RTape::EndLoop() noexcept {
    const int32_t ahead = newest->end - writeFrame;
    if (RTapePiece* const piece = TakeBlank()) {
        for (int32_t channel = 0; channel < channelCount; ++channel)
            Copy(recordedLength + spliceMargin, channel, piece->samples + channel * stride,
                 spliceMargin + ahead);
        Insert(piece, spliceMargin + ahead);
        recordedLength += spliceMargin;
    } else {
        recordedLength -= ahead;
    }
    newest->end = pieceLength;
    isLoop = false;
}

RTape::Section RTape::Find(int32_t age) const noexcept {
    int32_t ahead = recordedLength - age;  // frames after the oldest one
    if (isLoop) ahead = (ahead % recordedLength + recordedLength) % recordedLength;
    if (ahead < 0) return {std::min(-ahead, maximalRun), silence.data(), 0};
    // Searches from the nearer end. The oldest frame of a loop can be in the newest piece, after the write
    // position.
    const RTapePiece* piece = newest;
    int32_t frame = writeFrame + ahead;
    if (ahead > recordedLength / 2) {
        for (frame -= recordedLength; frame < piece->first; frame += piece->end) {
            frame -= piece->first;
            piece = piece->earlier;
        }
    } else {
        if (!isLoop) {
            piece = newest->later;
            frame = piece->first + ahead;
        }
        for (; frame >= piece->end; frame += piece->first) {
            frame -= piece->end;
            piece = piece->later;
        }
    }
    return {piece->end - frame, piece->samples + frame, stride};
}

// Frames that are not recorded yet are extrapolated in a straight line.
void RTape::Copy(int32_t age, int32_t channel, float* dst, int32_t count) const noexcept {
    for (int32_t run; count > 0 && (isLoop || age > 0); age -= run, dst += run, count -= run) {
        const Section section = Find(age);
        run = std::min({count, section.length, isLoop ? count : age});
        std::copy_n(section.GetSound(channel), run, dst);
    }
    for (; count > 0; ++dst, --count)
        *dst = 2 * dst[-1] - dst[-2];
}

double RTape::RoundRate(double rate) noexcept {
    return std::round(rate * RInterpolation::one) / RInterpolation::one;
}

void RTape::Read(double age, double rate, const Destinations& destinations, int32_t count) const noexcept {
    constexpr int32_t spanLength = 512;
    // Rounds positions to the nearest phase. Glides often end exactly on one, and a rounding error must not
    // select its neighbour.
    constexpr double halfPhase = 0.5 / RInterpolation::phaseCount;
    const auto step = static_cast<uint64_t>(rate * RInterpolation::one);
    const int32_t longestPart =
        1 + static_cast<int32_t>((spanLength - RInterpolation::sampleCount - 1) / rate);

    for (int32_t first = 0, part; first < count; first += part, age -= part * rate) {
        part = std::min(count - first, longestPart);
        const int32_t spanAge = static_cast<int32_t>(std::ceil(age)) + margin - 1;
        const auto position =
            static_cast<uint64_t>((spanAge - age - (margin - 1) + halfPhase) * RInterpolation::one);
        const auto last = static_cast<int32_t>((position + step * static_cast<uint64_t>(part - 1)) >>
                                               RInterpolation::fractionBits);

        std::array<float, spanLength> spans[2];
        float* ends[2];
        int32_t found = 0;
        for (int32_t channel = 0; channel < channelCount; ++channel) {
            if (destinations[channel]) {
                Copy(spanAge, channel, spans[found].data(), last + RInterpolation::sampleCount);
                ends[found++] = destinations[channel] + first;
            }
            if (found == 0 || (found == 1 && channel + 1 < channelCount)) continue;
            const int32_t other = found - 1;  // an odd last channel is read twice
            RInterpolation::Read(spans[0].data(), spans[other].data(), position, step, ends[0], ends[other],
                                 part);
            found = 0;
        }
    }
}

void RTape::Read(double age, double rate, Sound& sound, int32_t first, int32_t count) const noexcept {
    Destinations destinations{};
    for (int32_t channel = 0; channel < channelCount; ++channel)
        destinations[channel] = sound[channel].data() + first;
    Read(age, rate, destinations, count);
}
