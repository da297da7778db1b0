#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "dsp/spectrum/RAudioFFTReader.h"
#include "dsp/spectrum/RHalfBandDecimator.h"

// Hears the note of a single voice or instrument.
//
//     RPitchDetectorFFT detector;
//     detector.Prepare(48000);
//     detector.Process(samples, count);
//     detector.GetDetectedFrequency();
//
// The settings may change between blocks.
class RPitchDetectorFFT final : public RAudioFFTReader {
public:
    RPitchDetectorFFT();

    // All three forget the last note. The overlap starts at 0.5; a new note is heard the sooner the more
    // frames overlap, but each of them takes time to compute.
    double Configure(double overlap) override;
    void Prepare(double newSampleRate);
    void Reset() override;
    void Process(const float* samples, int32_t count);

    // In Hz. While nothing is heard, or only noise, it stays at the last note; before the first one it is 0.
    double GetDetectedFrequency() const noexcept { return detectedFrequency; }

    // The level that the loudest partial has to reach. A sine has half its amplitude here.
    double levelThreshold = -1;
    // Other notes are ignored. Those below about 40 Hz and above 2,000 Hz are never heard.
    double minFrequency = 50;
    double maxFrequency = 2000;
    double confirmTime = 0;  // for how many seconds a note has to last before it counts
    double smoothing = 1;    // below 1 the frequency glides to a new note, slowest at 0

private:
    // What speaks for a frequency as the fundamental, and what against it. The weights let it win against its
    // half, which has all of its harmonics too.
    struct Match {
        float atHarmonics = 0;
        float between = 0;
        float GetSalience() const noexcept { return atHarmonics - 0.75f * between; }
    };

    void ProcessSpectrum(std::span<float> spectrum) override;
    double FindFundamental(std::span<const float> spectrum);
    float GetPeakPlace(int32_t bin) const;
    double GetFrequency(std::span<const float> spectrum, int32_t bin) const;
    void FindLoudestNearby();
    Match MatchHarmonics(float frequency) const;
    bool IsConfirmed(double frequency, int32_t confirmFrames);
    void GlideTo(double frequency, double seconds);

    // A melody is low: whatever the rate of the sound, it is heard at one from 11 to 22 kHz.
    std::array<RHalfBandDecimator, 8> decimators;
    size_t decimatorCount = 0;
    double sampleRate = 0;  // behind them
    double detectedFrequency = 0;
    double lastCandidate = 0;
    int32_t framesToWait = 0;  // until the candidate counts

    std::vector<float> loudness;  // of each bin: the square root of its magnitude
    std::vector<float> loudestNearby;
    std::vector<float> previousSpectrum;  // empty before the first frame
};
