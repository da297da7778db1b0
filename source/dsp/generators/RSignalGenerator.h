#pragma once

#include <atomic>
#include <cstdint>
#include <vector>

#include "dsp/RMovedNumbers.h"
#include "dsp/envelopes/REnvelope.h"
#include "dsp/generators/RSignalGeneratorHarmonics.h"
#include "dsp/generators/RSignalGeneratorOperations.h"
#include "dsp/generators/RSignalGeneratorShapes.h"
#include "dsp/generators/RStepSequence.h"
#include "platform/RLock.h"
#include "values/REnumNames.h"
#include "values/RPresetPlace.h"
#include "values/RStoreContext.h"

enum class RSignalGeneratorMode : int32_t { Normal, Harmonics };
template <>
inline constexpr REnumTable<RSignalGeneratorMode::Harmonics> REnumNames<RSignalGeneratorMode>{
    {"Normal", "Harmonics"}};

// In the normal mode: what modulators can move among the settings.
struct RSignalGeneratorShaping {
    // A RSignalGeneratorShape and the fraction to the next one.
    double shapePosition = static_cast<double>(RSignalGeneratorShape::Sine);
    double envelopeDepth = 0;  // from 0, the layer is not heard, to 1, it covers all below
    RStepSequence steps;
    double stepDepth = 0;  // scales the steps too
    RSignalGeneratorOperations operations;
    double smoothness = 0;  // 0 to 1
};

struct RSignalGeneratorSettings : RSignalGeneratorShaping {
    using Cycle = std::vector<float>;

    // The harmonics are stored while they are heard. All other settings always are: hosts know many of them.
    void Store(const RStoreContext& context);

    RSignalGeneratorMode mode = RSignalGeneratorMode::Normal;

    // Layers above the shape, with the steps between them.
    REnvelope envelope = MakeEnvelope();
    Cycle customSample;  // empty, or one point for each of the table
    double customSampleDepth = 0;

    RSignalGeneratorHarmonics harmonics;  // the other mode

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
// While sound runs, hold the lock to change settings that own memory. The audio thread reads the table
// without it.
class RSignalGenerator : public RSignalGeneratorSettings {
public:
    static constexpr int32_t tableLength = RSignalGeneratorShapes::cycleLength;

    RSignalGenerator();
    RSignalGenerator(const RSignalGenerator&) = delete;
    RSignalGenerator& operator=(const RSignalGenerator&) = delete;

    // Takes the settings and the table of another generator, but not its place in the list of presets.
    void Assign(const RSignalGenerator& other);

    // Back to a plain shape. What the user drew stays, but does not sound.
    void ResetSettings();

    void ComputeTable();

    // For automation: the audio thread computes the table before it reads on, and runs the harmonics
    // generator first when its settings changed.
    void RequestUpdate(bool harmonicsChanged = false) noexcept;
    // True when the table is a new one. When another thread holds the lock, that waits for the next call.
    bool UpdateIfPending();

    // Between the points of the table, for a phase from 0 to 1; one beyond counts as the nearer of the two.
    float GetValue(double phase) const noexcept;
    // One point more than the cycle has: the last is the first again.
    const Cycle& GetTable() const noexcept { return table; }

    // Squeezes a whole sound into one cycle, a layer of the normal mode. Throws when the sound is empty.
    void SetCustomSample(const RAudioSample& sample);

    // Plays the harmonics of a cycle of tableLength points.
    void AnalyzePeriod(const float* period);
    // Runs the harmonics generator. The table is still to be computed.
    void AnalyzeSamplePitch();

    // Loading computes the table.
    void Save(RXMLItem& item);
    void Load(RXMLItem& item);

    RPresetPlace currentPreset;
    RMovedNumbers<RSignalGeneratorShaping> moved;
    mutable RLock lock;

private:
    struct Workshop;
    void MixLayers(Workshop& shop);

    Cycle table = Cycle(tableLength + 1);
    std::atomic<bool> updatePending = false;
    std::atomic<bool> harmonicsPending = false;
};
