#pragma once

#include <atomic>
#include <cstdint>
#include <vector>

#include "dsp/RModulatedNumbers.h"
#include "dsp/envelopes/REnvelope.h"
#include "dsp/envelopes/REnvelopeComputer.h"
#include "dsp/generators/RSignalGeneratorHarmonics.h"
#include "dsp/generators/RSignalGeneratorOperations.h"
#include "dsp/generators/RSignalGeneratorShapes.h"
#include "dsp/generators/RStepSequence.h"
#include "dsp/spectrum/RGaussianSmoother.h"
#include "platform/RLock.h"
#include "values/REnumNames.h"
#include "values/RStoreContext.h"

enum class RSignalGeneratorMode : int32_t { Normal, Harmonics };
template <>
inline constexpr REnumTable<RSignalGeneratorMode::Harmonics> REnumNames<RSignalGeneratorMode>{
    {"Normal", "Harmonics"}};

// The settings of the normal mode that modulators can move.
struct RSignalGeneratorShaping {
    // The number of a RSignalGeneratorShape, plus a fraction that morphs to the next one.
    RAtomicValue<double> shapePosition = static_cast<double>(RSignalGeneratorShape::Sine);
    RAtomicValue<double> envelopeDepth = 0;  // from 0 (the layer is off) to 1 (it covers all layers below)
    RStepSequence steps;
    RAtomicValue<double> stepDepth = 0;  // also scales the levels of the steps
    RSignalGeneratorOperations operations;
    RAtomicValue<double> smoothness = 0;  // 0 to 1
};

struct RSignalGeneratorSettings : RSignalGeneratorShaping {
    using Cycle = std::vector<float>;

    // Stores the harmonics only if they are in use or differ from new ones. All other settings are always
    // stored, because hosts know many of them.
    void Store(const RStoreContext& context);

    RAtomicValue<RSignalGeneratorMode> mode = RSignalGeneratorMode::Normal;

    // The layers above the shape. The steps are between these two.
    REnvelope envelope = MakeEnvelope();
    Cycle customSample;  // empty, or RSignalGeneratorShapes::cycleLength points
    RAtomicValue<double> customSampleDepth = 0;

    RSignalGeneratorHarmonics harmonics;  // for the harmonics mode

private:
    static REnvelope MakeEnvelope();
    void StoreCustomSample(const RStoreContext& context);
};

// The waveform of an LFO: one cycle, as a table that is read by phase.
//
//     generator.envelopeDepth = 0.5;  // change settings...
//     generator.ComputeTable();       // ...and make the table of them
//     generator.GetValue(0.25);
//
// While audio is running, hold `lock` to change settings that own memory. The audio thread reads the table
// without it.
class RSignalGenerator : public RSignalGeneratorSettings {
public:
    static constexpr int32_t tableLength = RSignalGeneratorShapes::cycleLength;

    RSignalGenerator();
    RSignalGenerator(const RSignalGenerator&) = delete;
    RSignalGenerator& operator=(const RSignalGenerator&) = delete;

    // Copies the settings and the table of another generator, but not its place in the list of presets.
    void Assign(const RSignalGenerator& other);

    // Resets the generator to a plain shape. Curves that the user has drawn are kept, but have no effect.
    void ResetSettings();

    void ComputeTable();

    // For automation: makes the audio thread compute the table with its next UpdateIfPending. If the settings
    // of the harmonics generator have changed, it runs that first.
    void RequestUpdate(bool harmonicsChanged = false) noexcept;
    // Returns true if the table is new. If another thread holds the lock, the next call does the work.
    bool UpdateIfPending();

    // Interpolates the table at a phase from 0 to 1. Phases outside of this range are clamped.
    float GetValue(double phase) const noexcept;
    // The table has one point more than the cycle: the last one repeats the first.
    const Cycle& GetTable() const noexcept { return table; }

    // Resamples a whole sound to one cycle, a layer of the normal mode. Call ComputeTable afterwards. Throws
    // if the sound is empty.
    void SetCustomSample(const RAudioSample& sample);

    // Switches to the harmonics mode, with the harmonics of a cycle of tableLength points.
    void AnalyzePeriod(const float* period);
    // Runs the harmonics generator. If it finds the pitch of its recorded sound, this switches to the
    // harmonics mode. Call ComputeTable afterwards.
    void AnalyzeSamplePitch();

    // Loading also computes the table.
    void Save(RXMLItem& item);
    void Load(RXMLItem& item);

    RAtomicValue<int32_t> currentPresetIndex = 0;
    RModulatedNumbers<RSignalGeneratorShaping> modulation;
    mutable RLock lock;

private:
    void CopyShaping();
    void RenderEnvelope(float* cycle);
    void MixLayers(float* cycle, float* scratch);

    // Working memory of ComputeTable.
    RSignalGeneratorShaping modulated;  // the settings, including modulation
    REnvelopeComputer computer;  // shared by all curves, because the audio thread must not allocate one
    RGaussianSmoother smoother;

    Cycle table = Cycle(tableLength + 1);
    std::atomic<bool> updatePending = false;
    std::atomic<bool> harmonicsPending = false;
};
