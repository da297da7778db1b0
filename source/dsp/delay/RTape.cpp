#include "dsp/delay/RTape.h"

#include <algorithm>
#include <cmath>

#include "dsp/delay/RInterpolation.h"

namespace {

constexpr std::array<float, RTape::maximalRun> silence{};

}  // namespace

void RTape::Prepare(int32_t newChannelCount) {
    if (!supply) {
        RInterpolation::Prepare();
        supply = RTapeSupply::Get();
    }
    Reset();
    channelCount = std::clamp(newChannelCount, 1, maximalChannelCount);
    pieceLength = RTapePiece::sampleCount / channelCount;
}

void RTape::Reset() noexcept {
    if (newest) supply->Return(newest->later, newest);
    newest = oldest = nullptr;
    writeFrame = recordedLength = 0;
}

int32_t RTape::AddPiece() noexcept {
    if (!newest || newest->later == oldest) {
        if (RTapePiece* const piece = supply->Take()) {
            if (!newest) newest = oldest = piece;
            piece->later = oldest;
            newest->later = piece;
        } else if (newest) {
            EraseOldest();
        } else {
            return 0;
        }
    }
    newest = newest->later;
    writeFrame = 0;
    return pieceLength;
}

void RTape::EraseOldest() noexcept {
    oldest = oldest->later;
    recordedLength -= pieceLength;
}

void RTape::EraseBefore(int32_t age) noexcept {
    while (recordedLength - age - margin >= pieceLength)
        EraseOldest();
}

RTape::Section RTape::Find(int32_t age) const noexcept {
    int32_t frame = recordedLength - age;
    if (frame < 0) return {std::min(-frame, maximalRun), silence.data(), 0};
    const RTapePiece* piece = oldest;
    for (; frame >= pieceLength; frame -= pieceLength)
        piece = piece->later;
    return {pieceLength - frame, piece->samples + frame, pieceLength};
}

void RTape::Copy(int32_t age, int32_t channel, float* dst, int32_t count) const noexcept {
    for (int32_t run; count > 0 && age > 0; age -= run, dst += run, count -= run) {
        const Section section = Find(age);
        run = std::min({count, section.length, age});
        std::copy_n(section.GetSound(channel), run, dst);
    }
    std::fill_n(dst, count, dst[-1]);
}

void RTape::Read(double age, double rate, Sound& sound, int32_t count) const noexcept {
    constexpr int32_t spanLength = 512;
    // Rounds positions to the nearest phase. Glides often end exactly on one, and a rounding error must not
    // select its neighbour.
    constexpr double halfPhase = 0.5 / RInterpolation::phaseCount;
    const auto step = static_cast<uint64_t>(rate * RInterpolation::one);
    const auto longestPart = 1 + static_cast<int32_t>(std::min<double>(
                                     maximalRun, (spanLength - RInterpolation::sampleCount - 1) / rate));

    for (int32_t first = 0, part; first < count; first += part, age -= part * rate) {
        part = std::min(count - first, longestPart);
        const int32_t spanAge = static_cast<int32_t>(std::ceil(age)) + margin - 1;
        const auto position =
            static_cast<uint64_t>((spanAge - age - (margin - 1) + halfPhase) * RInterpolation::one);
        const auto last = static_cast<int32_t>((position + step * static_cast<uint64_t>(part - 1)) >>
                                               RInterpolation::fractionBits);

        for (int32_t left = 0; left < channelCount; left += 2) {
            const int32_t right = std::min(left + 1, channelCount - 1);  // an odd last channel is read twice
            std::array<float, spanLength> spans[2];
            Copy(spanAge, left, spans[0].data(), last + RInterpolation::sampleCount);
            Copy(spanAge, right, spans[1].data(), last + RInterpolation::sampleCount);
            RInterpolation::Read(spans[0].data(), spans[1].data(), position, step, sound[left].data() + first,
                                 sound[right].data() + first, part);
        }
    }
}
