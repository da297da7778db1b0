#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "dsp/spectrum/RAudioFFTReader.h"
#include "dsp/spectrum/RHalfBandDecimator.h"

// Detects the pitch of a single voice or instrument.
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

    // Configure, Prepare and Reset all forget the last note. The overlap is 0.5 at first. With more overlap,
    // new notes are detected sooner, but more frames have to be computed.
    double Configure(double overlap) override;
    void Prepare(double newSampleRate);
    void Reset() override;
    void Process(const float* samples, int32_t count);

    // In Hz. It keeps the last note during silence and noise, and is 0 before the first note.
    double GetDetectedFrequency() const noexcept { return detectedFrequency; }

    // The level that the loudest partial has to reach. A sine counts with half its amplitude here.
    double levelThreshold = -1;
    // Notes outside of this range are ignored. Those below about 40 Hz and above 2,000 Hz are never detected.
    double minFrequency = 50;
    double maxFrequency = 2000;
    double confirmTime = 0;  // for how many seconds a note has to last before it counts
    double smoothing = 1;    // below 1 the frequency glides to a new note, slowest at 0

private:
    // The evidence for a frequency as the fundamental (`atHarmonics`) and against it (`between`). They are
    // weighted so that a frequency wins against its half, which has all of its harmonics too.
    struct Match {
        float atHarmonics = 0;
        float between = 0;
        float GetSalience() const noexcept { return atHarmonics - 0.75f * between; }
    };

    void ProcessSpectrum(std::span<float> spectrum) override;
    double FindFundamental(std::span<const float> spectrum);
    float GetPeakPosition(int32_t bin) const;
    double GetFrequency(std::span<const float> spectrum, int32_t bin) const;
    void FindLoudestNearby();
    Match MatchHarmonics(float frequency) const;
    bool IsConfirmed(double frequency, int32_t confirmFrames);
    void GlideTo(double frequency, double seconds);

    // Melodies are low, so the sound is analysed at a reduced sample rate of 11 to 22 kHz.
    std::array<RHalfBandDecimator, 8> decimators;
    size_t decimatorCount = 0;
    double sampleRate = 0;  // after the decimators
    double detectedFrequency = 0;
    double lastCandidate = 0;
    int32_t framesToWait = 0;  // until `lastCandidate` counts as a note

    std::vector<float> loudness;  // of each bin: the square root of its magnitude
    std::vector<float> loudestNearby;
    std::vector<float> previousSpectrum;  // empty before the first frame
};
