#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "effect/RDelayParameters.h"
#include "effect/RDelayTaps.h"
#include "effect/RSteadyPosition.h"
#include "effect/RSteadyTempo.h"
#include "plugin/effects/RAudioEffectPlugin.h"
#include "values/RLiveValue.h"

// The delay: two taps, in parallel or serial, with a band-pass on their way in or in their feedback loops. It
// gives the echoes alone; the dry sound is added by whoever uses it.
class RDelayAudioEffectPlugin final : public RAudioEffectPlugin {
public:
    RDelayAudioEffectPlugin();

    RDelayParameters& GetParameters() noexcept { return parameters; }

    void ParameterChanged(int32_t) override { ShowDelays(); }
    void OnParametersLoaded() override { ShowDelays(); }
    void UpdateParameters() override;
    void LoadParameters(RXMLItem& item) override;

    int32_t Prepare(int32_t channels, double newSampleRate) override;
    void Process(const RHostTime& time, const float* const* inputs, float* const* outputs,
                 int32_t count) override;
    void Reset() override;
    void Restart() override;
    void SwapSound(RAudioEffectPlugin& other) override;
    bool IsSilent() override;

    // Takes the time that a tap has from the song into its Delay, for when it no longer follows the song.
    void SetDelayFromSync(int32_t tap);

private:
    void DesignFilters();
    float GetLoopFeedback(int32_t tap, float feedback) const;
    int32_t GetTapLength(int32_t tap, double tempo) const;
    void TurnToSong(int32_t tap, double position, double tempo);
    void ShowDelays();  // on any thread

    RDelayParameters parameters;
    int32_t channelCount = 0;
    double sampleRate = 0;
    double highestFilterGain = 1;  // in the feedback loops

    std::unique_ptr<RDelayTaps> taps = std::make_unique<RDelayTaps>();
    // How a tap follows the song.
    struct Song {
        RSteadyTempo tempo;
        // Where a frozen loop has its beginning, in turns from that of the song, and their rate. 0: nowhere.
        double loopStart = 0;
        double loopRate = 0;
    };
    std::array<Song, RDelayParameters::tapCount> songs;
    RSteadyPosition songPosition;

    RLiveValue<double> songTempo = 0;
    std::array<RLiveValue<bool>, RDelayParameters::tapCount> areDelaysOfSong{};  // as controls show them
};

// The effect as hosts reach it (plugin/effects/RPluginInterface.h).
extern "C" int64_t RDelayAudioEffectPluginInterface(void* effect, uint64_t command,
                                                    RTaggedValueBlock* arguments);

// The length of a synchronised note in frames; 0 when there is no tempo or nothing to follow it.
double RSyncLengthSamples(const RAudioPluginHostSync& sync, double tempo, double sampleRate);
