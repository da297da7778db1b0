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
// Limits move at once, but the way from 20 Hz to 20 kHz takes 13 ms: a faster jump clicks where slopes are
// steep. Another slope or number of bands is a crossfade of 10 ms to new filters, and the next such change
// waits until that is done. Filters that begin with silence would thump: so the new ones first catch up on
// the latest sound, which the crossover keeps for them.
class RIirCrossover final : public RCrossover {
public:
    void Prepare(int32_t newChannelCount, double newSampleRate, int32_t bypassedCount = 0) override;
    void Design(std::span<const double> newLimits, RCrossoverGeneralizedType newSlope) override;
    void Process(const float* const* inputs, float* const* const* bands, int32_t count) override;
    void ProcessBypassed(int32_t channel, float* samples, int32_t count, int32_t oversampling) override;
    void Reset() override;

private:
    static constexpr int32_t maximalSectionCount = RCrossoverFilters::maximalSectionCount;
    // So many frames are computed at once: few, so that they stay in the nearest cache.
    static constexpr int32_t maximalRun = 32;
    using Frames = std::array<RBandsFrame, maximalRun>;
    // A limit on its way goes on after so many: in larger steps, it would tick.
    static constexpr int32_t movingRun = 8;

    struct Layout {
        bool operator==(const Layout&) const = default;

        int32_t limitCount = 0;
        RCrossoverGeneralizedType slope{};
    };

    struct Splitter {
        RCrossoverFilters filters;
        std::vector<RCrossoverMemory> memories;  // each of two channels
    };

    // The way of a channel that is not split: an all-pass for each section of each limit.
    struct Bypass {
        struct AllPasses {
            double Tick(double sample);

            std::array<RVectorIIRFilter<double>, maximalLimitCount * maximalSectionCount> filters;
            std::array<double, maximalLimitCount> positions{};  // as fractions of the host's sample rate
            size_t count = 0;
        };

        AllPasses allPasses;
        AllPasses oldAllPasses;  // of the layout before, while they fade out
        int32_t fadeRest = 0;
        int32_t layoutNumber = 0;  // 0 before it is heard
    };

    // The latest sound of a channel, silence at first.
    class History {
    public:
        void Prepare(int32_t newLength);
        void Reset();
        void Add(const float* sound, int32_t count);
        int32_t GetLength() const { return length; }
        const float* GetLatest(int32_t count) const { return samples.data() + end - count; }

    private:
        std::vector<float> samples;  // has room for twice the length, so that it is seldom moved
        int32_t length = 0;
        int32_t end = 0;
    };

    void FollowDesign();
    void BeginLayout();
    int32_t GetSettlingTime(int32_t signalCount) const;
    void CatchUp();
    bool MoveLimits();  // true while any is on its way
    double Approach(double target, double position) const;
    void MoveLimit(int32_t limit, double position);
    void BeginBypass(int32_t channel, int32_t oversampling);
    void MoveBypass(Bypass::AllPasses& allPasses, int32_t oversampling, double share) const;
    RCrossoverFilters::Section DesignSection(int32_t number, double g) const;
    void Split(int32_t pair, Frames& frames, int32_t count);

    int32_t channelCount = 0;
    double sampleRate = 0;
    Layout wantedLayout;
    Layout layout;                                       // as it is, or fades in
    int32_t layoutNumber = 1;                            // how many there have been
    std::array<double, maximalSectionCount> dampings{};  // 1 / Q of each section
    std::array<double, maximalLimitCount> limits{};      // in Hz, as they shall be
    std::array<double, maximalLimitCount> positions{};   // as they are, as fractions of the sample rate
    int32_t framesToMove = 0;                            // until they may move again,
    double furthestMove = 1;                             // and then by this factor

    Splitter splitter;
    Splitter oldSplitter;  // of the layout before, while it fades out
    int32_t fadeLength = 0;
    int32_t fadeRest = 0;  // frames until the old one is silent
    bool isHeard = false;  // the new one

    // For each channel, also those that are bypassed.
    std::vector<History> histories;
    std::vector<Bypass> bypasses;
};
