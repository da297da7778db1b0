#include "dsp/delay/RTape.h"

#include <xmmintrin.h>

#include <algorithm>
#include <bit>
#include <cmath>
#include <complex>
#include <numbers>
#include <numeric>
#include <utility>

#include "dsp/spectrum/RSignalWindow.h"
#include "foundation/threads/RSharedThread.h"

namespace {

using FourFloats = __m128;

constexpr std::array<float, RTape::maximalRun> silence{};

// What eight samples in a row weigh for a point between the middle ones: the sinc function within a Kaiser
// window. With this many there is no loss below 13 kHz (at 48 kHz), and 60 dB between the sound and its
// errors. No frequency gets louder: in a loop that glides for long it would grow without end.
class Weights {
public:
    static constexpr int32_t count = 8;
    static constexpr int32_t phaseCount = 512;  // points between two samples

    // The first call makes them.
    static const Weights& Get() {
        static const Weights weights;
        return weights;
    }

    alignas(32) float phases[phaseCount][count]{};

private:
    Weights() {
        constexpr double steepness = 6;
        const Waves waves;
        phases[0][count / 2 - 1] = 1;
        for (int32_t phase = 1; phase <= phaseCount / 2; ++phase) {
            std::array<double, count> weights;
            for (int32_t i = 0; i < count; ++i) {
                const double x = i - (count / 2 - 1) - static_cast<double>(phase) / phaseCount;
                const double sinc = std::sin(std::numbers::pi * x) / (std::numbers::pi * x);
                const double place = x / (count / 2);
                weights[i] = sinc * RBesselI0(steepness * std::sqrt(std::max(0.0, 1 - place * place)));
            }
            const double gain = waves.GetHighestGain(weights);
            for (int32_t i = 0; i < count; ++i)
                phases[phase][i] = phases[phaseCount - phase][count - 1 - i] =
                    static_cast<float>(weights[i] / gain);
        }
    }

    // Of all frequencies.
    struct Waves {
        static constexpr int32_t frequencyCount = 48;

        Waves() {
            for (int32_t frequency = 0; frequency < frequencyCount; ++frequency)
                for (int32_t i = 0; i < count; ++i)
                    waves[frequency][i] = std::polar(1.0, std::numbers::pi * frequency * i / frequencyCount);
        }
        double GetHighestGain(const std::array<double, count>& weights) const {
            double highest = 0;  // its square
            for (const auto& wave : waves)
                highest = std::max(highest, std::norm(std::inner_product(weights.begin(), weights.end(), wave,
                                                                         std::complex<double>())));
            return std::sqrt(highest);
        }

        std::complex<double> waves[frequencyCount][count];
    };
};

// Places are in parts of a sample.
constexpr int32_t wholeBits = 32;
constexpr double whole = int64_t{1} << wholeBits;
constexpr int32_t phaseBits = std::bit_width(static_cast<uint32_t>(Weights::phaseCount - 1));

// Two channels, since they share the weights.
void Interpolate(const float* left, const float* right, uint64_t place, uint64_t step, float* leftDst,
                 float* rightDst, int32_t count) {
    const Weights& weights = Weights::Get();
    for (int32_t i = 0; i < count; ++i, place += step) {
        const float* const weight = weights.phases[static_cast<uint32_t>(place) >> (wholeBits - phaseBits)];
        const auto weigh = [&, first = place >> wholeBits](const float* samples) {
            return _mm_load_ps(weight) * _mm_loadu_ps(samples + first) +
                   _mm_load_ps(weight + 4) * _mm_loadu_ps(samples + first + 4);
        };
        const FourFloats l = weigh(left), r = weigh(right);
        const FourFloats halves = _mm_unpacklo_ps(l, r) + _mm_unpackhi_ps(l, r);
        const FourFloats sums = halves + _mm_movehl_ps(halves, halves);
        leftDst[i] = sums[0];
        rightDst[i] = sums[1];
    }
}

}  // namespace

void RTape::Prepare(int32_t newChannelCount, int32_t longestAge) {
    if (!supply) {
        Weights::Get();  // not while sound runs
        supply = RGetSharedThread<RTapeSupply>();
        supply->Open(account);
    }
    // The pieces that it has stay: they fit any number of channels.
    Reset();
    channelCount = std::clamp(newChannelCount, 1, maximalChannelCount);
    stride = RTapePiece::sampleCount / channelCount;
    pieceLength = stride - spliceMargin;
    preparedCount = neededCount = longestAge > 0 ? GetPieceCount(longestAge) : 0;
    for (; ownedCount > preparedCount && blank; --ownedCount)
        supply->Return(account, std::exchange(blank, blank->later));
    for (; ownedCount < preparedCount; ++ownedCount) {
        RTapePiece* const piece = supply->Take();
        if (!piece) break;
        piece->later = std::exchange(blank, piece);
    }
}

RTape::~RTape() {
    if (supply) supply->Close(account);
    DeletePieces();
}

void RTape::DeletePieces() noexcept {
    Reset();
    for (RTapePiece* piece :
         {std::exchange(blank, nullptr), account.delivered.TakeAll(), account.returned.TakeAll()})
        while (piece)
            supply->Delete(std::exchange(piece, piece->later));
    ownedCount = 0;
}

// So many hold the sound up to that age, with an old piece and a new one in part.
int32_t RTape::GetPieceCount(int32_t age) const noexcept {
    return (age + maximalRun) / pieceLength + 2;
}

void RTape::Reset() noexcept {
    if (newest) blank = std::exchange(newest->later, blank);
    newest = nullptr;
    headFrame = recordedLength = usedCount = 0;
    isLoop = false;
}

void RTape::Expect(int32_t age) noexcept {
    const int32_t count = std::max(GetPieceCount(age), preparedCount);
    // It may soon be as much again.
    if (count > neededCount || count < neededCount / 4) neededCount = count;
    Restock();
}

// Some pieces at a time, and well before they are in use.
void RTape::Restock() noexcept {
    constexpr int32_t stock = 16;
    if (ownedCount >= std::min(neededCount, usedCount + stock)) return;
    const int32_t count = std::min(stock, neededCount - ownedCount);
    supply->Order(account, count);
    ownedCount += count;
}

int32_t RTape::AddPiece() noexcept {
    RTapePiece* piece = TakeBlank();
    if (!piece && newest) piece = TakeOldest();
    if (!piece) return 0;
    Insert(piece, pieceLength);
    newest = piece;
    headFrame = 0;
    Restock();
    ReturnSpare();
    return pieceLength;
}

// Behind the newest piece, where it is the oldest.
void RTape::Insert(RTapePiece* piece, int32_t length) noexcept {
    piece->first = 0;
    piece->end = length;
    piece->earlier = newest ? newest : piece;
    piece->later = newest ? newest->later : piece;
    piece->earlier->later = piece->later->earlier = piece;
    ++usedCount;
}

// One for each that is recorded: this wakes a thread, which takes its time.
void RTape::ReturnSpare() noexcept {
    if (ownedCount <= neededCount || !blank) return;
    supply->Return(account, std::exchange(blank, blank->later));
    --ownedCount;
}

RTapePiece* RTape::TakeBlank() noexcept {
    if (!blank) blank = account.delivered.TakeAll();
    if (blank) return std::exchange(blank, blank->later);
    // Only a host that renders faster than one can hear is ahead of the supply.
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

// Only a little in each run: after a very long delay there is much.
void RTape::Keep(int32_t age) noexcept {
    constexpr int32_t mostErased = 2;
    const auto isTooOld = [&](const RTapePiece& piece) {
        return recordedLength - (piece.end - piece.first) > age + margin;
    };
    for (int32_t i = 0; i < mostErased && isTooOld(*newest->later); ++i)
        EraseOldest();
}

void RTape::BeginLoop(int32_t length) noexcept {
    Keep(length - margin);  // what comes before its beginning is its end
    const int32_t older = recordedLength - length;
    RTapePiece& oldest = *newest->later;
    if (older < 0 || older > oldest.end - oldest.first) return;
    oldest.first += older;
    recordedLength = length;
    newest->end = headFrame;
    JoinEnds();
    isLoop = true;
}

// Else a loop that is often frozen and thawed would get ever more and shorter pieces.
void RTape::JoinEnds() noexcept {
    const RTapePiece& oldest = *newest->later;
    const int32_t count = oldest.end - oldest.first;
    if (&oldest == newest || headFrame + count > pieceLength) return;
    for (int32_t channel = 0; channel < channelCount; ++channel)
        std::copy_n(oldest.samples + channel * stride + oldest.first, count, GetHead(channel));
    newest->end += count;
    recordedLength += count;
    EraseOldest();
}

void RTape::Turn(int32_t way) noexcept {
    headFrame += way;
    while (headFrame >= newest->end) {
        headFrame -= newest->end;
        newest = newest->later;
        headFrame += newest->first;
    }
    while (headFrame < newest->first) {
        headFrame -= newest->first;
        newest = newest->earlier;
        headFrame += newest->end;
    }
}

// What the head would record over moves to a piece of its own, together with some frames that come before it:
// these are needed for the interpolation.
void RTape::EndLoop() noexcept {
    const int32_t ahead = newest->end - headFrame;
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

RTape::Place RTape::Find(int32_t age) const noexcept {
    int32_t ahead = recordedLength - age;  // from the oldest frame on
    if (isLoop) ahead = (ahead % recordedLength + recordedLength) % recordedLength;
    if (ahead < 0) return {std::min(-ahead, maximalRun), silence.data(), 0};
    // From the end that is nearer. The oldest frame of a loop may lie in the newest piece, behind the head.
    const RTapePiece* piece = newest;
    int32_t frame = headFrame + ahead;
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

// What is not recorded yet is taken to go straight on.
void RTape::Copy(int32_t age, int32_t channel, float* dst, int32_t count) const noexcept {
    for (int32_t run; count > 0 && (isLoop || age > 0); age -= run, dst += run, count -= run) {
        const Place place = Find(age);
        run = std::min({count, place.length, isLoop ? count : age});
        std::copy_n(place.GetSound(channel), run, dst);
    }
    for (; count > 0; ++dst, --count)
        *dst = 2 * dst[-1] - dst[-2];
}

double RTape::RoundSpeed(double speed) noexcept {
    return std::round(speed * whole) / whole;
}

void RTape::Play(double age, double speed, const Destinations& destinations, int32_t count) const noexcept {
    constexpr int32_t spanLength = 512;
    // To the nearest phase. Glides often stop at whole phases and between them, and rounding must not decide.
    constexpr double halfPhase = 0.5 / Weights::phaseCount;
    const auto step = static_cast<uint64_t>(speed * whole);
    const int32_t longestPart = 1 + static_cast<int32_t>((spanLength - Weights::count - 1) / speed);

    for (int32_t first = 0, part; first < count; first += part, age -= part * speed) {
        part = std::min(count - first, longestPart);
        const int32_t spanAge = static_cast<int32_t>(std::ceil(age)) + margin - 1;
        const auto place = static_cast<uint64_t>((spanAge - age - (margin - 1) + halfPhase) * whole);
        const auto last = static_cast<int32_t>((place + step * static_cast<uint64_t>(part - 1)) >> wholeBits);

        std::array<float, spanLength> spans[2];
        float* ends[2];
        int32_t found = 0;
        for (int32_t channel = 0; channel < channelCount; ++channel) {
            if (destinations[channel]) {
                Copy(spanAge, channel, spans[found].data(), last + Weights::count);
                ends[found++] = destinations[channel] + first;
            }
            if (found == 0 || (found == 1 && channel + 1 < channelCount)) continue;
            const int32_t other = found - 1;  // or the same one twice
            Interpolate(spans[0].data(), spans[other].data(), place, step, ends[0], ends[other], part);
            found = 0;
        }
    }
}
