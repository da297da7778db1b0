#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

#include "dsp/spectrum/RFftRealHolder.h"
#include "dsp/spectrum/RPitchDetectorFFT.h"
#include "foundation/texts/RString.h"
#include "streams/audiofiles/RAudioSample.h"
#include "values/RStoreContext.h"

// A waveform as up to 256 harmonics, and the settings of the generator that creates them at random.
struct RSignalGeneratorHarmonicsSettings {
    static constexpr int32_t maximalCount = 256;

    RAtomicValue<int32_t> count = 32;  // number of harmonics that are heard
    // Index 0 is the fundamental. The amplitude is the square of the magnitude, so that weak harmonics get
    // more room in the editor.
    std::array<RAtomicValue<float>, maximalCount> magnitudes{1};  // 0 to 1
    std::array<RAtomicValue<float>, maximalCount> phases{};       // in cycles

    // 1 keeps octaves and fifths, -1 the dissonant harmonics, 0 all of them.
    RAtomicValue<double> harmonicity = 0.5;
    RAtomicValue<double> slope = -0.5;    // below 0 the high harmonics are weaker, above 0 the low ones
    RAtomicValue<double> fullness = 0.5;  // how many harmonics there are
    RAtomicValue<double> fundamentalMinimum = 0.75;  // the fundamental is at least that strong
    RAtomicValue<double> sampleRatio = 1;  // the share of the harmonics that comes from the recorded sound
    RAtomicValue<double> samplePosition = 0.2;  // where in that sound its period is taken from, 0 to 1
    RAtomicValue<uint64_t> seed = 0;

    RAtomicValue<double> postProcessSharpen = 0;  // above 0 weak harmonics become weaker, below 0 stronger
    RAtomicValue<double> postProcessNoise = 0;
    RAtomicValue<double> postProcessClean = 0;      // removes the weakest
    RAtomicValue<double> postProcessCompress = 0;   // brings the others up to the strongest
    RAtomicValue<double> postProcessHarmonize = 0;  // adds octaves to each

    bool operator==(const RSignalGeneratorHarmonicsSettings&) const = default;
};

// Generates harmonics at random, but always the same ones for the same seed and settings. It can mix them
// with those of a recorded sound. Cycles have RSignalGeneratorShapes::cycleLength points.
class RSignalGeneratorHarmonics : public RSignalGeneratorHarmonicsSettings {
public:
    RSignalGeneratorHarmonics();
    RSignalGeneratorHarmonics& operator=(const RSignalGeneratorHarmonics& other);

    // Resets the harmonics to a sine, and chooses another seed. The recorded sound is kept.
    void ResetSettings();

    // Writes a cycle with a peak of 1, or silence.
    void Synthesize(float* cycle);
    // Sets the harmonics to those of a cycle.
    void Analyze(const float* cycle);

    // Replaces the recorded sound of the generator. Afterwards, `sound` holds the previous one.
    void SwapSourceSample(RAudioSample& sound);
    const RAudioSample& GetSourceSample() const noexcept { return sourceSample; }

    // Runs the generator. Returns true if it has found the pitch of the recorded sound.
    bool Generate();
    RString GetAnalysisStatus() const;  // describes the result of the last analysis to the user
    // The period that was found in the recorded sound, resampled to one cycle.
    const RAudioSample& GetAnalysedPeriod() const noexcept { return analysedPeriod; }

    // Changes the settings of the generator a little at random. An amount of 1 chooses new ones.
    void RandomizeHarmonicsGenerator(double amount);

    void Store(const RStoreContext& context);

    RString sampleFilePath;  // of the recorded sound, which the editor loads

private:
    class RandomNumbers;

    struct Analysis {
        double position = -1;      // the samplePosition that was analysed
        double frequency = 0;      // in Hz; 0 when there is none
        int32_t periodLength = 0;  // in frames
    };

    void PrepareAnalysis();
    void AnalyzeSample();
    void MixRandomHarmonics(RandomNumbers& random, double amount);
    void PostProcess(RandomNumbers& random);

    RAudioSample sourceSample;
    RAudioSample analysedPeriod;
    Analysis analysis;
    std::unique_ptr<RPitchDetectorFFT> pitchDetector;  // created with the first recorded sound
    RFftRealHolder fft;
    std::vector<float> spectrum;  // working memory of Analyze
};
