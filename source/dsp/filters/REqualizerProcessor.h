#pragma once

#include <array>
#include <bitset>
#include <cstddef>
#include <cstdint>

#include "dsp/filters/RBiquadCascade.h"
#include "dsp/filters/REqualizerBase.h"

// Filters sound with the settings of an equalizer:
//
//     REqualizerProcessor equalizer;
//     equalizer.lock = &lock;
//     equalizer.sampleRate = sampleRate;
//     equalizer.UpdateFilters();
//     for (int32_t i = 0; i < channelCount; ++i)
//         equalizer.Process(channels[i], inputs[i], outputs[i], count);
class REqualizerProcessor : public REqualizerBase {
public:
    // Enough for six bands with all their harmonics, and a few more.
    static constexpr int32_t maximalSectionCount = 104;

    // The filter memory of one channel. A new one starts from silence.
    struct Channel {
        std::array<RVectorIIRFilter<double>, maximalSectionCount> sections;
        std::bitset<maximalSectionCount> used;  // the sections that ran in the last block
        RBiquadCascade<10>::Filters highPass;
        RBiquadCascade<10>::Filters lowPass;
    };

    // Call this after every change of the settings, the sample rate or the gain scale.
    void UpdateFilters() override;

    // Call with the lock held. `out` may be `in`.
    void Process(Channel& channel, const float* in, float* out, int32_t count) const;

    double sampleRate = 0;
    float gainScale = 1;            // of all bands
    bool processingEnabled = true;  // of the bands, not of the cuts

    // The filters that UpdateFilters has designed, for the response curve. A cut without stages is off.
    const RBiquadCascade<maximalSectionCount>& GetSections() const noexcept { return sections; }
    const RBiquadCascade<10>& GetHighPass() const noexcept { return highPass; }
    const RBiquadCascade<10>& GetLowPass() const noexcept { return lowPass; }

private:
    void DesignCuts();
    void DesignBand(size_t index);
    void DesignSoloBand(size_t index);
    void AppendSection(size_t filterIndex, const RAudioFilters::FilterSettings& settings);

    RBiquadCascade<maximalSectionCount> sections{{}, 0};
    // For each section, the index of its filter in Channel::sections. Each harmonic of each band has its own
    // filter, so that sound doesn't jump from filter to filter if the number of sections before it changes.
    std::array<size_t, maximalSectionCount> filterIndexes{};
    RBiquadCascade<10> highPass{{}, 0};
    RBiquadCascade<10> lowPass{{}, 0};
};
