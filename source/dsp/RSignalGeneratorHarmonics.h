#pragma once

#include <array>
#include <cstdint>

#include "dsp/RFftRealHolder.h"
#include "foundation/RString.h"
#include "streams/audiofiles/RAudioSample.h"
#include "values/RStoreContext.h"

// A waveform as up to 256 harmonics, and the settings of the generator that invents them.
struct RSignalGeneratorHarmonicsSettings {
    static constexpr int32_t maximumCount = 256;

    int32_t count = 32;  // of the harmonics that sound
    // The first one is the fundamental. The amplitude is the square of the magnitude, so that weak harmonics
    // have room in the editor.
    std::array<float, maximumCount> magnitudes{1};  // 0 to 1
    std::array<float, maximumCount> phases{};       // in cycles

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
    RSignalGeneratorHarmonics() { Reset(); }
    RSignalGeneratorHarmonics& operator=(const RSignalGeneratorHarmonics& other);

    // To a sine, and to another seed. The recorded sound stays.
    void Reset();

    // Gives a cycle whose highest point is 1, or silence.
    void Synthesize(float* cycle);
    // Takes the harmonics out of a cycle.
    void Analyze(const float* cycle);

    // Runs the generator. True when it has found the pitch of the recorded sound.
    bool Generate();
    // Moves the settings of the generator a little; an amount of 1 makes new ones.
    void RandomizeHarmonicsGenerator(double amount);

    void Store(const RStoreContext& context);

    RString sampleFilePath;
    RAudioSample sourceSample;    // the recorded sound, loaded by whoever edits the harmonics
    RAudioSample analysedPeriod;  // what the generator heard
    RString analysisStatus;       // the same in words

private:
    class Dice;

    bool AnalyzeSample();
    void Invent(Dice& dice, double share);
    void PostProcess(Dice& dice);

    RFftRealHolder fft;
};
