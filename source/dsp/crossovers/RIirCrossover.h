#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "dsp/crossovers/RCrossover.h"
#include "dsp/crossovers/RSplitBands.h"

// The "analog" crossover. It has no latency, and the sum of its bands has the level of the input at every
// frequency. Only the phase of the sum is shifted, as by an all-pass.
//
// Filters keep their memory when a limit moves. It glides to its new frequency, which takes 13 ms from 20 Hz
// to 20 kHz: faster jumps click if slopes are steep. A new slope or number of bands causes a crossfade of
// 10 ms to new filters, which start from silence; the next change of this kind waits until it has ended.
class RIirCrossover final : public RCrossover {
public:
    void Prepare(int32_t newChannelCount, double newSampleRate, int32_t bypassedCount = 0) override;
    bool Design(std::span<const double> newLimits, RCrossoverGeneralizedType newSlope) override;
    void Process(const float* const* inputs, float* const* const* bands, int32_t count) override;
    void ProcessBypassed(int32_t channel, float* samples, int32_t count, int32_t oversampling) override;
    void Reset() override;

private:
    static constexpr int32_t maximalSectionCount = RCrossoverFilters::maximalSectionCount;
    // The number of frames that are processed at once, small enough for the L1 cache.
    static constexpr int32_t maximalRun = 32;
    using Frames = std::array<RBandsFrame, maximalRun>;
    // The number of frames between two steps of a gliding limit. Larger steps would be heard as ticks.
    static constexpr int32_t framesPerStep = 8;

    // The filters of a channel that isn't split into bands: one all-pass for each section of each limit.
    struct Bypass {
        std::array<std::array<RVectorIIRFilter<double>, maximalSectionCount>, maximalLimitCount> allPasses{};
        std::array<double, maximalLimitCount> positions{};  // as fractions of the host's sample rate
        int32_t fadeFramesLeft = 0;                         // until only these filters are heard
    };

    struct Splitter {
        double FilterBypassed(int32_t channel, double sample);

        RCrossoverGeneralizedType slope{};
        RCrossoverFilters filters;
        std::vector<RCrossoverMemory> memories;  // one for each pair of channels
        std::vector<Bypass> bypasses;            // one for each bypassed channel
    };

    void ApplyDesign();
    void StartFilters();
    bool MoveLimits();  // returns true while any limit is gliding
    void MoveLimit(int32_t limit, double position);
    void MoveBypass(Bypass& bypass, int32_t oversampling, double fraction) const;
    RCrossoverFilters::Section DesignSection(int32_t number, double g) const;
    void Split(int32_t pair, Frames& frames, int32_t count);

    int32_t channelCount = 0;
    double sampleRate = 0;
    RCrossoverGeneralizedType slope{};                   // of the latest design
    int32_t limitCount = 0;                              // of the latest design
    std::array<double, maximalSectionCount> dampings{};  // 1 / Q of each section
    std::array<double, maximalLimitCount> limits{};      // the target frequencies in Hz
    std::array<double, maximalLimitCount> positions{};   // the current ones, as fractions of the sample rate
    int32_t framesToNextStep = 0;                        // of the limits
    double maximalStepRatio = 1;                         // the largest frequency ratio of one step

    Splitter splitter;
    Splitter oldSplitter;  // fades out after a change
    int32_t fadeLength = 0;
    int32_t fadeFramesLeft = 0;
    bool hasProcessed = false;  // since the last reset; if not, there is nothing to fade from
};
