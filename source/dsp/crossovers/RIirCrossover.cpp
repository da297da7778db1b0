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
    for (Splitter* const each : {&splitter, &oldSplitter}) {
        each->memories.resize(static_cast<size_t>(channelCount + 1) / 2);
        each->bypasses.resize(static_cast<size_t>(bypassedCount));
    }
    Reset();
}

void RIirCrossover::Reset() {
    fadeFramesLeft = 0;
    hasProcessed = false;
    StartFilters();
}

bool RIirCrossover::Design(std::span<const double> newLimits, RCrossoverGeneralizedType newSlope) {
    newLimits = newLimits.first(std::min(newLimits.size(), limits.size()));
    limitCount = static_cast<int32_t>(newLimits.size());
    slope = newSlope;
    if (!std::equal(newLimits.begin(), newLimits.end(), limits.begin())) framesToNextStep = 0;
    std::copy(newLimits.begin(), newLimits.end(), limits.begin());
    return false;
}

void RIirCrossover::ApplyDesign() {
    const bool needsNewFilters = limitCount != splitter.filters.limitCount || slope != splitter.slope;
    if (needsNewFilters && fadeFramesLeft == 0) {
        std::swap(splitter, oldSplitter);
        if (hasProcessed) fadeFramesLeft = fadeLength;
        StartFilters();
    }
    if (framesToNextStep == 0) framesToNextStep = MoveLimits() ? framesPerStep : maximalRun;
}

void RIirCrossover::StartFilters() {
    const int32_t sectionCount = std::max(1, static_cast<int32_t>(slope));
    for (int32_t i = 0; i < sectionCount; ++i)
        dampings[i] = 1 / RButterworthQ(i, sectionCount);
    splitter.slope = slope;
    splitter.filters = {limitCount, sectionCount, slope == RCrossoverGeneralizedType::Slope12, {}};
    std::fill(splitter.memories.begin(), splitter.memories.end(), RCrossoverMemory());
    std::fill(splitter.bypasses.begin(), splitter.bypasses.end(), Bypass{.fadeFramesLeft = fadeFramesLeft});
    positions = {};
    framesToNextStep = 0;
}

bool RIirCrossover::MoveLimits() {
    bool isGliding = false;
    for (int32_t limit = 0; limit < splitter.filters.limitCount; ++limit) {
        // NaN becomes the lowest frequency.
        const double target = std::min(std::max(1e-6, limits[limit] / sampleRate), highestPosition);
        double& position = positions[limit];
        if (position == target) continue;
        position = position > 0  // 0 in new filters
                       ? std::clamp(target, position / maximalStepRatio, position * maximalStepRatio)
                       : target;
        MoveLimit(limit, position);
        isGliding |= position != target;
    }
    return isGliding;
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
    Frames frames;
    for (int32_t first = 0, run; first < count; first += run) {
        ApplyDesign();
        run = std::min(framesToNextStep, count - first);
        if (fadeFramesLeft > 0) run = std::min(run, fadeFramesLeft);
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
}

void RIirCrossover::Split(int32_t pair, Frames& frames, int32_t count) {
    if (fadeFramesLeft == 0)
        return RSplitBands(splitter.filters, splitter.memories[pair], frames.data(), count);

    const Frames input = std::exchange(frames, {});
    // Removed bands are added to the highest remaining one, so that the sum stays complete. `limitCount` may
    // already belong to the next change.
    const int32_t highest = std::min(limitCount, splitter.filters.limitCount);
    const auto add = [&](Splitter& from, int32_t fadePosition, int32_t step) {
        const int32_t last = from.filters.limitCount;
        Frames split = input;
        RSplitBands(from.filters, from.memories[pair], split.data(), count);
        for (int32_t i = 0; i < count; ++i, fadePosition += step)
            for (int32_t band = 0; band <= last; ++band)
                frames[i].bands[limitCount - std::min(band, highest)] +=
                    split[i].bands[last - band] * fadePosition / fadeLength;
    };
    add(oldSplitter, fadeFramesLeft, -1);
    add(splitter, fadeLength - fadeFramesLeft, 1);
}

void RIirCrossover::ProcessBypassed(int32_t channel, float* samples, int32_t count, int32_t oversampling) {
    ApplyDesign();
    Bypass& bypass = splitter.bypasses[channel];
    const int32_t run = std::max(1, framesPerStep / oversampling);
    for (int32_t i = 0; i < count; ++i) {
        if (i % run == 0)
            MoveBypass(bypass, oversampling, std::min(1.0, static_cast<double>(run) / (count - i)));
        double sample = splitter.FilterBypassed(channel, samples[i]);
        if (bypass.fadeFramesLeft > 0)
            sample += (oldSplitter.FilterBypassed(channel, samples[i]) - sample) * bypass.fadeFramesLeft-- /
                      fadeLength;
        samples[i] = static_cast<float>(sample);
    }
}

double RIirCrossover::Splitter::FilterBypassed(int32_t channel, double sample) {
    for (int32_t limit = 0; limit < filters.limitCount; ++limit)
        for (int32_t section = 0; section < filters.sectionCount; ++section)
            sample = bypasses[channel].allPasses[limit][section].Tick(sample);
    return sample;
}

// `positions` holds the limits at the end of the block. The all-passes move by `fraction` of the remaining
// distance with each step, because a single jump in each long block would be heard as a tick.
void RIirCrossover::MoveBypass(Bypass& bypass, int32_t oversampling, double fraction) const {
    const RCrossoverFilters& filters = splitter.filters;
    for (int32_t limit = 0; limit < filters.limitCount; ++limit) {
        const double target = std::min(positions[limit] * oversampling, highestPosition);
        double& position = bypass.positions[limit];
        if (position == target) continue;
        position = position > 0 && fraction < 1 ? position * std::pow(target / position, fraction) : target;
        const double g = std::tan(std::numbers::pi * position);
        for (int32_t i = 0; i < filters.sectionCount; ++i) {
            const auto [a1, a2, low] = DesignSection(i, g);
            const auto [b0, b1, b2] =
                filters.isFirstOrder ? std::array{a1, 1.0, 0.0} : std::array{a2, a1, 1.0};
            bypass.allPasses[limit][i].SetDesign({b0, b1, b2, -a1, -a2});
        }
    }
}
