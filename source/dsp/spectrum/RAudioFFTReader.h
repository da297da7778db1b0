#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "dsp/spectrum/RFftRealHolder.h"
#include "dsp/spectrum/RSignalWindow.h"
#include "foundation/RObject.h"

// Cuts a stream of sound into frames that overlap, and shows a derived class the spectrum of each.
class RAudioFFTReader : public RObject {
public:
    // How much of a frame the next one repeats: 0.5 starts one every half frame, and close to 1 there is one
    // for every sample. Gives the overlap that comes nearest.
    virtual double Configure(double overlap);

    virtual void Reset();

    // Several readers of one sound would all have a frame to compute at the same time. With phases of their
    // own, below 1, they take turns: each begins as if that part of a hop had been silence. From the next
    // Reset on.
    double phase = 0;

protected:
    // Frames of a power of two samples.
    explicit RAudioFFTReader(int32_t frameSize);

    void ReadFrames(const float* samples, int32_t count);

    // The frame was faded in and out by a Hann window. Its spectrum is laid out as vector/fft/RealFft.h says.
    virtual void ProcessSpectrum(std::span<float> spectrum) = 0;

    int32_t GetFrameSize() const noexcept { return static_cast<int32_t>(input.size()); }
    int32_t GetHop() const noexcept { return GetFrameSize() - overlapSamples; }  // from frame to frame

private:
    std::vector<float> input;
    std::vector<float> frame;
    int32_t fill = 0;  // samples in `input`
    int32_t overlapSamples = 0;
    RSignalWindow window;
    RFftRealHolder fft;
};
