#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "dsp/crossovers/RCrossover.h"
#include "dsp/crossovers/RSplitBands.h"

// The "analog" crossover. It has no latency, and the sum of its bands has the level of the input at every
// frequency; only the phase turns from band to band.
//
// Edges move at once, but by an octave at most: what is left of a jump follows within 7 ms. Another slope or
// number of bands is a crossfade.
class RIirCrossover final : public RCrossover {
public:
    void Prepare(int32_t newChannelCount, double newSampleRate) override;
    void Design(std::span<const double> newEdges, RCrossoverGeneralizedType newSlope) override;
    void Process(const float* const* inputs, float* const* const* bands, int32_t count) override;
    void ProcessBypassed(int32_t channel, float* samples, int32_t count, int32_t oversampling) override;
    void Reset() override;

private:
    static constexpr int32_t maximalSectionCount = RCrossoverFilters::maximalSectionCount;
    // So many frames are computed at once: few, so that they stay in the nearest cache.
    static constexpr int32_t maximalRun = 32;
    using Frames = std::array<RBandsFrame, maximalRun>;

    struct Splitter {
        RCrossoverFilters filters;
        std::vector<RCrossoverMemory> memories;  // each of two channels
    };

    // The way of a channel that is not split: an all-pass for each section of each edge.
    struct Bypass {
        struct AllPasses {
            double Tick(double sample);

            std::array<RVectorIIRFilter<double>, maximalEdgeCount * maximalSectionCount> filters;
            size_t count = 0;
        };

        AllPasses allPasses;
        AllPasses oldAllPasses;  // of the layout before, while they fade out
        int32_t fadeRest = 0;
        bool isHeard = false;
    };

    void BeginLayout(int32_t edgeCount, RCrossoverGeneralizedType newSlope);
    void MoveEdges();
    void MoveEdge(int32_t edge, double position);
    RCrossoverFilters::Section DesignSection(int32_t number, double g) const;
    void Split(int32_t pair, Frames& frames, int32_t count);

    int32_t channelCount = 0;
    double sampleRate = 0;
    RCrossoverGeneralizedType slope{};
    std::array<double, maximalSectionCount> dampings{};  // 1 / Q of each section
    std::array<double, maximalEdgeCount> edges{};        // in Hz, as they shall be
    std::array<double, maximalEdgeCount> positions{};    // as they are, as fractions of the sample rate
    int32_t framesToMove = 0;                            // until they may move again

    Splitter splitter;
    Splitter oldSplitter;  // of the layout before, while it fades out
    int32_t fadeLength = 0;
    int32_t fadeRest = 0;  // frames until the old one is silent
    bool isHeard = false;  // the new one

    std::vector<Bypass> bypasses;  // for each channel
};
