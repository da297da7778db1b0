#include "dsp/generators/RSignalGeneratorHarmonics.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <span>

#include "dsp/RStoreLimited.h"
#include "dsp/generators/RResampleLinear.h"
#include "dsp/generators/RSignalGeneratorShapes.h"
#include "foundation/RRandom.h"
#include "foundation/texts/RFormatter.h"
#include "foundation/texts/RTranslate.h"
#include "values/RRounding.h"
#include "vector/core/RSimd.h"
#include "vector/core/Vectors.h"

namespace {

using std::numbers::pi;
using Settings = RSignalGeneratorHarmonicsSettings;
constexpr int32_t length = RSignalGeneratorShapes::cycleLength;

struct Setting {
    RAtomicValue<double> Settings::*field;
    const char* key;
    double lowest;
    bool isPostProcess = false;
};

// In the order in which RandomizeHarmonicsGenerator chooses their random values.
constexpr Setting settings[] = {
    {&Settings::harmonicity, "Harmonicity", -1},
    {&Settings::slope, "Slope", -1},
    {&Settings::fullness, "Fullness", 0},
    {&Settings::fundamentalMinimum, "FundamentalMinimum", 0},
    {&Settings::postProcessSharpen, "PostProcess.Sharpen", -1, true},
    {&Settings::postProcessNoise, "PostProcess.Noise", 0, true},
    {&Settings::postProcessClean, "PostProcess.Clean", 0, true},
    {&Settings::postProcessCompress, "PostProcess.Compress", 0, true},
    {&Settings::postProcessHarmonize, "PostProcess.Harmonize", 0, true},
    {&Settings::sampleRatio, "SampleRatio", 0},
};

// Returns the consonance of a harmonic with the fundamental: that of the nearest note, less its detuning.
double GetConsonance(int32_t number) {
    constexpr double consonances[] = {1.0, 0.1, 0.6, 0.3, 0.3, 0.5, 0.15, 0.8, 0.15, 0.4, 0.45, 0.2};
    const double semitones = 12 * std::log2(number);
    const double note = RRoundHalfUp(semitones);
    const double detune = 2 * (semitones - note);
    return std::max(0.0, consonances[static_cast<int32_t>(note) % 12] - detune * detune);
}

double GetHarmonicityGain(double harmonicity, double consonance) {
    if (harmonicity >= 0.5) return std::pow(consonance, 8 * harmonicity - 3);
    if (harmonicity >= 0) return 1 - 2 * harmonicity * (1 - consonance);
    if (harmonicity > -0.5) return 1 + 2 * harmonicity * consonance;
    return std::pow(1 - consonance, -8 * harmonicity - 3);
}

float Limit(double magnitude) {
    return static_cast<float>(std::clamp(magnitude, 0.0, 1.0));
}

// Returns the first rising zero crossing from `begin` on, or `end` if there is none before it.
int32_t FindRise(std::span<const float> sound, int32_t begin, int32_t end) {
    for (int32_t i = std::max(begin, 1); i < end; ++i)
        if (sound[i - 1] < 0 && sound[i] >= 0) return i;
    return end;
}

// Returns one period of a sound, from one rising zero crossing to the next.
std::span<const float> FindPeriod(std::span<const float> sound, int32_t period) {
    const auto rest = static_cast<int32_t>(sound.size());
    const std::span<const float> cycle = sound.subspan(FindRise(sound, 1, std::min(length, rest / 2)));
    const auto end = std::min(length, static_cast<int32_t>(cycle.size()));
    return cycle.first(std::min(FindRise(cycle, period - 2, end) + 1, end));
}

void StoreSpectrum(const RStoreContext& context, const RString& name, std::span<float> spectrum) {
    const auto bytes = static_cast<int32_t>(spectrum.size_bytes());
    RXMLItem& item = *context.GetSubItem(name).item;
    if (context.saving) return item.SetBinaryValue(spectrum.data(), bytes, true);
    // A mixture of presets can have the harmonics of one preset and the count of another. Missing harmonics
    // are 0.
    std::ranges::fill(spectrum, 0.0f);
    item.ReadBinaryValue(spectrum.data(), bytes, true);
}

}  // namespace

class RSignalGeneratorHarmonics::RandomNumbers {
public:
    explicit RandomNumbers(uint64_t seed) : state(seed * (seed + 1) * 2'882'400'018) {}
    double Next() {  // 0 to 1
        state = state * 214'013 + 2'531'011;
        return static_cast<double>(state) * 0x1p-64;
    }

private:
    uint64_t state;
};

RSignalGeneratorHarmonics::RSignalGeneratorHarmonics() {
    fft.Prepare(length);
    ResetSettings();
}

RSignalGeneratorHarmonics& RSignalGeneratorHarmonics::operator=(const RSignalGeneratorHarmonics& other) {
    Settings::operator=(other);
    sampleFilePath = other.sampleFilePath;
    sourceSample.Assign(other.sourceSample);
    PrepareAnalysis();
    analysedPeriod.Assign(other.analysedPeriod);
    analysis = other.analysis;
    return *this;
}

void RSignalGeneratorHarmonics::ResetSettings() {
    Settings::operator=({});
    seed = RRandomSeed::Next();
}

void RSignalGeneratorHarmonics::Synthesize(float* cycle) {
    std::fill_n(cycle, length, 0.0f);
    for (int32_t i = 0; i < count; ++i) {
        const double amplitude = static_cast<double>(magnitudes[i]) * magnitudes[i];
        const double angle = 2 * pi * phases[i];
        float* const bin = cycle + 2 * (i + 1);
        bin[0] = static_cast<float>(amplitude * std::sin(angle));
        bin[1] = static_cast<float>(-amplitude * std::cos(angle));
    }
    fft.InverseWithGain({cycle, length});
    const float peak = RSimdMaxMagnitude(cycle, length);
    if (peak > 1e-10f) RVecMulConstInPlaceFloat(1 / peak, cycle, length);
}

void RSignalGeneratorHarmonics::Analyze(const float* cycle) {
    spectrum.assign(cycle, cycle + length);
    fft.Forward(spectrum);
    for (int32_t i = 0; i < maximalCount; ++i) {
        const float* const bin = &spectrum[2 * (i + 1)];
        magnitudes[i] = std::sqrt(std::hypot(bin[0], bin[1]));
        const double turns = std::atan2(bin[1], bin[0]) / (2 * pi) + 0.25;
        phases[i] = static_cast<float>(turns - std::floor(turns));
    }

    const auto [lowest, highest] = std::ranges::minmax(magnitudes);
    const float range = highest - lowest;
    for (int32_t i = 0; i < maximalCount; ++i) {
        if (range >= 1e-20f) magnitudes[i] = (magnitudes[i] - lowest) / range;
        if (magnitudes[i] <= 0.001f || phases[i] >= 0.99999f) phases[i] = 0;
    }
}

void RSignalGeneratorHarmonics::SwapSourceSample(RAudioSample& sound) {
    sourceSample.SwapSound(sound);
    PrepareAnalysis();
}

// Allocates all memory for Generate, which may run on the audio thread.
void RSignalGeneratorHarmonics::PrepareAnalysis() {
    analysis = {};
    if (sourceSample.GetLength() < length) return;
    analysedPeriod.SetFormat(1, sourceSample.rate, length, true);
    spectrum.reserve(length);
    if (!pitchDetector) pitchDetector = std::make_unique<RPitchDetectorFFT>();
}

bool RSignalGeneratorHarmonics::Generate() {
    const bool isLoaded = sourceSample.GetLength() >= length;
    if (isLoaded && analysis.position != samplePosition) AnalyzeSample();
    const bool hasPitch = analysis.frequency > 0;
    if (hasPitch) Analyze(analysedPeriod.GetChannel(0));
    RandomNumbers random(seed);
    const double amount = hasPitch ? 1 - sampleRatio : 1;
    if (amount > 0) MixRandomHarmonics(random, amount);
    const float peak = std::ranges::max(magnitudes);
    if (peak > 1e-10f)
        for (RAtomicValue<float>& magnitude : magnitudes)
            magnitude = magnitude * (1 / peak);
    PostProcess(random);
    return hasPitch;
}

// Creates random magnitudes and phases, and mixes them into the current ones.
void RSignalGeneratorHarmonics::MixRandomHarmonics(RandomNumbers& random, double amount) {
    const auto mix = [=](RAtomicValue<float>& old, double value) {
        old = static_cast<float>((1 - amount) * old + amount * value);
    };
    const double emptiness = std::pow(1 - fullness, 10);
    const double lowest = -1000 * emptiness;
    const double highest = 1 + 200 * emptiness;
    const double steepness = 10 * slope * slope;

    mix(magnitudes[0], fundamentalMinimum + (1 - fundamentalMinimum) * random.Next());
    mix(phases[0], 0);
    for (int32_t i = 1; i < maximalCount; ++i) {
        mix(phases[i], random.Next());
        const double harmonicityGain = GetHarmonicityGain(harmonicity, GetConsonance(i + 1));
        const double strength = std::clamp(std::lerp(lowest, highest, random.Next()), 0.0, 1.0);
        const double position = static_cast<double>(i) / maximalCount;
        mix(magnitudes[i],
            harmonicityGain * strength * std::pow(slope >= 0 ? position : 1 - position, steepness));
    }
}

void RSignalGeneratorHarmonics::PostProcess(RandomNumbers& random) {
    constexpr double threshold = 0.00001;
    const auto forEach = [this](auto change) {
        for (RAtomicValue<float>& magnitude : magnitudes)
            magnitude = Limit(change(magnitude));
    };
    if (postProcessSharpen != 0)
        forEach([power = std::pow(4, postProcessSharpen)](double x) { return std::pow(x, power); });
    if (postProcessNoise > threshold) {
        for (int32_t i = 1; i < maximalCount; ++i)
            magnitudes[i] = Limit(magnitudes[i] + postProcessNoise * (2 * random.Next() - 1));
    }
    if (postProcessClean > threshold) {
        const double keep = postProcessClean;
        const double remove = 0.9 * keep;
        forEach([=](double x) {
            return x < remove ? 0 : x < keep ? (x - remove) * keep / (keep - remove) : x;
        });
    }
    if (postProcessCompress > threshold) {
        // A magnitude at the knee ends up as close to 1 as it was to 0.
        const double knee = 0.5 - 0.499 * postProcessCompress;
        forEach([=](double x) {
            return x < knee ? x * (1 - knee) / knee : (x - knee) * knee / (1 - knee) + 1 - knee;
        });
    }
    if (postProcessHarmonize > threshold) {
        // From the highest harmonic down, so that no harmonic passes on what it has received.
        for (int32_t number = maximalCount / 2; number >= 1; --number) {
            double octave = magnitudes[number - 1];
            for (int32_t harmonic = 2 * number; harmonic <= maximalCount && octave >= threshold;
                 harmonic *= 2) {
                octave *= postProcessHarmonize;
                magnitudes[harmonic - 1] = magnitudes[harmonic - 1] + static_cast<float>(octave);
            }
        }
        forEach([](double x) { return x; });
    }
}

// Finds one period of the recorded sound.
void RSignalGeneratorHarmonics::AnalyzeSample() {
    analysis = {.position = samplePosition};
    const std::span<const float> whole(sourceSample.GetChannel(0), sourceSample.GetLength());
    const auto frames = static_cast<int32_t>(whole.size());
    const auto start =
        std::clamp(RNarrow<int32_t>(frames * samplePosition), 0, std::max(0, frames - 2 * length));
    const std::span<const float> sound = whole.subspan(start);
    const double rate = sourceSample.rate;

    pitchDetector->Prepare(rate);
    pitchDetector->minFrequency = 20;
    const auto analysisLength = std::max(RNarrow<int32_t>(RRoundHalfUp(rate)), length);
    pitchDetector->Process(sound.data(), std::min(static_cast<int32_t>(sound.size()), analysisLength));
    const double frequency = pitchDetector->GetDetectedFrequency();
    if (!(frequency > 10)) return;

    const std::span<const float> period =
        FindPeriod(sound, std::min(RNarrow<int32_t>(rate / frequency), length));
    analysis.frequency = frequency;
    analysis.periodLength = static_cast<int32_t>(period.size());
    float* const cycle = analysedPeriod.GetChannel(0);
    RResampleLinear(cycle, length, period.data(), analysis.periodLength);
    // Sound files can contain any number, even NaN.
    std::transform(cycle, cycle + length, cycle,
                   [](float sample) { return std::abs(sample) < 1e6f ? sample : 0; });
}

RString RSignalGeneratorHarmonics::GetAnalysisStatus() const {
    if (sourceSample.GetLength() < length) return RTranslate("Sample not loaded or too short.");
    if (analysis.frequency == 0) return RTranslate("Unable to detect sample pitch.");
    return RFormat(
        RTranslate("Sample analyzed successfully.\nDetected pitch {0}Hz, length of a period {1} samples"),
        analysis.frequency, analysis.periodLength);
}

void RSignalGeneratorHarmonics::RandomizeHarmonicsGenerator(double amount) {
    if (amount < 1) {
        for (const Setting& setting : settings) {
            const RString key = RString::FromStaticText(setting.key);
            RAtomicValue<double>& value = this->*setting.field;
            value = std::clamp(value + RRandom::GetSymmetric() * amount, setting.lowest, 1.0);
        }
        return;
    }
    harmonicity = 2 * std::sqrt(RRandom::GetUniform()) - 1;
    slope = 2 * std::pow(RRandom::GetUniform(), 2) - 1;
    fullness = RRandom::GetUniform();
    fundamentalMinimum = std::sqrt(RRandom::GetUniform());
    seed = RRandomSeed::Next();
    for (const Setting& setting : std::span(settings).subspan(4)) {
        const bool isUsed = RRandom::GetUniform() <= 0.5;
        const double value = isUsed ? RRandom::GetUniform() : 0;
        this->*setting.field = std::lerp(setting.lowest, 1, value);
    }
}

void RSignalGeneratorHarmonics::Store(const RStoreContext& context) {
    RStoreLimited(context, "Count", count, 1, maximalCount);
    const int32_t usedCount = count;  // the user may change it meanwhile
    std::vector<float> usedMagnitudes(magnitudes.begin(), magnitudes.begin() + usedCount);
    std::vector<float> usedPhases(phases.begin(), phases.begin() + usedCount);
    if (context.saving || context.item->FindSubItem("Magnitudes")) {
        StoreSpectrum(context, "Magnitudes", usedMagnitudes);
        StoreSpectrum(context, "Phases", usedPhases);
    } else {
        // The format of older files.
        context.StoreFloatArray(usedMagnitudes, "X");
        context.StoreFloatArray(usedPhases, "Y");
    }
    if (!context.saving) {
        for (int32_t i = 0; i < usedCount; ++i) {
            magnitudes[i] = std::isfinite(usedMagnitudes[i]) ? Limit(usedMagnitudes[i]) : 0;
            phases[i] = std::isfinite(usedPhases[i]) ? usedPhases[i] : 0;
        }
    }

    for (const Setting& setting : settings) {
        const RString key = RString::FromStaticText(setting.key);
        RAtomicValue<double>& value = this->*setting.field;
        if (setting.isPostProcess)
            RStoreLimited(context, key, value, setting.lowest, 1, 0);
        else
            RStoreLimited(context, key, value, setting.lowest, 1);
    }
    RStoreLimited(context, "SamplePosition", samplePosition, 0, 1);
    context.Store("Seed", seed);
    context.Store("SampleFilePath", sampleFilePath);
}
