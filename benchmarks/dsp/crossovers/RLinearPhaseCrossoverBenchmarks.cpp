// Splits stereo sound into six bands in blocks of 64 frames, compared with a separate convolution for each
// band. If a host starts several instances together, their load peaks are in the same block.
#include "dsp/crossovers/RLinearPhaseCrossover.h"

#include <array>
#include <span>
#include <vector>

#include "CompareBlocks.h"
#include "dsp/OverlapAdd.h"
#include "dsp/spectrum/RWindowedSinc.h"
#include "vector/core/Vectors.h"

namespace {

// Times one or 40 linear-phase crossovers, with fixed or moving limits, against BandByBand, which
// convolves each band of each channel on its own. Ours wraps our crossover so that both classes
// offer the same Design and Process. This lets makeWork build the work for either, which
// CompareBlocks then runs block by block. Both read the same noise and write to the same output.
constexpr double sampleRate = 48'000;
constexpr int32_t bandCount = RCrossover::maximalBandCount;
constexpr int32_t channelCount = 2;
constexpr int32_t blockSize = 64;
using Limits = std::array<double, bandCount - 1>;

const std::vector<float> input = [] {
    std::vector<float> noise(blockSize);
    for (size_t i = 0; i < noise.size(); ++i)
        noise[i] = static_cast<float>(i * 7919 % 1000) / 1000 - 0.5f;
    return noise;
}();
std::array<std::array<std::array<float, blockSize>, channelCount>, bandCount> output;

class BandByBand {
public:
    void Design(const Limits& limits) {
        OverlapAdd::Frame everything{}, belowBand{};
        // A single impulse at the centre of the 1'025 taps, so that it has the same delay as the
        // low-passes. Without this, the difference below wouldn't cut off the lower bands.
        everything[512] = 1;
        fft.Forward(everything);
        for (size_t band = 0; band < filters.size(); ++band) {
            // The top band has no upper limit, so it keeps this spectrum of the bare delay.
            OverlapAdd::Frame belowNext = everything;
            if (band < limits.size()) {
                belowNext = {};
                RDesignWindowedSincLowPass(std::span(belowNext).first(1'025), limits[band], sampleRate);
                fft.Forward(belowNext);
            }
            // The difference leaves what lies above the lower limit, and the product then removes
            // what lies above the upper one. For band 0, nothing is below, so just the low-pass
            // remains. Two filters of 1'025 taps in series have 2'049, the most that OverlapAdd
            // can take.
            RVecSubFloat(belowBand.data(), everything.data(), filters[band].data(), 2 * OverlapAdd::hop);
            RMultiplySpectrum(filters[band], belowNext);
            belowBand = belowNext;
        }
    }

    void Process() {
        for (size_t band = 0; band < filters.size(); ++band) {
            for (size_t channel = 0; channel < channelCount; ++channel)
                sounds[band][channel].Process(fft, filters[band], input.data(), output[band][channel].data(),
                                              blockSize);
        }
    }

private:
    RFftRealHolder fft;
    std::array<OverlapAdd::Frame, bandCount> filters;
    // A convolution for each band and channel, as each holds its own past sound. The channels
    // share the spectra of the filters.
    std::array<std::array<OverlapAdd, channelCount>, bandCount> sounds;
};

class Ours {
public:
    Ours() { crossover.Prepare(channelCount, sampleRate); }
    void Design(const Limits& limits) { crossover.Design(limits, {}); }
    void Process() {
        const float* const inputs[] = {input.data(), input.data()};
        std::array<std::array<float*, channelCount>, bandCount> outputs;
        std::array<float* const*, bandCount> bands;
        for (size_t band = 0; band < bands.size(); ++band) {
            outputs[band] = {output[band][0].data(), output[band][1].data()};
            bands[band] = outputs[band].data();
        }
        crossover.Process(inputs, bands.data(), blockSize);
    }

private:
    RLinearPhaseCrossover crossover{false};
};

void SixLinearPhaseBandsInStereo(benchmark::State& run) {
    const auto instanceCount = static_cast<size_t>(run.range(0));
    const bool isMoving = run.range(1);
    // Designs all crossovers up front and returns the work for one block. The work refers to the
    // vector, which therefore has to outlive it, but has its own copy of the limits, so both sides
    // move through the same values.
    const auto makeWork = [&]<class Crossover>(std::vector<Crossover>& crossovers) {
        Limits limits{100, 400, 1'200, 4'000, 10'000};
        for (Crossover& crossover : crossovers)
            crossover.Design(limits);
        return [&crossovers, isMoving, limits]() mutable {
            for (double& limit : limits)
                limit += isMoving ? 0.1 : 0;
            for (Crossover& crossover : crossovers) {
                if (isMoving) crossover.Design(limits);
                crossover.Process();
            }
        };
    };
    std::vector<Ours> ours(instanceCount);
    std::vector<BandByBand> theirs(instanceCount);
    // The rival's transforms all fall in one of 2'048 / 64 = 32 blocks, so this many show its peak
    // once.
    constexpr int period = OverlapAdd::hop / blockSize;
    // The frames of all instances count, so the time per frame is that of one instance.
    CompareBlocks<period>(run, "band by band", makeWork(ours), makeWork(theirs), blockSize * run.range(0));
}
// The fixed number of iterations also bounds the limits: 300 * 64 calls of 0.1 Hz move them by
// 1'920 Hz, so the highest ends near 11'920 Hz.
BENCHMARK(SixLinearPhaseBandsInStereo)
    ->ArgNames({"instances", "limits move"})
    ->ArgsProduct({{1, 40}, {0, 1}})
    ->Iterations(300);

}  // namespace
