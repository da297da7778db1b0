#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <vector>

#include "adapter/RActivePresets.h"
#include "adapter/RPreviousNextPresetController.h"
#include "adapter/RRandomizer.h"
#include "adapter/RSlots.h"
#include "adapter/RSoundListener.h"
#include "foundation/events/RRequest.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "modulators/RModulation.h"
#include "module/RVersion.h"
#include "plugin/RAudioPlugin.h"
#include "plugin/effects/RAudioEffectPluginHost.h"
#include "presets/RPresetManager.h"

// Turns a single effect of any kind into a plug-in. Adds modulators, multiparameters, MIDI controllers,
// presets, slots and level meters.
class RAudioEffectPluginToAudioPluginAdapter : public RAudioPlugin {
public:
    // Throws if the effect can't be created.
    RAudioEffectPluginToAudioPluginAdapter(const RString& name, RPluginFunction function);

    ~RAudioEffectPluginToAudioPluginAdapter() override { EndRequests(); }

    // Creates another plug-in of the same kind, as new.
    virtual std::unique_ptr<RAudioEffectPluginToAudioPluginAdapter> MakeNewInstance() const;

    RAudioEffectPluginHost& GetEffectHost() const noexcept { return *effectHost; }

    // --- What the user sets -------------------------------------------------------------------------------
    // Sets several parameters for the same block of sound. Then notifies the host of new values.
    struct ParameterChange {
        int32_t index;
        double value;
    };
    void SetParameters(const std::vector<ParameterChange>& changes);

    // Frames between the steps of gliding parameters, and of modulators, which use 256 at most.
    RAtomicValue<int32_t> modulationBlock = 32;

    // Null: stops listening.
    void SetSoundListener(RSoundListener* listener);
    // While there is an editor, MIDI program changes select its slots.
    void SetEditorActive(bool isActive) noexcept { isEditorActive = isActive; }

    // --- Settings ------------------------------------------------------------------------------------------
    // Saves only the settings, as presets contain them.
    void SaveSettings(RXMLItem& item);
    // Ends all echoes, and notifies the host of all values. Throws if it fails, and then changes nothing.
    void LoadSettings(const RXMLItem& item);
    // Like LoadSettings, for the user's presets, which may leave some settings as they are.
    virtual void LoadPresetItem(const RXMLItem& preset) { LoadSettings(preset); }

    static constexpr int32_t slotCount = RSlots::count;
    int32_t GetSlot() const noexcept { return slots.GetCurrent(); }
    int32_t GetPreviousSlot() const noexcept { return slots.GetPrevious(); }  // -1: none yet
    void SelectSlot(int32_t slot);
    using Stamp = RSlots::Stamp;
    Stamp GetStamp() const noexcept { return slots.GetStamp(); }
    // Continues the current sound in another slot. The slot that it leaves gets these settings.
    void ContinueInSlot(int32_t slot, const RXMLItem& previousSettings);
    // Restores settings in their slot, also if another one is selected by now. Does nothing if others have
    // been loaded there since.
    void Restore(const Stamp& stamp, const RXMLItem& settings);

    const RActivePresets& GetActivePresets() const noexcept { return activePresets; }
    void LoadActivePreset(int32_t preset);
    void ShowWholeEditor(bool isShown);  // in place of the active presets

    // The user's presets.
    RPresetManager& GetPresets() noexcept { return presets; }
    RPreviousNextPresetController& GetPresetController() noexcept { return presetController; }
    RModulation& GetModulation() noexcept { return modulation; }

    // --- Random settings -----------------------------------------------------------------------------------
    // The actions of the "Random" button, on the GUI thread. While the active presets are shown, they only
    // move the multiparameters.
    RRandomizer& GetRandomizer() noexcept { return randomizer; }
    // Sets everything to random values (amount 1), or changes the parameters of the sound a little.
    void GenerateRandomSettings(double amount);
    virtual void GenerateRandomSettingsSmart();                    // mixtures of the user's presets
    void GenerateRandomSettingsForMultiParameters(double amount);  // those that have a name

    // --- The output gain -----------------------------------------------------------------------------------
    virtual RPluginParameter* GetOutputGain();  // in dB; null: there is none
    bool ApplyAutoGain() override;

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
    // For derived classes with several instances of the effect. Their constructors create all parameters,
    // including the common ones, and end with FinishConstruction.
    RAudioEffectPluginToAudioPluginAdapter(std::unique_ptr<RAudioEffectPluginHost> host,
                                           RPluginFunction function);
    // `soundPart` is the part of the sound that the effect's parameters change
    // (RAutomationAdapter::soundPart). The effect gets MIDI of the channels whose bits are set.
    void AddEffect(RAudioEffectPluginHost& host, const RString& prefix, int32_t soundPart, uint16_t channels);
    void AddCommonParameters();
    void FinishConstruction();

    // Waits until the GUI thread has loaded what it is loading. Destructors begin with it.
    void EndRequests() noexcept {
        const RSynchronizerLock guard(requestGate->lock);
        requestGate->isClosed = true;
    }

    void PerformPending() override;
    int32_t BeginStep() override;
    int32_t GetGlideStep() override { return modulationBlock; }
    void Process(const float* const* inputs, float* const* outputs, int32_t frames) final;
    void ResetSound(bool keepsFrozen) override { firstEffect.Reset(keepsFrozen); }
    void RestartModulation() override { modulation.Restart(); }
    void PrepareEffectProcessing() final;
    int32_t GetLatency() const override { return firstEffect.GetLatency(); }
    int32_t GetTailSize() const override { return firstEffect.GetTailSize(); }

    // The effect's part of the functions above, for derived classes with several instances of it.
    virtual void PrepareEffects(const RChannelLayout& layout, double sampleRate);
    virtual void ProcessEffects(const RHostTime& time, const float* const* inputs, float* const* outputs,
                                int32_t frames);

    // Stores only the settings. Called with the editor lock held, for loading with all locks.
    virtual void StoreSettings(const RStoreContext& context);
    void StoreCommonSettings(const RStoreContext& context);  // of modulation and presets
    // Creates what the settings need, if that takes long; see MakeReady.
    virtual Swap MakeReadyToLoad(RXMLItem& settings);

    // Called after all parameters have been randomized, still with all locks held: for settings that must fit
    // together.
    virtual void ArrangeRandomSettings() {}
    virtual void RandomizeExtras();  // randomizes the modulators
    void SendAllParametersToHost();

    const RPluginFunction effectFunction;
    RModulation modulation{*this, editorLock, dataLock};
    RSoundListener* soundListener = nullptr;  // guarded by the data lock

private:
    // All loading goes through this function. `store` reads what it needs from the settings, with all locks
    // held. If it fails, everything is restored, and Load throws.
    enum class Notify { Host, Nobody };  // who is notified of all values
    void Load(RXMLItem& settings, Notify notify, const RModulation::StorePart& store);
    void LoadIntoSlot(const RStoreContext& settings);
    void StoreWithoutSlots(const RStoreContext& context);  // also what only songs contain
    void StoreChoices(const RStoreContext& context);
    void Randomize(RRandomizer::Kind kind);
    void BeginListening();

    // MIDI and automation step through the presets and select slots. The GUI thread loads them. As long as no
    // editor has been opened, there is none, and a render to a file is too fast for it: in both cases, the
    // next block begins with the loading. On any thread.
    bool HasLoadingThread() const noexcept { return REventProcessor::HasThread() && !IsRendering(); }
    void RequestPresetStep(int32_t step) noexcept;
    void PerformRequests() noexcept;

    const std::unique_ptr<RAudioEffectPluginHost> effectHost;
    RAudioEffectPlugin& firstEffect;  // the same, for direct calls

    RPresetManager presets;
    RPreviousNextPresetController presetController;
    RActivePresets activePresets;
    RSlots slots;
    RRandomizer randomizer;
    std::atomic<bool> isEditorActive = false;
    std::atomic<int32_t> requestedSteps = 0;
    std::atomic<int32_t> requestedSlot = -1;  // -1: none
    bool wasRendering = false;                // in the last block; for the audio thread
    // Hosts may delete the plug-in while the GUI thread handles events. All other posted events are for the
    // editor, which closes first. This one is for the plug-in itself, so the destructor waits at the gate.
    RRequest requested;
    struct RequestGate {
        RLock lock;
        bool isClosed = false;
    };
    const std::shared_ptr<RequestGate> requestGate = std::make_shared<RequestGate>();

    int32_t version = currentVersion;  // the version that wrote the settings
    static constexpr int32_t currentVersion = VARNELLE_MAJOR << 16 | VARNELLE_MINOR << 8;
};
