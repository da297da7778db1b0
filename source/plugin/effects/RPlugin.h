#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "platform/RLock.h"
#include "plugin/effects/RPluginInterface.h"
#include "plugin/effects/RPluginParameter.h"
#include "values/RStoreContext.h"

class RAutomationAdapter;
class RMIDIProcessorBase;

// What an effect tells its host about itself. It lives as long as the effect.
struct RPluginDescription {
    // Hosts know the parameters by their index in this list: add new ones at the end, whatever their group.
    std::span<RPluginParameter* const> parameters;
    int32_t GetIndex(const RPluginParameter& parameter) const;                     // -1: not in the list
    RPluginParameter* Find(const RString& id) const;                               // null: not found
    std::vector<RPluginParameter*> GetGroup(const RPluginParameter& group) const;  // including the group
    std::vector<RPluginParameter*> GetDisplayOrder() const;                        // with groups together

    int32_t inputGroupCount = 1;         // 2: with a side-chain
    bool reportsGainReduction = false;   // RAudioEffectPlugin::TakeGainReduction, for a meter
    bool isPanelScrolled = true;         // false: the parameter panel shows everything at once
    RMIDIProcessorBase* midi = nullptr;  // receives MIDI; null: the effect doesn't use it
};

// An effect: parameters that a host can show, change, save and load, and the processing that depends on them.
// Its exported function creates it, and its host sends it commands (RPluginInterface.h).
class RPlugin : public RObject {
public:
    using Parameter = RPluginParameter;
    using Description = RPluginDescription;

    // Executes a command. Delete deletes this object.
    virtual int64_t Dispatch(uint64_t command, RTaggedValueBlock& arguments);

    const Description& GetDescription() const noexcept { return description; }

    virtual RPlugin* SetHost(void* newHost, RPluginHostFunction newHostFunction);
    // The lock that prevents changes during a block of sound. An effect within a plug-in shares the plug-in's
    // lock. Call this before the first block.
    void SetLock(RSynchronizer& sharedLock) noexcept { lock = &sharedLock; }
    RSynchronizer& GetLock() const noexcept { return *lock; }

    // Call after setting a parameter, on any thread; -1 stands for several parameters. Takes no lock: calls
    // ParameterChanged at once, and has UpdateParameters called once before the next block, unless the
    // parameter doesn't need that (RParameterSound::needsUpdate).
    void RequestUpdate(int32_t index);
    virtual void ParameterChanged(int32_t) {}
    // Computes everything that depends on parameters.
    virtual void UpdateParameters() {}
    void UpdateIfPending() {
        if (isUpdatePending.load(std::memory_order_relaxed) && isUpdatePending.exchange(false))
            UpdateParameters();
    }
    // The next block starts with the current values instead of ramping to them (RParameterValue::NextRamp).
    // Values that an effect glides by itself keep gliding.
    virtual void ApplyParameterValues();

    // Save or load each parameter as an attribute of the item.
    virtual void SaveParameters(RXMLItem& item);
    virtual void LoadParameters(RXMLItem& item);
    // Save or load the parameters of one group, so that another group of the same kind can load them, too.
    virtual void SaveParameterGroup(const Parameter& group, RXMLItem& item);
    virtual void LoadParameterGroup(const Parameter& group, RXMLItem& item);
    // Saves or loads what an effect keeps besides its parameters.
    virtual void Store(const RStoreContext&) {}
    // Creates host parameters for other settings: those of signal generators and envelopes
    // (RModulationParameters.h). Called once.
    virtual std::vector<std::unique_ptr<RAutomationAdapter>> MakeSpecialParameters();
    virtual void OnParametersLoaded() {}

    virtual int32_t RandomizeParameters(double amount);
    // For effects that can randomize more than parameters, and for those whose groups have presets.
    virtual void RandomizeSpecialParameters() {}
    virtual void RandomizeParameterPresets() {}
    void RandomizeRest() {  // call after loading a mixture of presets
        RandomizeSpecialParameters();
        RandomizeParameterPresets();
    }

    // Called when the parameter panel opens and before it closes, with the area for the effect's controls.
    virtual void CustomizeEditor(void*) {}
    virtual void OnHostCommand6(void*) {}

    // For effects that need them.
    virtual void OnHostCommand3() {}
    virtual void OnHostCommand13() {}
    virtual int32_t OnHostCommand14(int64_t) { return -1; }
    virtual int64_t OnHostCommand20(int64_t, int64_t) { return -1; }

protected:
    // Returns -1 if there is no host.
    int64_t CallHost(uint64_t command, RTaggedValue value = {});
    void NotifyParameterChanged(const Parameter& parameter) {
        CallHost(RPluginHostCommand::ValueChanged, description.GetIndex(parameter));
    }

    Description description;

private:
    void WaitForBlock() const;
    bool NeedsUpdate(int32_t index) const noexcept;  // after a change of this parameter

    void* host = nullptr;
    RPluginHostFunction hostFunction = nullptr;
    RLock ownLock;
    RSynchronizer* lock = &ownLock;
    std::atomic<bool> isUpdatePending = false;
};
