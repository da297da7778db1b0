#include "plugin/processing/ROversampler.h"

#include "dsp/filters/RZeroStuffUpsample.h"
#include "dsp/spectrum/RWindowedSinc.h"

namespace {

template <class ConvolutionFilter>
void Design(ConvolutionFilter& filter, double hostRate, int32_t factor) {
    filter.SetTaps(
        RDesignWindowedSincLowPass(0.49 * hostRate, factor * hostRate, ConvolutionFilter::maximalTapCount));
}

template <class ConvolutionFilter>
constexpr int32_t latencyOf = ConvolutionFilter::latency + ConvolutionFilter::maximalTapCount / 2;

}  // namespace

void ROversampler::Prepare(double hostRate, int32_t newFactor, bool hasLinearPhase) {
    factor = newFactor;
    if (factor < 2) return;

    constexpr double highestRateForShortTaps = 200'000;
    if (!hasLinearPhase) {
        filter = Filter::Sections;
        for (int32_t section = 0; section < sections.stageCount; ++section)
            sections.stages[static_cast<size_t>(section)].Design(
                {.type = RFilterType::LowPass,
                 .frequency = hostRate * 20'000 / 44'100,
                 .q = RButterworthQ(section, sections.stageCount)},
                factor * hostRate);
    } else if (factor * hostRate <= highestRateForShortTaps) {
        filter = Filter::ShortTaps;
        Design(shortTaps, hostRate, factor);
    } else {
        filter = Filter::LongTaps;
        Design(longTaps, hostRate, factor);
    }
}

int32_t ROversampler::GetLatency() const noexcept {
    if (factor < 2 || filter == Filter::Sections) return 0;
    return 2 *
           (filter == Filter::ShortTaps ? latencyOf<decltype(shortTaps)> : latencyOf<decltype(longTaps)>) /
           factor;
}

void ROversampler::Process(FilterState& state, float* samples, int32_t count) {
    switch (filter) {
        case Filter::ShortTaps:
            return shortTaps.Process(state.shortTaps, samples, samples, count);
        case Filter::LongTaps:
            return longTaps.Process(state.longTaps, samples, samples, count);
        case Filter::Sections:
            return sections.Process(state.sections, samples, samples, count);
    }
}

void ROversampler::Upsample(FilterState& up, const float* src, float* dst, int32_t count) {
    RZeroStuffUpsample(src, count, dst, factor);
    Process(up, dst, count * factor);
}

void ROversampler::Downsample(FilterState& down, float* src, float* dst, int32_t count) {
    Process(down, src, count * factor);
    for (int32_t i = 0; i < count; ++i)
        dst[i] = src[i * factor];
}
