#pragma once

#include <cstdint>
#include <memory>

#include "effect/RDelayParameters.h"
#include "effect/RDelayTaps.h"
#include "plugin/effects/RAudioEffectPlugin.h"

// The delay effect: two taps, in parallel or in series, with a band-pass at their input or in their feedback
// loops. It only outputs the echoes; its owner adds the dry sound.
class RDelayAudioEffectPlugin final : public RAudioEffectPlugin {
public:
    RDelayAudioEffectPlugin();

    RDelayParameters& GetParameters() noexcept { return parameters; }

    void UpdateParameters() override;
    void LoadParameters(RXMLItem& item) override;

    int32_t Prepare(int32_t channels, double newSampleRate) override;
    void Process(const RHostTime& time, const float* const* inputs, float* const* outputs,
                 int32_t count) override;
    void Reset(bool keepsFrozen) override;
    bool IsSilent() override;

    // Copies the synchronised delay time of a tap to its Delay parameter, which counts while sync is off.
    void SetDelayFromSync(int32_t tap);

private:
    void DesignFilters();
    int32_t GetTapLength(int32_t tap) const;

    RDelayParameters parameters;
    int32_t channelCount = 0;
    double sampleRate = 0;
    double tempo = -1;  // of the last block

    std::unique_ptr<RDelayTaps> taps = std::make_unique<RDelayTaps>();
};

// The exported function through which hosts use the effect (plugin/effects/RPluginInterface.h).
extern "C" int64_t RDelayAudioEffectPluginInterface(void* effect, uint64_t command,
                                                    RTaggedValueBlock* arguments);

// Returns the length of a synchronised note in frames, or 0 if sync is off or the tempo is unknown. A tap
// repeats twice within this note.
double RSyncLengthSamples(const RAudioPluginHostSync& sync, double tempo, double sampleRate);
