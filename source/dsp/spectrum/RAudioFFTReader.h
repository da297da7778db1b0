#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "dsp/spectrum/RFftRealHolder.h"
#include "dsp/spectrum/RSignalWindow.h"
#include "foundation/RObject.h"

// Splits a stream of sound into overlapping frames, and passes the spectrum of each to a derived class.
class RAudioFFTReader : public RObject {
public:
    // Sets how much consecutive frames overlap: with 0.5, a frame starts every half frame, and close to 1,
    // one starts at every sample. Returns the actual fraction, since frames overlap by whole samples.
    virtual double Configure(double overlap);

    virtual void Reset();

    // Distributes the work of several readers of the same sound. Without it, all of them would compute a
    // frame at the same time. A phase from 0 to below 1 starts a reader as if that part of a hop had been
    // silence. It takes effect with the next Reset.
    double phase = 0;

protected:
    // The frame size is in samples, and a power of two.
    explicit RAudioFFTReader(int32_t frameSize);

    void ReadFrames(const float* samples, int32_t count);

    // Called with the spectrum of each frame, after a Hann window. For its layout, see vector/fft/RealFft.h.
    virtual void ProcessSpectrum(std::span<float> spectrum) = 0;

    int32_t GetFrameSize() const noexcept { return static_cast<int32_t>(input.size()); }
    int32_t GetHop() const noexcept { return GetFrameSize() - overlapSamples; }  // in samples

private:
    std::vector<float> input;
    std::vector<float> frame;
    int32_t fill = 0;  // samples in `input`
    int32_t overlapSamples = 0;
    RSignalWindow window;
    RFftRealHolder fft;
};
