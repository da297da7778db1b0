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

// A waveform as up to 256 harmonics, and the settings of the generator that invents them.
struct RSignalGeneratorHarmonicsSettings {
    static constexpr int32_t maximalCount = 256;

    int32_t count = 32;  // of the harmonics that sound
    // The first one is the fundamental. The amplitude is the square of the magnitude, so that weak harmonics
    // have room in the editor.
    std::array<float, maximalCount> magnitudes{1};  // 0 to 1
    std::array<float, maximalCount> phases{};       // in cycles

    double harmonicity = 0.5;  // 1 keeps octaves and fifths, -1 what is between the notes, 0 everything
    double slope = -0.5;       // below 0 the high harmonics are weaker, above 0 the low ones
    double fullness = 0.5;     // how many there are
    double fundamentalMinimum = 0.75;  // the fundamental is at least that strong
    double sampleRatio = 1;            // how much of the harmonics comes from the recorded sound
    double samplePosition = 0.2;       // where the generator listens to it, 0 to 1
    uint64_t seed = 0;

    double postProcessSharpen = 0;  // above 0 weak harmonics become weaker, below 0 stronger
    double postProcessNoise = 0;
    double postProcessClean = 0;      // removes the weakest
    double postProcessCompress = 0;   // brings the others up to the strongest
    double postProcessHarmonize = 0;  // adds octaves to each
};

// The generator throws dice, but the same seed with the same settings always gives the same harmonics. It can
// mix them with those of a recorded sound. Cycles have RSignalGeneratorShapes::cycleLength points.
class RSignalGeneratorHarmonics : public RSignalGeneratorHarmonicsSettings {
public:
    RSignalGeneratorHarmonics();
    RSignalGeneratorHarmonics& operator=(const RSignalGeneratorHarmonics& other);

    // To a sine, and to another seed. The recorded sound stays.
    void ResetSettings();

    // Gives a cycle whose highest point is 1, or silence.
    void Synthesize(float* cycle);
    // Takes the harmonics out of a cycle.
    void Analyze(const float* cycle);

    // The generator hears this sound from now on. The caller gets back the one before.
    void SwapSourceSample(RAudioSample& sound);
    const RAudioSample& GetSourceSample() const noexcept { return sourceSample; }

    // Runs the generator. True when it has found the pitch of the recorded sound.
    bool Generate();
    RString GetAnalysisStatus() const;  // how that went
    // What the generator heard: one period, stretched to a cycle.
    const RAudioSample& GetAnalysedPeriod() const noexcept { return analysedPeriod; }

    // Moves the settings of the generator a little; an amount of 1 makes new ones.
    void RandomizeHarmonicsGenerator(double amount);

    void Store(const RStoreContext& context);

    RString sampleFilePath;  // of the recorded sound, which whoever edits the harmonics loads

private:
    class Dice;

    struct Analysis {
        double position = -1;      // the samplePosition that it is of
        double frequency = 0;      // in Hz; 0 when there is none
        int32_t periodLength = 0;  // in frames
    };

    void PrepareAnalysis();
    void AnalyzeSample();
    void Invent(Dice& dice, double share);
    void PostProcess(Dice& dice);

    RAudioSample sourceSample;
    int32_t heardChannel = 0;  // of it: the left one, unless that is silent
    RAudioSample analysedPeriod;
    Analysis analysis;
    std::unique_ptr<RPitchDetectorFFT> pitchDetector;  // as soon as there is a recorded sound
    RFftRealHolder fft;
    std::vector<float> spectrum;  // where Analyze works
};
