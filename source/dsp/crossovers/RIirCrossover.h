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
// Limits start to glide to a new frequency immediately, but take 13 ms from 20 Hz to 20 kHz: faster jumps
// click if slopes are steep. A new slope or number of bands causes a crossfade of 10 ms to new filters; the
// next change of this kind waits until it has ended. New filters would thump if they started from silence, so
// they first process the latest input, which the crossover keeps in a history.
class RIirCrossover final : public RCrossover {
public:
    void Prepare(int32_t newChannelCount, double newSampleRate, int32_t bypassedCount = 0) override;
    void Design(std::span<const double> newLimits, RCrossoverGeneralizedType newSlope) override;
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

    struct Layout {
        bool operator==(const Layout&) const = default;

        int32_t limitCount = 0;
        RCrossoverGeneralizedType slope{};
    };

    struct Splitter {
        RCrossoverFilters filters;
        std::vector<RCrossoverMemory> memories;  // one for each pair of channels
    };

    // The filters of a channel that isn't split into bands: one all-pass for each section of each limit.
    struct Bypass {
        struct AllPasses {
            double Tick(double sample);

            std::array<RVectorIIRFilter<double>, maximalLimitCount * maximalSectionCount> filters;
            std::array<double, maximalLimitCount> positions{};  // as fractions of the host's sample rate
            size_t count = 0;
        };

        AllPasses allPasses;
        AllPasses oldAllPasses;  // of the previous layout, while they fade out
        int32_t fadeFramesLeft = 0;
        int32_t layoutNumber = 0;  // of `allPasses`; 0 before the first block
    };

    // The latest input of a channel. Starts with silence.
    class History {
    public:
        void Prepare(int32_t newLength);
        void Reset();
        void Add(const float* sound, int32_t count);
        int32_t GetLength() const { return length; }
        const float* GetLatest(int32_t count) const { return samples.data() + end - count; }

    private:
        std::vector<float> samples;  // 2 * length, so that they rarely have to be moved to the front
        int32_t length = 0;
        int32_t end = 0;
    };

    void ApplyDesign();
    void BeginLayout();
    int32_t GetSettlingTime(int32_t signalCount) const;
    void CatchUp();
    bool MoveLimits();  // returns true while any limit is gliding
    double Approach(double target, double position) const;
    void MoveLimit(int32_t limit, double position);
    void BeginBypass(int32_t channel, int32_t oversampling);
    void MoveBypass(Bypass::AllPasses& allPasses, int32_t oversampling, double fraction) const;
    RCrossoverFilters::Section DesignSection(int32_t number, double g) const;
    void Split(int32_t pair, Frames& frames, int32_t count);

    int32_t channelCount = 0;
    double sampleRate = 0;
    Layout targetLayout;
    Layout layout;                                       // the current one, which may still be fading in
    int32_t layoutNumber = 1;                            // counts the layouts so far
    std::array<double, maximalSectionCount> dampings{};  // 1 / Q of each section
    std::array<double, maximalLimitCount> limits{};      // the target frequencies in Hz
    std::array<double, maximalLimitCount> positions{};   // the current ones, as fractions of the sample rate
    int32_t framesToNextStep = 0;                        // of the limits
    double maximalStepRatio = 1;                         // the largest frequency ratio of one step

    Splitter splitter;
    Splitter oldSplitter;  // of the previous layout, while it fades out
    int32_t fadeLength = 0;
    int32_t fadeFramesLeft = 0;  // frames until `oldSplitter` has faded out
    bool hasProcessed = false;   // whether `splitter` has processed any sound yet

    // One for each channel, including the bypassed ones.
    std::vector<History> histories;
    std::vector<Bypass> bypasses;
};
