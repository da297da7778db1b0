#pragma once

#include <complex>
#include <cstdint>
#include <vector>

#include "dsp/RAudioFFTReader.h"

// Hears which note a single voice or instrument plays.
//
//     RPitchDetectorFFT detector;
//     detector.SetSampleRate(48000);
//     detector.Feed(samples, count);
//     detector.GetFrequency();  // in Hz, 0 before the first note
//
// The settings may change between blocks.
class RPitchDetectorFFT final : public RAudioFFTReader {
public:
    RPitchDetectorFFT();

    // Both forget the note.
    double Configure(double overlap) override;
    void SetSampleRate(double newRate);

    // While nothing is heard this is the last note.
    double GetFrequency() const noexcept { return detectedFrequency; }

    double levelThreshold = -1;  // of a frame's loudest frequency, as an amplitude; not above 0: none
    double minFrequency = 50;    // notes outside are not heard; below 50 and above 2,000 Hz there are none
    double maxFrequency = 2000;
    double confirmTime = 0;  // for how many seconds a note has to last
    double smoothing = 1;    // below 1 the frequency glides to a new note, the more slowly the closer to 0

private:
    void ProcessSpectrum(std::span<float> spectrum) override;
    ...
};
