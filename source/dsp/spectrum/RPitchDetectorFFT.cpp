#include "dsp/spectrum/RPitchDetectorFFT.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <complex>
#include <numbers>

#include "values/RRounding.h"
#include "vector/core/Vectors.h"
#include "vector/math/ComplexMath.h"

// The spectrum of a note has a peak at its frequency, the fundamental, and more at two, three, four... times
// that, the harmonics. The fundamental need not be the highest. To tell it from its harmonics, each peak is
// asked how much sound it would explain as a fundamental.

RPitchDetectorFFT::RPitchDetectorFFT() : RAudioFFTReader(1024), magnitudes(GetFrameSize() / 2) {
    previousSpectrum.reserve(static_cast<size_t>(GetFrameSize()));
    Configure(0.5);
}

double RPitchDetectorFFT::Configure(double overlap) {
    const double nearest = RAudioFFTReader::Configure(overlap);
    Reset();
    return nearest;
}

void RPitchDetectorFFT::Prepare(double newSampleRate) {
    sampleRate = newSampleRate;
    decimatorCount = 0;
    for (; sampleRate >= 22'050 && decimatorCount < decimators.size(); ++decimatorCount)
        sampleRate /= 2;
    Reset();
}

void RPitchDetectorFFT::Reset() {
    RAudioFFTReader::Reset();
    detectedFrequency = lastCandidate = 0;
    framesToWait = 0;
    previousSpectrum.clear();
    for (RHalfBandDecimator& decimator : decimators)
        decimator.Reset();
}

void RPitchDetectorFFT::Process(const float* samples, int32_t count) {
    std::array<float, 256> part;
    while (count > 0) {
        const int32_t taken = std::min(count, static_cast<int32_t>(part.size()));
        std::copy_n(samples, taken, part.begin());
        int32_t left = taken;
        for (RHalfBandDecimator& decimator : std::span(decimators).first(decimatorCount))
            left = decimator.Process(part.data(), left);
        RAudioFFTReader::Process(part.data(), left);
        samples += taken;
        count -= taken;
    }
}

void RPitchDetectorFFT::ProcessSpectrum(std::span<float> spectrum) {
    const double frequency = previousSpectrum.empty() ? 0 : FindFundamental(spectrum);
    previousSpectrum.assign(spectrum.begin(), spectrum.end());
    if (frequency <= 0 || frequency < minFrequency || frequency > maxFrequency) return;

    const double secondsPerFrame = GetHop() / sampleRate;
    const int32_t confirmFrames = RNarrow<int32_t>(RRoundHalfUp(confirmTime / secondsPerFrame));
    if (IsConfirmed(frequency, confirmFrames))
        GlideTo(frequency, std::max(1, confirmFrames) * secondsPerFrame);
}

// In Hz; 0 when there is none.
double RPitchDetectorFFT::FindFundamental(std::span<const float> spectrum) {
    const auto binCount = static_cast<int32_t>(magnitudes.size());
    RVecMagnitudeComplex(reinterpret_cast<const RVecComplex*>(spectrum.data()), magnitudes.data(), binCount);
    const double binWidth = sampleRate / GetFrameSize();
    const int32_t minBin = std::clamp(RNarrow<int32_t>(50 / binWidth), 1, binCount - 1);
    const int32_t maxBin = std::min(binCount - 1, RNarrow<int32_t>(2000 / binWidth));

    // What lies below the lowest note is rumble, or a constant offset, and no partial.
    float loudest = 0;
    RVecMaxFloat(&magnitudes[minBin], binCount - minBin, &loudest);
    if (loudest < binCount * std::max(0.0005, levelThreshold)) return 0;

    const float relevant = 0.01f * loudest;
    double fundamental = 0;
    double highestSalience = 0;
    for (int32_t bin = minBin; bin < maxBin; ++bin) {
        const float magnitude = magnitudes[bin];
        const bool isPeak = magnitude > magnitudes[bin - 1] && magnitude > magnitudes[bin + 1];
        if (!isPeak || magnitude < relevant) continue;
        const double frequency = GetFrequency(spectrum, bin);
        const double salience = GetSalience(frequency);
        if (salience <= highestSalience) continue;
        highestSalience = salience;
        fundamental = frequency;
    }
    return fundamental * binWidth;
}

// The exact frequency of a peak, in bins. While the frame moved on by a hop, the phase has turned by so many
// whole cycles and a bit; the bin is near enough to know how many.
double RPitchDetectorFFT::GetFrequency(std::span<const float> spectrum, int32_t bin) const {
    constexpr double cycle = 2 * std::numbers::pi;
    const auto getBin = [bin](const auto& bins) {
        return std::complex<double>(bins[2 * bin], bins[2 * bin + 1]);
    };
    const double binsPerRadian = GetFrameSize() / (cycle * GetHop());
    const double turned = std::arg(getBin(spectrum) * std::conj(getBin(previousSpectrum)));
    return bin + std::remainder(turned - bin / binsPerRadian, cycle) * binsPerRadian;
}

// How well a frequency, in bins, explains the spectrum as its fundamental: how much sound there is at its
// harmonics, and how little half-way between them. The weights let it win against its half, which has all of
// its harmonics too.
double RPitchDetectorFFT::GetSalience(double frequency) const {
    constexpr int32_t harmonicCount = 16;
    constexpr double tolerance = 0.01;  // strings are not quite harmonic, and voices waver
    const auto toBin = [](double place) { return static_cast<size_t>(place + 0.5); };
    double salience = 0;
    double weight = 1;
    for (int32_t i = 1; i <= harmonicCount; ++i) {
        const double harmonic = i * frequency;
        const size_t between = toBin(harmonic - frequency / 2);
        if (between >= magnitudes.size()) break;
        salience -= weight * 0.75 * std::sqrt(magnitudes[between]);

        const size_t first = toBin(harmonic * (1 - tolerance)), last = toBin(harmonic * (1 + tolerance));
        if (last >= magnitudes.size()) break;
        salience += weight * std::sqrt(*std::max_element(&magnitudes[first], &magnitudes[last] + 1));
        weight *= 0.9;
    }
    return salience;
}

// Whether a note has lasted for long enough.
bool RPitchDetectorFFT::IsConfirmed(double frequency, int32_t confirmFrames) {
    const bool isSameNote = frequency >= 0.8 * lastCandidate && frequency <= 1.25 * lastCandidate;
    lastCandidate = frequency;
    framesToWait = isSameNote ? std::min(framesToWait, confirmFrames) - 1 : confirmFrames;
    if (framesToWait > 0) return false;
    framesToWait = confirmFrames;
    return true;
}

void RPitchDetectorFFT::GlideTo(double frequency, double seconds) {
    if (smoothing < 1 && detectedFrequency > 0) {
        const double decadesPerSecond = 20 * std::pow(smoothing, 4) + 0.01;
        const double largestRatio = std::pow(10, decadesPerSecond * seconds);
        frequency = std::clamp(frequency, detectedFrequency / largestRatio, detectedFrequency * largestRatio);
    }
    detectedFrequency = frequency;
}
