#include "dsp/filters/REqualizerProcessor.h"

#include <algorithm>
#include <cmath>

#include "foundation/threads/RSynchronizerLock.h"
#include "values/RLogFrequency.h"

namespace {

using FilterType = RFilterType;

// The lowest slope, 6 dB per octave, is one first-order filter. The others have 12 dB per octave for each
// second-order section.
void DesignCut(RBiquadCascade<10>& cut, int32_t slope, FilterType firstOrder, FilterType secondOrder,
               double frequency, double sampleRate) {
    cut.stageCount = std::max(slope, 1);
    for (int32_t i = 0; i < cut.stageCount; ++i)
        cut.stages[static_cast<size_t>(i)].Design({.type = slope == 0 ? firstOrder : secondOrder,
                                                   .frequency = frequency,
                                                   .q = RButterworthQ(i, cut.stageCount)},
                                                  sampleRate);
}

bool HasGain(FilterType type) {
    return type <= FilterType::HighShelf;
}

// Returns the index of a band's first filter in Channel::sections.
constexpr size_t GetFirstFilterIndex(size_t band) {
    return band * (REqualizerBase::maximalHarmonicCount + 1);
}
constexpr size_t soloFilterIndex = GetFirstFilterIndex(REqualizerBase::bandCount);

}  // namespace

void REqualizerProcessor::UpdateFilters() {
    const RSynchronizerLock guard(lock);
    sections.stageCount = highPass.stageCount = lowPass.stageCount = 0;
    if (!(sampleRate > 0)) return;
    if (bandPassListen) {
        AppendSection(soloFilterIndex,
                      {FilterType::BandPass, bandPassFrequency, RGetQAtPosition(bandPassWidth)});
        return;
    }
    const bool listening = autoListenEnabled && autoListenBand >= 0;
    if (!listening) DesignCuts();
    if (gainScale <= 1e-20f) return;
    if (listening) {
        DesignSoloBand(static_cast<size_t>(std::min(autoListenBand, bandCount - 1)));
        return;
    }
    for (size_t index = 0; index < bands.size(); ++index)
        DesignBand(index);
}

void REqualizerProcessor::Process(Channel& channel, const float* in, float* out, int32_t count) const {
    std::array<RVectorIIRFilter<double>*, maximalSectionCount> chain;
    std::bitset<maximalSectionCount> used;
    const auto usedCount = static_cast<size_t>(processingEnabled ? sections.stageCount : 0);
    for (size_t i = 0; i < usedCount; ++i) {
        chain[i] = &channel.sections[filterIndexes[i]];
        chain[i]->SetDesign(sections.stages[i]);
        used.set(filterIndexes[i]);
    }
    RFilterInSeries(std::span(chain).first(usedCount), in, out, count);
    // Clear unused filters, because their memory would be outdated when they are needed again.
    for (size_t filterIndex = 0; filterIndex < maximalSectionCount; ++filterIndex)
        if (channel.used[filterIndex] && !used[filterIndex]) channel.sections[filterIndex].Reset();
    channel.used = used;
    highPass.Process(channel.highPass, out, out, count);
    lowPass.Process(channel.lowPass, out, out, count);
}

void REqualizerProcessor::DesignCuts() {
    if (highPassLogFrequency && *highPassLogFrequency >= RToLogFrequency(21))
        DesignCut(highPass, static_cast<int32_t>(highPassType), FilterType::HighPass6, FilterType::HighPass,
                  RFromLogFrequency(*highPassLogFrequency), sampleRate);
    if (lowPassLogFrequency && *lowPassLogFrequency <= RToLogFrequency(19999))
        DesignCut(lowPass, static_cast<int32_t>(lowPassType), FilterType::LowPass6, FilterType::LowPass,
                  RFromLogFrequency(*lowPassLogFrequency), sampleRate);
}

// Designs a band and its copies: at the harmonics for types with gain, at the same frequency for the others.
void REqualizerProcessor::DesignBand(size_t index) {
    const BandPoint& band = bands[index];
    if (!band.enabled) return;
    const double fundamental = RFromLogFrequency(band.x);
    const double interval = std::exp2(band.harmonicsSemitones / 12);
    double frequency = fundamental;
    double q = RGetQAtPosition(band.qPosition);
    double gain = gainScale * band.y;
    const int32_t copies =
        std::min(HasGain(band.type) ? band.harmonicsMaxCount : band.order, maximalHarmonicCount);
    for (int32_t copy = 0; copy <= copies; ++copy) {
        if (copy == 0 || band.harmonicSwitches[static_cast<size_t>(copy - 1)])
            AppendSection(GetFirstFilterIndex(index) + static_cast<size_t>(copy),
                          {band.type, frequency, q, gain});
        if (!HasGain(band.type)) continue;

        gain *= band.harmonicsDepth;
        if (std::abs(gain) < 0.001) break;
        if (band.harmonicsLinear) {
            // With 12 semitones, the harmonics are all multiples of the fundamental. Other intervals spread
            // or compress them.
            frequency = fundamental * std::pow(copy + 2, interval - 1);
            q += (20 - q) * 0.1;
        } else {
            frequency *= interval;
        }
        if (frequency >= 0.5 * sampleRate) break;
    }
}

// Designs filters for listening to a band alone. They output only the part of the sound that the band
// affects: with the band's gain for types that have one, and for a notch the part that it removes. Other
// types, such as low-passes, are used as they are.
void REqualizerProcessor::DesignSoloBand(size_t index) {
    const BandPoint& band = bands[index];
    if (!band.enabled) return;
    const size_t filterIndex = GetFirstFilterIndex(index);
    const double frequency = RFromLogFrequency(band.x);
    const double q = RGetQAtPosition(band.qPosition);
    const double gain = gainScale * band.y;
    if (!HasGain(band.type) && band.type != FilterType::Notch) {
        for (int32_t copy = 0; copy <= std::min(band.order, maximalHarmonicCount); ++copy)
            AppendSection(filterIndex + static_cast<size_t>(copy), {band.type, frequency, q});
        return;
    }
    // Subtracting the input from a band with the gain g + 1 leaves the gain g at its frequency.
    AppendSection(filterIndex, {band.type, frequency, q, 20 * std::log10(std::pow(10, gain / 20) + 1)});
    RAudioFilters::Filter& section = sections.stages[0];
    section.b0 -= 1;
    section.b1 += section.negA1;
    section.b2 += section.negA2;
}

void REqualizerProcessor::AppendSection(size_t filterIndex, const RAudioFilters::FilterSettings& settings) {
    const auto section = static_cast<size_t>(sections.stageCount++);
    filterIndexes[section] = filterIndex;
    sections.stages[section].Design(settings, sampleRate);
}
