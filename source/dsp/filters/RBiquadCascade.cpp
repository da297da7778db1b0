#include "dsp/filters/RBiquadCascade.h"

#include <algorithm>

namespace {

// Filters in series may boost sound beyond the range of a float. It is clipped 200 dB above full scale, where
// it is lost anyway, so that it stays finite.
constexpr double loudestSample = 1e10;

template <size_t size>
void RunTogether(RVectorIIRFilter<double>* const* filters, std::span<double> samples) {
    std::array<RVectorIIRFilter<double>, size> running;
    for (size_t i = 0; i < size; ++i)
        running[i] = *filters[i];
    for (double& sample : samples)
        for (auto& filter : running)
            sample = filter.Tick(sample);
    for (size_t i = 0; i < size; ++i)
        *filters[i] = running[i];
}

}  // namespace

void RFilterInSeries(std::span<RVectorIIRFilter<double>* const> filters, const float* src, float* dst,
                     int32_t count) {
    std::array<double, 128> buffer;
    for (int32_t first = 0, run; first < count; first += run) {
        run = std::min(count - first, static_cast<int32_t>(buffer.size()));
        const auto samples = std::span(buffer).first(static_cast<size_t>(run));
        std::copy_n(src + first, run, samples.begin());
        // Two filters together take little longer than one, which mostly waits for its own previous frame.
        size_t i = 0;
        for (; i + 2 <= filters.size(); i += 2)
            RunTogether<2>(&filters[i], samples);
        if (i < filters.size()) RunTogether<1>(&filters[i], samples);
        for (int32_t k = 0; k < run; ++k)
            dst[first + k] = static_cast<float>(std::clamp(buffer[k], -loudestSample, loudestSample));
    }
}
