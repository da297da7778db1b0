#include "dsp/filters/RBiquadCascade.h"

#include <cmath>
#include <numbers>

using RAudioFilters::FilterType;

namespace {

// Filters may boost each other beyond what a float can hold. Here, 200 dB above full level, the sound is lost
// anyway, but it stays finite.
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
        // Two together take little longer than one, which spends most of its time waiting for its last frame.
        size_t i = 0;
        for (; i + 2 <= filters.size(); i += 2)
            RunTogether<2>(&filters[i], samples);
        if (i < filters.size()) RunTogether<1>(&filters[i], samples);
        for (int32_t k = 0; k < run; ++k)
            dst[first + k] = static_cast<float>(std::clamp(buffer[k], -loudestSample, loudestSample));
    }
}

RBiquadCascade<4> RDesignSideChainPrefilter(double sampleRate) {
    struct Stage {
        FilterType type;
        double frequency;
        double q;
        double gainDb;
    };
    static constexpr Stage table[] = {
        {FilterType::HighPass, 93.99895, 0.273167, 0},
        {FilterType::LowShelf, 22.27199, 0.457839, -17.494531},
        {FilterType::Peak, 1371.2859, 2.248291, -3},
        {FilterType::HighShelf, 6396.5235, 0.41, 13.152},
    };
    RBiquadCascade<4> cascade;
    for (size_t i = 0; i < cascade.stages.size(); ++i) {
        const Stage& stage = table[i];
        // Above half the sample rate there is nothing to filter.
        if (stage.frequency <= sampleRate / 2)
            cascade.stages[i].Design(stage.type, stage.gainDb, stage.frequency, sampleRate, stage.q);
    }
    return cascade;
}

std::array<RBiquadCascade<4>, 2> RDesignAllpassBank(double sampleRate) {
    struct Stage {
        double frequency;
        double q;
    };
    static constexpr Stage table[2][4] = {
        {{11629.519168, 0.089854}, {13678.52373, 0.282245}, {10391.091572, 0.365443}, {72.411621, 0.289566}},
        {{14284.124297, 0.186869},
         {16529.744963, 0.106929},
         {15265.468762, 0.432385},
         {222.787805, 0.342432}},
    };
    // The frequencies are for this rate. At others they are those of the same analog filters, or the chains
    // would be another angle apart.
    constexpr double tableRate = 44100;
    constexpr double pi = std::numbers::pi;
    std::array<RBiquadCascade<4>, 2> bank;
    for (size_t chain = 0; chain < bank.size(); ++chain) {
        for (size_t i = 0; i < 4; ++i) {
            const auto& [tableFrequency, q] = table[chain][i];
            const double analog = std::tan(pi * tableFrequency / tableRate) * tableRate / sampleRate;
            bank[chain].stages[i].Design(FilterType::AllPass, 0, std::atan(analog) / pi * sampleRate,
                                         sampleRate, q);
        }
    }
    return bank;
}
