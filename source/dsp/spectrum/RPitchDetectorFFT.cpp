#include "dsp/spectrum/RPitchDetectorFFT.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <complex>
#include <numbers>

#include "values/RRounding.h"
#include "vector/core/Vectors.h"
#include "vector/math/ComplexMath.h"
#include "vector/math/VectorMath.h"

// The spectrum of a note has peaks at its fundamental frequency and at the multiples of it, the harmonics.
// The fundamental isn't always the highest peak. To tell it from its harmonics, each peak is rated by how
// much of the sound it would explain as the fundamental.

RPitchDetectorFFT::RPitchDetectorFFT()
    : RAudioFFTReader(1024), loudness(GetFrameSize() / 2), loudestNearby(loudness.size()) {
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
        const int32_t run = std::min(count, static_cast<int32_t>(part.size()));
        std::copy_n(samples, run, part.begin());
        int32_t left = run;
        for (RHalfBandDecimator& decimator : std::span(decimators).first(decimatorCount))
            left = decimator.Process(part.data(), left);
        ReadFrames(part.data(), left);
        samples += run;
        count -= run;
    }
}

void RPitchDetectorFFT::ProcessSpectrum(std::span<float> spectrum) {
    const double frequency = previousSpectrum.empty() ? 0 : FindFundamental(spectrum);
    previousSpectrum.assign(spectrum.begin(), spectrum.end());
    const bool isNote = frequency > 0 && frequency >= minFrequency && frequency <= maxFrequency;
    if (!isNote) return;

    const double secondsPerFrame = GetHop() / sampleRate;
    const int32_t confirmFrames = RNarrow<int32_t>(RRoundHalfUp(confirmTime / secondsPerFrame));
    if (IsConfirmed(frequency, confirmFrames))
        GlideTo(frequency, std::max(1, confirmFrames) * secondsPerFrame);
}

// Returns the fundamental frequency in Hz, or 0 if there is none.
double RPitchDetectorFFT::FindFundamental(std::span<const float> spectrum) {
    const auto binCount = static_cast<int32_t>(loudness.size());
    RVecMagnitudeComplex(reinterpret_cast<const RVecComplex*>(spectrum.data()), loudness.data(), binCount);
    const double binWidth = sampleRate / GetFrameSize();
    const int32_t minBin = std::clamp(RNarrow<int32_t>(50 / binWidth), 1, binCount - 1);
    const int32_t maxBin = std::min(binCount - 1, RNarrow<int32_t>(2000 / binWidth));

    // Bins below the lowest note contain rumble or a DC offset, not partials.
    float loudest = 0;
    RVecMaxFloat(&loudness[minBin], binCount - minBin, &loudest);
    if (loudest < binCount * std::max(0.0005, levelThreshold)) return 0;
    RVecSqrtFloat(loudness.data(), loudness.data(), binCount);
    FindLoudestNearby();

    const float minimalPeak = 0.1f * std::sqrt(loudest);
    int32_t fundamental = 0;
    Match best;
    for (int32_t bin = minBin; bin < maxBin; ++bin) {
        const float peak = loudness[bin];
        if (peak < minimalPeak || peak <= loudness[bin - 1] || peak <= loudness[bin + 1]) continue;
        const Match match = MatchHarmonics(GetPeakPosition(bin));
        if (match.GetSalience() > best.GetSalience()) {
            best = match;
            fundamental = bin;
        }
    }
    // Between their harmonics, notes have at most a third of the level that they have at the harmonics; noise
    // has half or more. Only the harmonics of the very lowest notes, less than five bins apart, overlap.
    const float maximalRatio = fundamental < 5 ? 0.55f : 0.4f;
    if (best.between >= maximalRatio * best.atHarmonics) return 0;
    return GetFrequency(spectrum, fundamental) * binWidth;
}

// Returns the position of a peak between the bins, accurate to a few hundredths of a bin. This is possible
// because a Hann window gives every partial the same shape.
float RPitchDetectorFFT::GetPeakPosition(int32_t bin) const {
    const bool isAbove = loudness[bin + 1] > loudness[bin - 1];
    const float ratio = loudness[isAbove ? bin + 1 : bin - 1] / loudness[bin];
    const float distance = (2 * ratio * ratio - 1) / (ratio * ratio + 1);
    return static_cast<float>(bin) + std::copysign(std::max(0.0f, distance), isAbove ? 1.0f : -1.0f);
}

// Returns the exact frequency of a peak, in bins. It follows from how far the phase has turned since the
// previous frame, one hop ago. The number of whole cycles in this is known from the bin.
double RPitchDetectorFFT::GetFrequency(std::span<const float> spectrum, int32_t bin) const {
    constexpr double cycle = 2 * std::numbers::pi;
    const auto getBin = [bin](const auto& bins) {
        return std::complex<double>(bins[2 * bin], bins[2 * bin + 1]);
    };
    const double binsPerRadian = GetFrameSize() / (cycle * GetHop());
    const double phaseChange = std::arg(getBin(spectrum) * std::conj(getBin(previousSpectrum)));
    return bin + std::remainder(phaseChange - bin / binsPerRadian, cycle) * binsPerRadian;
}

// Strings are slightly inharmonic and voices waver. So the loudest bin within 1% of a harmonic counts.
void RPitchDetectorFFT::FindLoudestNearby() {
    const size_t binCount = loudness.size();
    std::copy(loudness.begin(), loudness.end(), loudestNearby.begin());
    for (size_t reach = 1; 100 * reach - 50 < binCount - reach; ++reach) {
        for (size_t bin = 100 * reach - 50; bin < binCount - reach; ++bin)
            loudestNearby[bin] =
                std::max(loudestNearby[bin], std::max(loudness[bin - reach], loudness[bin + reach]));
    }
}

// Measures the sound at the harmonics of a frequency, which is given in bins, and half-way between them.
RPitchDetectorFFT::Match RPitchDetectorFFT::MatchHarmonics(float frequency) const {
    constexpr int32_t maximalHarmonicCount = 16;
    const auto toBin = [](float position) { return static_cast<int32_t>(position + 0.5f); };
    const auto lastBin = static_cast<float>(loudness.size() - 1);
    const int32_t harmonicCount = std::min(maximalHarmonicCount, static_cast<int32_t>(lastBin / frequency));
    Match match;
    float weight = 1;
    for (int32_t i = 1; i <= harmonicCount; ++i, weight *= 0.9f) {
        const float harmonic = static_cast<float>(i) * frequency;
        match.atHarmonics += weight * loudestNearby[toBin(harmonic)];
        match.between += weight * loudness[toBin(harmonic - frequency / 2)];
    }
    return match;
}

// Returns whether a note has lasted long enough.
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
