#include "dsp/crossovers/RIirCrossover.h"

#include <emmintrin.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "dsp/RFadeLength.h"
#include "vector/dispatch/Forwarding.h"

RVEC_OPERATION(4, RSplitBands)

namespace {

using Section = RCrossoverFilters::Section;

constexpr double historySeconds = 0.1;
// The most that new filters catch up on in one block, in frames times sections times signals: this takes a
// third of a millisecond.
constexpr int32_t maximalWork = 24'000;
constexpr double octavesPerSecond = 750;
constexpr double highestPosition = 0.49;  // of a limit, as a fraction of the sample rate

// `g` is tan(pi frequency / sample rate).
Section DesignFirstOrder(double g) {
    return {(g - 1) / (1 + g), 0, g / (1 + g)};
}

Section DesignSecondOrder(double g, double damping) {
    const double d = 1 / (1 + g * (g + damping));
    return {2 * (g * g - 1) * d, (1 - g * damping + g * g) * d, g * g * d};
}

// Converts two channels to frames in double precision. Separate does the reverse.
void Interleave(const float* left, const float* right, RBandsFrame* frames, int32_t count) {
    int32_t i = 0;
    for (; i + 4 <= count; i += 4) {
        const __m128 l = _mm_loadu_ps(left + i), r = _mm_loadu_ps(right + i);
        const __m128 firstTwo = _mm_unpacklo_ps(l, r), lastTwo = _mm_unpackhi_ps(l, r);
        frames[i].bands[0] = _mm_cvtps_pd(firstTwo);
        frames[i + 1].bands[0] = _mm_cvtps_pd(_mm_movehl_ps(firstTwo, firstTwo));
        frames[i + 2].bands[0] = _mm_cvtps_pd(lastTwo);
        frames[i + 3].bands[0] = _mm_cvtps_pd(_mm_movehl_ps(lastTwo, lastTwo));
    }
    for (; i < count; ++i)
        frames[i].bands[0] = RStereoFrame{left[i], right[i]};
}

void Separate(const RBandsFrame* frames, int32_t band, float* left, float* right, int32_t count) {
    const auto two = [&](int32_t i) {
        return _mm_movelh_ps(_mm_cvtpd_ps(frames[i].bands[band]), _mm_cvtpd_ps(frames[i + 1].bands[band]));
    };
    int32_t i = 0;
    for (; i + 4 <= count; i += 4) {
        const __m128 firstTwo = two(i), lastTwo = two(i + 2);
        _mm_storeu_ps(left + i, _mm_shuffle_ps(firstTwo, lastTwo, _MM_SHUFFLE(2, 0, 2, 0)));
        _mm_storeu_ps(right + i, _mm_shuffle_ps(firstTwo, lastTwo, _MM_SHUFFLE(3, 1, 3, 1)));
    }
    for (; i < count; ++i) {
        left[i] = static_cast<float>(frames[i].bands[band][0]);
        right[i] = static_cast<float>(frames[i].bands[band][1]);
    }
}

}  // namespace

void RIirCrossover::Prepare(int32_t newChannelCount, double newSampleRate, int32_t bypassedCount) {
    channelCount = newChannelCount;
    sampleRate = newSampleRate;
    fadeLength = RGetFadeLength(sampleRate);
    maximalStepRatio = std::exp2(std::min(1.0, octavesPerSecond * framesPerStep / sampleRate));
    splitter.memories.resize(static_cast<size_t>(channelCount + 1) / 2);
    oldSplitter.memories.resize(splitter.memories.size());
    histories.resize(static_cast<size_t>(channelCount + bypassedCount));
    bypasses.resize(histories.size());
    for (History& history : histories)
        history.Prepare(std::min(static_cast<int32_t>(historySeconds * sampleRate), maximalWork));
    Reset();
}

void RIirCrossover::Reset() {
    std::fill(splitter.memories.begin(), splitter.memories.end(), RCrossoverMemory());
    std::fill(bypasses.begin(), bypasses.end(), Bypass());
    for (History& history : histories)
        history.Reset();
    framesToNextStep = 0;
    fadeFramesLeft = 0;
    hasProcessed = false;
}

void RIirCrossover::Design(std::span<const double> newLimits, RCrossoverGeneralizedType newSlope) {
    newLimits = newLimits.first(std::min(newLimits.size(), limits.size()));
    targetLayout = {static_cast<int32_t>(newLimits.size()), newSlope};
    if (std::equal(newLimits.begin(), newLimits.end(), limits.begin())) return;
    std::copy(newLimits.begin(), newLimits.end(), limits.begin());
    framesToNextStep = 0;
}

void RIirCrossover::ApplyDesign() {
    const bool canSwitch = fadeFramesLeft == 0 || !hasProcessed;
    if (layout != targetLayout && canSwitch) BeginLayout();
    if (framesToNextStep > 0) return;
    framesToNextStep = layout == targetLayout && MoveLimits() ? framesPerStep : maximalRun;
}

void RIirCrossover::BeginLayout() {
    if (std::exchange(hasProcessed, false)) {
        std::swap(splitter, oldSplitter);
        fadeFramesLeft = fadeLength;
    }
    layout = targetLayout;
    ++layoutNumber;
    const int32_t sectionCount = std::max(1, static_cast<int32_t>(layout.slope));
    for (int32_t i = 0; i < sectionCount; ++i)
        dampings[i] = 1 / RButterworthQ(i, sectionCount);
    splitter.filters = {
        layout.limitCount, sectionCount, layout.slope == RCrossoverGeneralizedType::Slope12, {}};
    std::fill(splitter.memories.begin(), splitter.memories.end(), RCrossoverMemory());
    positions = {};
    framesToNextStep = 0;
    MoveLimits();
    if (fadeFramesLeft > 0) CatchUp();
}

// Returns how many frames new filters have to process until it no longer matters that they started from
// silence. The steeper they are, the longer they ring at the lowest limit. But no block may take too long, so
// steep filters for many signals get fewer frames.
int32_t RIirCrossover::GetSettlingTime(int32_t signalCount) const {
    if (layout.limitCount == 0) return 0;
    const int32_t sectionCount = splitter.filters.sectionCount;
    const double lowest = *std::min_element(positions.begin(), positions.begin() + layout.limitCount);
    return std::min({static_cast<int32_t>(sectionCount / lowest), maximalWork / (signalCount * sectionCount),
                     histories[0].GetLength()});
}

void RIirCrossover::CatchUp() {
    Frames frames;
    const int32_t pairCount = (channelCount + 1) / 2;
    for (int32_t left = 0; left < channelCount; left += 2) {
        const int32_t right = std::min(left + 1, channelCount - 1);
        for (int32_t age = GetSettlingTime(pairCount), run; age > 0; age -= run) {
            run = std::min(age, maximalRun);
            Interleave(histories[left].GetLatest(age), histories[right].GetLatest(age), frames.data(), run);
            RSplitBands(splitter.filters, splitter.memories[left / 2], frames.data(), run);
        }
    }
}

bool RIirCrossover::MoveLimits() {
    bool isGliding = false;
    for (int32_t limit = 0; limit < splitter.filters.limitCount; ++limit) {
        // NaN becomes the lowest frequency.
        const double target = std::min(std::max(1e-6, limits[limit] / sampleRate), highestPosition);
        double& position = positions[limit];
        if (position == target) continue;
        position = hasProcessed ? Approach(target, position) : target;
        MoveLimit(limit, position);
        isGliding |= position != target;
    }
    return isGliding;
}

double RIirCrossover::Approach(double target, double position) const {
    return std::clamp(target, position / maximalStepRatio, position * maximalStepRatio);
}

void RIirCrossover::MoveLimit(int32_t limit, double position) {
    const double g = std::tan(std::numbers::pi * position);
    RCrossoverFilters& filters = splitter.filters;
    const auto usedCount = static_cast<size_t>(2 + filters.limitCount - limit);  // see RCrossoverMemory
    for (int32_t i = 0; i < filters.sectionCount; ++i) {
        const Section next = DesignSection(i, g);
        const Section old = std::exchange(filters.limits[limit][i], next);
        const RBiquadMemoryConverter move({old.a1, old.a2}, {next.a1, next.a2});
        for (RCrossoverMemory& memory : splitter.memories)
            for (auto& used : std::span(memory.limits[limit][i]).first(usedCount))
                move.Apply(used);
    }
}

Section RIirCrossover::DesignSection(int32_t number, double g) const {
    return splitter.filters.isFirstOrder ? DesignFirstOrder(g) : DesignSecondOrder(g, dampings[number]);
}

void RIirCrossover::Process(const float* const* inputs, float* const* const* bands, int32_t count) {
    const int32_t limitCount = targetLayout.limitCount;
    // The histories are extended once per block, and also before new filters may have to catch up on them.
    int32_t storedCount = 0;
    const auto extendHistories = [&](int32_t end) {
        for (int32_t channel = 0; channel < channelCount; ++channel)
            histories[channel].Add(inputs[channel] + storedCount, end - storedCount);
        storedCount = end;
    };
    Frames frames;
    for (int32_t first = 0, run; first < count; first += run) {
        if (layout != targetLayout) extendHistories(first);
        ApplyDesign();
        if (limitCount == 0 && fadeFramesLeft == 0) {
            for (int32_t channel = 0; channel < channelCount; ++channel)
                std::copy_n(inputs[channel] + first, count - first, bands[0][channel] + first);
            hasProcessed = true;
            break;
        }
        run = std::min({framesToNextStep, count - first, fadeFramesLeft > 0 ? fadeFramesLeft : maximalRun});
        for (int32_t left = 0; left < channelCount; left += 2) {
            const int32_t right = std::min(left + 1, channelCount - 1);
            Interleave(inputs[left] + first, inputs[right] + first, frames.data(), run);
            Split(left / 2, frames, run);
            for (int32_t band = 0; band <= limitCount; ++band)
                Separate(frames.data(), limitCount - band, bands[band][left] + first,
                         bands[band][right] + first, run);
        }
        framesToNextStep -= run;
        fadeFramesLeft = std::max(0, fadeFramesLeft - run);
        hasProcessed = true;
    }
    extendHistories(count);
}

void RIirCrossover::Split(int32_t pair, Frames& frames, int32_t count) {
    if (fadeFramesLeft == 0)
        return RSplitBands(splitter.filters, splitter.memories[pair], frames.data(), count);

    Frames newFrames = frames, oldFrames = frames;
    RSplitBands(splitter.filters, splitter.memories[pair], newFrames.data(), count);
    RSplitBands(oldSplitter.filters, oldSplitter.memories[pair], oldFrames.data(), count);
    // Removed bands are added to the highest remaining one, even if they have been requested again meanwhile.
    const int32_t targetCount = targetLayout.limitCount, highest = std::min(targetCount, layout.limitCount);
    const auto add = [&](const RBandsFrame& from, int32_t limitCount, double weight, RBandsFrame& to) {
        for (int32_t band = 0; band <= limitCount; ++band)
            to.bands[targetCount - std::min(band, highest)] += weight * from.bands[limitCount - band];
    };
    for (int32_t i = 0; i < count; ++i) {
        const double old = static_cast<double>(fadeFramesLeft - i) / fadeLength;
        frames[i] = {};
        add(newFrames[i], splitter.filters.limitCount, 1 - old, frames[i]);
        add(oldFrames[i], oldSplitter.filters.limitCount, old, frames[i]);
    }
}

void RIirCrossover::ProcessBypassed(int32_t channel, float* samples, int32_t count, int32_t oversampling) {
    ApplyDesign();
    Bypass& bypass = bypasses[channel];
    if (bypass.layoutNumber != layoutNumber && bypass.fadeFramesLeft <= 0) BeginBypass(channel, oversampling);
    histories[channel].Add(samples, count);
    const int32_t run = std::max(1, framesPerStep / oversampling);
    for (int32_t i = 0; i < count; ++i) {
        if (i % run == 0 && bypass.layoutNumber == layoutNumber)
            MoveBypass(bypass.allPasses, oversampling, std::min(1.0, static_cast<double>(run) / (count - i)));
        double sample = bypass.allPasses.Tick(samples[i]);
        if (bypass.fadeFramesLeft > 0) {
            sample += (bypass.oldAllPasses.Tick(samples[i]) - sample) * bypass.fadeFramesLeft / fadeLength;
            bypass.fadeFramesLeft -= oversampling;
        }
        samples[i] = static_cast<float>(sample);
    }
}

void RIirCrossover::BeginBypass(int32_t channel, int32_t oversampling) {
    Bypass& bypass = bypasses[channel];
    const bool isFirst = std::exchange(bypass.layoutNumber, layoutNumber) == 0;
    bypass.oldAllPasses = std::exchange(bypass.allPasses, {});
    MoveBypass(bypass.allPasses, oversampling, 1);
    if (isFirst) return;  // only silence came before, so there is nothing to fade from

    bypass.fadeFramesLeft = fadeLength;
    const auto bypassCount = std::count_if(bypasses.begin(), bypasses.end(),
                                           [](const Bypass& each) { return each.layoutNumber != 0; });
    for (int32_t age = GetSettlingTime(static_cast<int32_t>(bypassCount)) / oversampling; age > 0; --age)
        bypass.allPasses.Tick(*histories[channel].GetLatest(age));
}

// `positions` holds the limits at the end of the block. The all-passes move by `fraction` of the remaining
// distance with each step, because a single jump in each long block would be heard as a tick.
void RIirCrossover::MoveBypass(Bypass::AllPasses& allPasses, int32_t oversampling, double fraction) const {
    const RCrossoverFilters& filters = splitter.filters;
    allPasses.count = static_cast<size_t>(filters.limitCount * filters.sectionCount);
    for (int32_t limit = 0; limit < filters.limitCount; ++limit) {
        const double target = std::min(positions[limit] * oversampling, highestPosition);
        double& position = allPasses.positions[limit];
        if (position == target) continue;
        position = position > 0 && fraction < 1 ? position * std::pow(target / position, fraction) : target;
        const double g = std::tan(std::numbers::pi * position);
        for (int32_t i = 0; i < filters.sectionCount; ++i) {
            const auto [a1, a2, low] = DesignSection(i, g);
            const auto [b0, b1, b2] =
                filters.isFirstOrder ? std::array{a1, 1.0, 0.0} : std::array{a2, a1, 1.0};
            allPasses.filters[limit * filters.sectionCount + i].SetDesign({b0, b1, b2, -a1, -a2});
        }
    }
}

double RIirCrossover::Bypass::AllPasses::Tick(double sample) {
    for (size_t i = 0; i < count; ++i)
        sample = filters[i].Tick(sample);
    return sample;
}

void RIirCrossover::History::Prepare(int32_t newLength) {
    length = newLength;
    samples.resize(2 * static_cast<size_t>(length));
    Reset();
}

void RIirCrossover::History::Reset() {
    std::fill_n(samples.begin(), length, 0.0f);
    end = length;
}

void RIirCrossover::History::Add(const float* sound, int32_t count) {
    if (count > length) {
        sound += count - length;
        count = length;
    }
    if (end + count > 2 * length) {
        std::copy_n(GetLatest(length), length, samples.data());
        end = length;
    }
    std::copy_n(sound, count, samples.data() + end);
    end += count;
}
