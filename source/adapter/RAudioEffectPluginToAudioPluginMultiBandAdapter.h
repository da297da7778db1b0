#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <functional>

#include "adapter/RActivePresets.h"
#include "adapter/RBandMixer.h"
#include "adapter/RBands.h"
#include "plugin/RAudioPlugin.h"

// Turns an effect into a plug-in that splits the sound into bands, each with its own instance of the effect.
class RAudioEffectPluginToAudioPluginMultiBandAdapter : public RAudioPlugin {
public:
    // Throws when the effect can't be made.
    RAudioEffectPluginToAudioPluginMultiBandAdapter(const RString& name, RPluginFunction effectFunction);

    // --- Bands. Each of these lets the sound follow, and tells the host of a new latency -------------------
    const RBands& GetBands() const noexcept { return bands; }
    void ChangeBands(const std::function<void(RBands&)>& change);

    RCrossoverKind GetCrossoverKind() const noexcept { return mix.crossover; }
    void SetCrossoverKind(RCrossoverKind kind);
    void SetCrossoverSlope(RCrossoverGeneralizedType slope);

    // --- RAudioPlugin --------------------------------------------------------------------------------------
    // A linked change is one of all bands.
    void SendAutomation(int32_t index, double value) override;
    bool IsParameterActive(int32_t index) const override;
    bool Store(const RStoreContext& context) override;

    // The settings alone, as presets hold them.
    void SaveSettings(RXMLItem& item);
    // All or nothing: settings that can't be loaded throw, and change nothing.
    void LoadSettings(const RXMLItem& item);

protected:
    RSubBlockLimits GetSubBlockLimits() override;
    void Process(const float* const* inputs, float* const* outputs, int32_t frames) override;
    void ProcessBypassed(float* samples, int32_t frames, int32_t channel) override;
    void ResetSound() override;
    void PrepareCarriedProcessing() override;
    int32_t GetLatency() const override;
    int32_t GetTailSize() const override;
    bool ApplyAutoGain(double factor) override;

    RBands bands;
    RMixSettings mix;

    RActivePresets activePresets;

private:
    void CreateParameters();
    // Loading that fails leaves everything as it was, and throws.
    void ChangeAllOrNothing(const std::function<void()>& change);
    void StoreDocument(const RStoreContext& context);
    static RPluginParameter MakeTrigger(const RString& direction);
    void StoreSettings(const RStoreContext& context);
    void StoreMix(const RStoreContext& context);
    void StoreChoices(const RStoreContext& context);

    RBandMixer mixer{bands, mix};
    std::atomic<bool> areLimitsChanged = false;
    std::array<RPluginParameter, 2> presetTriggers{MakeTrigger("previous"), MakeTrigger("next")};

    bool areBandsLinked = false;       // a change of one band's effect is one of all
    bool isEditingPanorama = false;    // the band graph shows panoramas in place of gains
    int32_t version = currentVersion;  // that wrote the settings
    int32_t modulationBlock = 32;      // frames after which modulators move their targets

    static constexpr int32_t currentVersion = 0x70A00;
};
