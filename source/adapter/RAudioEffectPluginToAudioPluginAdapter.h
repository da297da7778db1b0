#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <vector>

#include "adapter/RActivePresets.h"
#include "adapter/RChance.h"
#include "adapter/RPreviousNextPresetController.h"
#include "adapter/RRequests.h"
#include "adapter/RSlots.h"
#include "adapter/RSoundListener.h"
#include "modulators/RModulation.h"
#include "module/RVersion.h"
#include "plugin/RAudioPlugin.h"
#include "plugin/effects/RAudioEffectPluginHost.h"
#include "presets/RPresetManager.h"

// Makes a plug-in of any one effect. Around it there are modulators, multiparameters and MIDI controllers,
// presets and slots, and what meters show.
class RAudioEffectPluginToAudioPluginAdapter : public RAudioPlugin {
public:
    // Throws when the effect can't be made.
    RAudioEffectPluginToAudioPluginAdapter(const RString& name, RPluginFunction function);
    ~RAudioEffectPluginToAudioPluginAdapter() override { requests.Stop(); }

    // Another one of its kind, as new.
    virtual std::unique_ptr<RAudioEffectPluginToAudioPluginAdapter> MakeAnother() const;

    RAudioEffectPluginHost& GetEffectHost() const noexcept { return *effectHost; }

    // --- What the user sets -------------------------------------------------------------------------------
    // Any parameters at once, for the same block of sound. The host hears of those that have another value
    // then.
    struct ParameterChange {
        int32_t index;
        double value;
    };
    void SetParameters(const std::vector<ParameterChange>& changes);

    RLiveValue<int32_t> modulationBlock = 32;  // frames after which modulators move their targets

    // Null: nobody listens any more.
    void SetSoundListener(RSoundListener* listener);
    // While there is an editor, MIDI programs select its slots.
    void SetEditorActive(bool isActive) noexcept { isEditorActive = isActive; }

    // --- Settings ------------------------------------------------------------------------------------------
    // The settings alone, as presets hold them.
    void SaveSettings(RXMLItem& item);
    // All or nothing: settings that can't be loaded throw, and change nothing. Loading ends all echoes, and
    // the host hears of all values.
    void LoadSettings(const RXMLItem& item);
    // The same for a preset of the user's, which may leave something as it is.
    virtual void LoadPresetItem(const RXMLItem& preset) { LoadSettings(preset); }
    // Grows with each load of any kind. So whoever changes settings for a while knows whether they are still
    // the same.
    int32_t GetLoadCount() const noexcept { return loadCount; }

    static constexpr int32_t slotCount = RSlots::count;
    int32_t GetSlot() const noexcept { return slots.GetPresent(); }
    int32_t GetPreviousSlot() const noexcept { return slots.GetPrevious(); }  // -1: none yet
    void SelectSlot(int32_t slot);
    bool IsUnchanged(int32_t slot) const;  // it holds what new instances begin with
    using Stamp = RSlots::Stamp;
    Stamp GetStamp() const noexcept { return slots.GetStamp(); }
    // What is heard goes on as another slot, and the one that it leaves gets these settings.
    void ContinueInSlot(int32_t slot, const RXMLItem& leftSettings);

    const RActivePresets& GetActivePresets() const noexcept { return activePresets; }
    void LoadActivePreset(int32_t preset);
    void ShowWholeEditor(bool isShown);  // in place of the active presets

    // The user's own. MIDI and automation step through them on a thread of their own.
    RPresetManager& GetPresets() noexcept { return presets; }
    RPreviousNextPresetController& GetPresetController() noexcept { return presetController; }
    RModulation& GetModulation() noexcept { return modulation; }

    // --- Settings by chance --------------------------------------------------------------------------------
    // What the "Random" button does, on the GUI thread. While the active presets are shown, it moves their
    // multiparameters only.
    RChance& GetChance() noexcept { return chance; }
    // Everything, with an amount of 1, or a little of everything.
    void GenerateRandomSettings(double amount);
    virtual void GenerateRandomSettingsSmart();                    // mixtures of the user's presets
    void GenerateRandomSettingsForMultiParameters(double amount);  // those that have a name

    // --- The output gain -----------------------------------------------------------------------------------
    virtual RPluginParameter* GetOutputGain();  // in dB; null: there is none
    bool ApplyAutoGain() override { return ScaleOutput(GetAutoGain()); }
    bool ScaleOutput(double factor);  // false without one, and for a factor that makes no sense

    // --- RAudioPlugin --------------------------------------------------------------------------------------
    void SendAutomation(int32_t index, double value) override;
    bool Store(const RStoreContext& context) override;

    bool ProcessMIDIController(int32_t frame, double position, int32_t channel, uint8_t controller,
                               double value) override;
    void ProcessAftertouch(int32_t frame, double position, int32_t channel, int32_t key,
                           double value) override;
    void ProcessPitchBend(int32_t frame, double position, int32_t channel, double value) override;
    void ProcessNote(const RNoteEvent& note) override;
    void ProcessProgramChange(int32_t frame, double position, int32_t channel, int32_t program) override;

protected:
    // For a class that has more instances of the effect. It makes all parameters, the common ones among them.
    // Its constructor ends with BeginAsNew, and its destructor begins with requests.Stop.
    RAudioEffectPluginToAudioPluginAdapter(std::unique_ptr<RAudioEffectPluginHost> host,
                                           RPluginFunction function);
    // The part is that of its sound (RAutomationAdapter::soundPart). It hears MIDI of the channels whose bits
    // are set.
    void AddEffect(RAudioEffectPluginHost& host, const RString& prefix, int32_t soundPart, uint16_t channels);
    void AddCommonParameters();
    void BeginAsNew();

    int32_t GetLead(int32_t index) const noexcept override;
    int32_t PerformPending(int32_t frame) override;
    int32_t BeginStep() override;
    int32_t GetGlideStep() override { return modulationBlock; }
    void Process(const float* const* inputs, float* const* outputs, int32_t frames) final;
    void ResetSound() override { firstEffect.Reset(); }
    void RestartSound() override { firstEffect.Restart(); }
    void RestartModulation() override { modulation.BeginAnew(song.soundDelay); }
    void PrepareCarriedProcessing() final;
    int32_t GetLatency() const override { return firstEffect.GetLatency(); }
    int32_t GetTailSize() const override { return firstEffect.GetTailSize(); }

    // The effect's part of these, for a class that has more instances of it.
    virtual void PrepareEffects(const RChannelLayout& layout, double sampleRate);
    virtual void ProcessEffects(const RHostTime& time, const float* const* inputs, float* const* outputs,
                                int32_t frames);
    virtual void FollowLatency() { modulation.SetLatency(GetLatency()); }

    // The settings alone. With the editor lock held, for loading with all of them.
    virtual void StoreSettings(const RStoreContext& context);
    virtual void StoreWithoutSlots(const RStoreContext& context);  // and what belongs to the song alone
    void StoreCommonSettings(const RStoreContext& context);  // of modulation and presets
    // What settings need and takes long to make, as MakeReady.
    virtual Swap MakeReadyToLoad(RXMLItem& settings);

    // Within a random change of all parameters, with all locks held: for what must fit together.
    virtual void ArrangeRandomSettings() {}
    virtual void RandomizeExtras();  // what the modulators do
    void SendAllParametersToHost();

    const RPluginFunction effectFunction;
    RModulation modulation{*this, editorLock, dataLock};
    RRequests requests;
    RSoundListener* soundListener = nullptr;  // with the data lock held

private:
    // All that is loaded comes this way. `store` takes what it wants of the settings, with all locks held.
    // When that fails, everything is left as it was, and it throws.
    enum class Told { Host, Nobody };  // of all values
    void Load(RXMLItem& settings, Told told, const RModulation::StorePart& store);
    void LoadIntoSlot(const RStoreContext& settings);
    void StoreChoices(const RStoreContext& context);
    void Randomize(RChance::Kind kind);
    void BeginToListen();

    const std::unique_ptr<RAudioEffectPluginHost> effectHost;
    RAudioEffectPlugin& firstEffect;  // the same, for direct calls

    RPresetManager presets;
    RPreviousNextPresetController presetController;
    RActivePresets activePresets;
    RSlots slots;
    RChance chance;
    std::atomic<int32_t> loadCount = 0;
    std::atomic<bool> isEditorActive = false;

    int32_t version = currentVersion;  // that wrote the settings
    static constexpr int32_t currentVersion = VARNELLE_MAJOR << 16 | VARNELLE_MINOR << 8;
};
