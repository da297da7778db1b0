#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "adapter/RAudioEffectPluginToAudioPluginAdapter.h"
#include "adapter/RBandMixer.h"
#include "adapter/RBands.h"

// Like the base class, but with the sound split into bands, each with its own instance of the effect.
class RAudioEffectPluginToAudioPluginMultiBandAdapter : public RAudioEffectPluginToAudioPluginAdapter {
public:
    // Throws if the effect can't be created.
    RAudioEffectPluginToAudioPluginMultiBandAdapter(const RString& name, RPluginFunction function);
    ~RAudioEffectPluginToAudioPluginMultiBandAdapter() override { EndRequests(); }
    std::unique_ptr<RAudioEffectPluginToAudioPluginAdapter> MakeNewInstance() const override;

    // --- Other settings of the user. Changes apply to the sound, and the host gets the new latency ---------
    const RBands& GetBands() const noexcept { return bands; }
    // Afterwards the host is notified of the parameters whose values differ.
    void ChangeBands(const std::function<void(RBands&)>& change);
    // Changes any parameters of the effect in one band at once. Linked bands get the same settings.
    void ChangeEffect(int32_t band, const std::function<void(RAudioEffectPlugin&)>& change);
    const RMixSettings& GetMix() const noexcept { return mix; }
    void ChangeMix(const std::function<void(RMixSettings&)>& change);
    // Returns the bands in use that follow a change of this one, including the band itself.
    std::vector<int32_t> GetLinkedBands(int32_t band) const;
    // Makes a parameter of the bands or the mix writable. Its value may be set at any time, but nothing else.
    static RPluginParameter& Edit(const RPluginParameter& parameter) noexcept {
        return const_cast<RPluginParameter&>(parameter);
    }

    // For the effect in one band, and in the bands linked with it. The results must not outlive the plug-in.
    RPresetManager MakeBandPresets(int32_t band);
    RRandomizer MakeBandRandomizer(int32_t band);

    // --- RAudioEffectPluginToAudioPluginAdapter ------------------------------------------------------------
    void LoadPresetItem(const RXMLItem& preset) override;
    void GenerateRandomSettingsSmart() override;
    RPluginParameter* GetOutputGain() override { return &mix.outputGain; }
    // If the bands are linked, a change of one applies to all.
    void SendAutomation(int32_t index, double value) override;
    // Copies this value of a parameter to the same parameter of the other bands.
    void CopyToOtherBands(int32_t index, double value);
    bool IsParameterActive(int32_t index) const override;

protected:
    void PrepareEffects(const RChannelLayout& layout, double sampleRate) override;
    void ProcessEffects(const RHostTime& time, const float* const* inputs, float* const* outputs,
                        int32_t frames) override;
    void CompleteOutputs() override { mixer.CompleteOutputs(); }
    void PlayUntilNow(int32_t part) override { mixer.PlayUntilNow(part); }
    void ProcessBypassed(int32_t channel, float* samples, int32_t frames) override;
    void ResetSound(bool keepsFrozen) override { mixer.Reset(keepsFrozen); }
    Swap MakeReady(const RProcessingSetup& next) override;
    int32_t GetLatency() const override;
    int32_t GetTailSize() const override;

    void StoreSettings(const RStoreContext& context) override;
    Swap MakeReadyToLoad(RXMLItem& settings) override;
    void ArrangeRandomSettings() override;
    void RandomizeExtras() override;

private:
    void CreateParameters();
    RCrossoverKind GetCrossoverKind() const;
    Swap MakeCrossoverReady(RCrossoverKind kind, const RProcessingSetup& next);
    void RandomizeBand(int32_t band, RRandomizer::Kind kind);
    void SaveLinkedBands(int32_t band, RXMLItem& settings);
    void LoadBands(const RXMLItem& settings);

    RBands bands;
    RMixSettings mix;
    RBandMixer mixer{bands, mix, soundListener};
    std::atomic<bool> areLimitsChanged = false;
};
