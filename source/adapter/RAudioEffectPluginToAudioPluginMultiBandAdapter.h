#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <functional>
#include <vector>

#include "adapter/RActivePresets.h"
#include "adapter/RBandMixer.h"
#include "adapter/RBands.h"
#include "adapter/RPreviousNextPresetController.h"
#include "adapter/RRequestThread.h"
#include "modulators/RModulation.h"
#include "module/RVersion.h"
#include "plugin/RAudioPlugin.h"
#include "presets/RPresetManager.h"

// Turns an effect into a plug-in that splits the sound into bands, each with its own instance of the effect.
class RAudioEffectPluginToAudioPluginMultiBandAdapter : public RAudioPlugin {
public:
    // Throws when the effect can't be made.
    RAudioEffectPluginToAudioPluginMultiBandAdapter(const RString& name, RPluginFunction effectFunction);

    // --- What the user sets besides parameters. The sound follows, and the host hears of a new latency -----
    const RBands& GetBands() const noexcept { return bands; }
    // The host hears of the parameters that have another value then.
    void ChangeBands(const std::function<void(RBands&)>& change);
    // Many parameters of the effect in one band at once. Linked bands have the same settings then.
    void ChangeEffect(int32_t band, const std::function<void(RAudioEffectPlugin&)>& change);
    // Any parameters at once, for the same block of sound. The host hears of those that have another value
    // then.
    struct ParameterChange {
        int32_t index;
        double value;
    };
    void SetParameters(const std::vector<ParameterChange>& changes);
    const RMixSettings& GetMix() const noexcept { return mix; }
    void ChangeMix(const std::function<void(RMixSettings&)>& change);
    // Those in use that follow a change of this one, itself included.
    std::vector<int32_t> GetLinkedBands(int32_t band) const;
    // One of the parameters in them. Its value may be set at any time, unlike everything else there.
    static RPluginParameter& Edit(const RPluginParameter& parameter) noexcept {
        return const_cast<RPluginParameter&>(parameter);
    }

    RLiveValue<int32_t> modulationBlock = 32;  // frames after which modulators move their targets

    // Null: nobody listens any more.
    void SetSoundListener(RSoundListener* listener);
    // While there is an editor, MIDI programs select its slots.
    void SetEditorActive(bool isActive) noexcept { isEditorActive = isActive; }

    // --- Settings ------------------------------------------------------------------------------------------
    // The settings alone, as slots and presets hold them.
    void SaveSettings(RXMLItem& item);
    // All or nothing: settings that can't be loaded throw, and change nothing. Loading ends all echoes.
    void LoadSettings(const RXMLItem& item);
    void RestoreSettings(const RXMLItem& item);  // the same, and the host hears of all values
    // The same for a preset of the user's: buttons that hold a level stay as they are, and the host hears of
    // all values.
    void LoadPresetItem(const RXMLItem& preset);
    // Grows with each load of any kind. So whoever changes settings for a while knows whether they are still
    // the same.
    int32_t GetLoadCount() const noexcept { return loadCount; }

    // By chance. Everything, with an amount of 1, or a little of everything; mixtures of the user's presets
    // for the bands; or those multiparameters that have a name.
    void GenerateRandomSettings(double amount);
    void GenerateRandomSettingsSmart();
    void GenerateRandomSettingsForMultiParameters(double amount);

    const RActivePresets& GetActivePresets() const noexcept { return activePresets; }
    void LoadActivePreset(int32_t preset);
    void ShowWholeEditor(bool isShown);  // in place of the active presets

    // The user's own. MIDI and automation step through them on a thread of their own.
    RPresetManager& GetPresets() noexcept { return presets; }
    RPreviousNextPresetController& GetPresetController() noexcept { return presetController; }
    RModulation& GetModulation() noexcept { return modulation; }
    // Those of the effect in one band; they must not outlive the plug-in.
    RPresetManager MakeBandPresets(int32_t band);

    // --- RAudioPlugin --------------------------------------------------------------------------------------
    // A linked change is one of all bands.
    void SendAutomation(int32_t index, double value) override;
    // Gives the other bands the value that a parameter of one band has now.
    void CopyToOtherBands(int32_t index, double value);
    bool IsParameterActive(int32_t index) const override;
    bool ApplyAutoGain() override { return ScaleOutput(GetAutoGain()); }
    bool ScaleOutput(double factor);  // by its gain; false for a factor that makes no sense
    bool Store(const RStoreContext& context) override;

    bool ProcessMIDIController(int32_t frame, double position, int32_t channel, uint8_t controller,
                               double value) override;
    void ProcessAftertouch(int32_t frame, double position, int32_t channel, int32_t key,
                           double value) override;
    void ProcessPitchBend(int32_t frame, double position, int32_t channel, double value) override;
    void ProcessNote(const RNoteEvent& note) override;

protected:
    int32_t PerformPending(int32_t frame) override;
    int32_t BeginStep() override;
    int32_t GetGlideStep() override { return modulationBlock; }
    void Process(const float* const* inputs, float* const* outputs, int32_t frames) override;
    void CompleteOutputs() override { mixer.CompleteOutputs(); }
    void PlayUntilNow(int32_t part) override { mixer.PlayUntilNow(part); }
    void ProcessBypassed(float* samples, int32_t frames, int32_t channel) override;
    void ResetSound() override { mixer.Reset(false); }
    void RestartSound() override { mixer.Reset(true); }
    void RestartModulation() override { modulation.BeginAnew(song.soundDelay); }
    Swap MakeReady(const RProcessingSetup& next) override;
    void PrepareCarriedProcessing() override;
    int32_t GetLatency() const override;
    int32_t GetLead(int32_t index) const noexcept override;
    int32_t GetTailSize() const override;

    // Everything that a host keeps. With the editor lock held, for loading with all of them.
    virtual void StoreDocument(const RStoreContext& context);
    void StoreSettings(const RStoreContext& context);  // likewise, the settings alone
    // Loads the next settings with all locks held. When that fails it leaves everything as it was, and
    // throws.
    void ChangeAllOrNothing(RXMLItem& next, const std::function<void()>& load);
    void SendAllParametersToHost();

    // What the audio thread has asked for, on the thread of the requests. In a render it is done when the
    // sound gets to this frame.
    virtual void FulfilRequests();
    void Request(int32_t frame) noexcept;
    // The derived class starts it when all is there, and stops it before anything goes.
    RRequestThread requests{[this] { FulfilRequests(); }};

    RActivePresets activePresets;
    std::atomic<bool> isEditorActive = false;

private:
    void CreateParameters();
    void FollowBands(int32_t band, int32_t limit, bool areGone);
    int32_t FindTwin(const RString& identifier, int32_t number) const;
    void FollowLatency();
    Swap MakeCrossoverReady(RCrossoverKind kind, const RProcessingSetup& next);
    void RandomizeExtras();
    void StoreChoices(const RStoreContext& context);
    void RequestPresetStep(int32_t step, int32_t frame) noexcept;

    RBands bands;
    RMixSettings mix;
    RBandMixer mixer{bands, mix};
    std::atomic<bool> areLimitsChanged = false;
    std::atomic<int32_t> limitDelay = 0;  // until the sound follows them, in frames of the host

    RPresetManager presets;
    RModulation modulation{*this, editorLock, dataLock};
    RPreviousNextPresetController presetController;
    std::atomic<int32_t> requestedSteps = 0;
    std::atomic<int32_t> requestedFrame = INT32_MAX;  // by a render; INT32_MAX: none
    std::atomic<int32_t> loadCount = 0;

    int32_t version = currentVersion;  // that wrote the settings

    static constexpr int32_t currentVersion = VARNELLE_MAJOR << 16 | VARNELLE_MINOR << 8;
};
