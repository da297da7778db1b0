#include "dsp/RIirCrossover.h"

#include <algorithm>

using RAudioFilters::Filter;
using RAudioFilters::FilterType;

namespace {

Filter Inverted(Filter filter) {
    filter.b0 = -filter.b0;
    filter.b1 = -filter.b1;
    filter.b2 = -filter.b2;
    return filter;
}

}  // namespace

void RIirCrossover::Design(std::span<const double> frequencies, double sampleRate,
                           RCrossoverGeneralizedType slope) {
    pointCount = std::min(static_cast<int32_t>(frequencies.size()), MaximalPointCount);
    for (int32_t k = 0; k < pointCount; ++k) {
        auto& [lowPass, highPass, allPass] = points[k];
        const auto design = [&](FilterType type, double q) {
            Filter filter;
            filter.Design(type, 0, frequencies[k], sampleRate, q);
            return filter;
        };

        if (slope == RCrossoverGeneralizedType::Slope12) {
            // With a Q of 0.5 the two are in opposite phase, and their difference is an all-pass of first
            // order.
            lowPass.stages[0] = design(FilterType::LowPass, 0.5);
            highPass.stages[0] = Inverted(design(FilterType::HighPass, 0.5));
            allPass.stages[0] = Inverted(design(FilterType::AllPass6, 0.5));
            lowPass.stageCount = highPass.stageCount = allPass.stageCount = 1;
            continue;
        }
        // Linkwitz-Riley: a Butterworth filter twice. The all-pass has the poles of one.
        const auto sections = static_cast<int32_t>(slope);
        for (int32_t i = 0; i < sections; ++i) {
            const double q = RButterworthQ(i, sections);
            lowPass.stages[i] = lowPass.stages[i + sections] = design(FilterType::LowPass, q);
            highPass.stages[i] = highPass.stages[i + sections] = design(FilterType::HighPass, q);
            allPass.stages[i] = design(FilterType::AllPass, q);
        }
        lowPass.stageCount = highPass.stageCount = 2 * sections;
        allPass.stageCount = sections;
    }
}

void RIirCrossover::Process(RIirCrossoverChannel& channel, const double* src, double* const* bands,
                            int32_t count) const {
    if (pointCount < channel.pointCount)
        std::fill(channel.points.begin() + pointCount, channel.points.end(), RIirCrossoverChannel::Point());
    channel.pointCount = pointCount;

    double* const rest = bands[0];
    std::transform(src, src + count, rest, [](double x) { return x + RAudioFilters::DenormalGuard; });
    // From the top down, each point splits a band off the rest.
    for (int32_t k = pointCount - 1; k >= 0; --k) {
        double* const band = bands[k + 1];
        RIirCrossoverChannel::Point& filters = channel.points[k];
        points[k].highPass.Process(filters.highPass, rest, band, count);
        points[k].lowPass.Process(filters.lowPass, rest, rest, count);
        // The points below will turn the phase of the rest. The band has to keep up with it.
        for (int32_t below = 0; below < k; ++below)
            points[below].allPass.Process(filters.allPass[below], band, band, count);
    }
}

void RIirCrossover::ProcessBypassed(RIirCrossoverChannel& channel, float* samples, int32_t count) const {
    for (int32_t k = 0; k < pointCount; ++k)
        points[k].allPass.Process(channel.points[k].bypassed, samples, samples, count);
}
