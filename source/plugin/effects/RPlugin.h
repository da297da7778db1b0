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
    // Hosts know the parameters by their places in this list, so a new one comes last, whatever its group.
    std::span<RPluginParameter* const> parameters;
    int32_t GetIndex(const RPluginParameter& parameter) const;  // its place; -1: it has none
    RPluginParameter* Find(const RString& id) const;            // null: there is none
    std::vector<RPluginParameter*> GetGroup(const RPluginParameter& group) const;  // with the group itself
    std::vector<RPluginParameter*> GetShownOrder() const;                          // each group together

    int32_t inputGroupCount = 1;         // 2: with a side-chain
    bool reportsGainReduction = false;   // RAudioEffectPlugin::TakeGainReduction, for a meter
    bool isPanelScrolled = true;         // false: the parameter panel shows everything at once
    RMIDIProcessorBase* midi = nullptr;  // hears what somebody plays; null: the effect doesn't listen
};

// An effect: parameters that a host can show, change, save and load, and whatever it computes from them.
// It is made by its exported function, and its host talks to it in commands (RPluginInterface.h).
class RPlugin : public RObject {
public:
    using Parameter = RPluginParameter;
    using Description = RPluginDescription;

    // Carries out a command. Delete ends the object.
    virtual int64_t Dispatch(uint64_t command, RTaggedValueBlock& arguments);

    const Description& GetDescription() const noexcept { return description; }

    virtual RPlugin* SetHost(void* newHost, RPluginHostFunction newHostFunction);
    // The lock that keeps changes away from a block of sound. An effect within a plug-in shares the
    // plug-in's. Before the first block.
    void SetLock(RSynchronizer& shared) noexcept { lock = &shared; }
    RSynchronizer& GetLock() const noexcept { return *lock; }

    // For whoever has set a parameter, the user or the host, on any thread; -1: several. It takes no lock:
    // ParameterChanged follows at once, and UpdateParameters before the next block, however often it was
    // asked for.
    void RequestUpdate(int32_t index);
    virtual void ParameterChanged(int32_t) {}
    // Computes everything that depends on parameters.
    virtual void UpdateParameters() {}
    void UpdateIfPending() {
        if (isUpdatePending.load(std::memory_order_relaxed) && isUpdatePending.exchange(false))
            UpdateParameters();
    }
    // The next block ramps from the values as they are (RParameterValue::NextRamp). What an effect lets glide
    // by itself goes on gliding.
    virtual void ApplyParameterValues();

    // Every parameter is an attribute of the item.
    virtual void SaveParameters(RXMLItem& item);
    virtual void LoadParameters(RXMLItem& item);
    // Trades all settings with another instance of the same effect.
    void SwapSettings(RPlugin& other);
    // Those of one group, such that another group of its kind can load them.
    virtual void SaveParameterGroup(const Parameter& group, RXMLItem& item);
    virtual void LoadParameterGroup(const Parameter& group, RXMLItem& item);
    // What an effect keeps besides its parameters.
    virtual void Store(const RStoreContext&) {}
    // What the host can set besides them: signal generators and envelopes (RModulationParameters.h). Asked
    // for once.
    virtual std::vector<std::unique_ptr<RAutomationAdapter>> MakeSpecialParameters();
    virtual void OnParametersLoaded() {}

    virtual int32_t RandomizeParameters(double amount);
    // For effects with more than numbers to choose, and for those whose groups have presets.
    virtual void RandomizeSpecialParameters() {}
    virtual void RandomizeParameterPresets() {}
    void RandomizeRest() {  // both, for settings that are mixed of presets
        RandomizeSpecialParameters();
        RandomizeParameterPresets();
    }

    // The place for an effect's own controls in the parameter panel, when it appears and before it goes.
    virtual void CustomizeEditor(void*) {}
    virtual void OnHostCommand6(void*) {}

    // For effects that need them.
    virtual void OnHostCommand3() {}
    virtual void OnHostCommand13() {}
    virtual int32_t OnHostCommand14(int64_t) { return -1; }
    virtual int64_t OnHostCommand20(int64_t, int64_t) { return -1; }

protected:
    // -1 without a host.
    int64_t CallHost(uint64_t command, RTaggedValue value = {});
    void NotifyParameterChanged(const Parameter& parameter) {
        CallHost(RPluginHostCommand::ValueChanged, description.GetIndex(parameter));
    }

    Description description;

private:
    void WaitForBlock() const;
    bool NeedsUpdate(int32_t index) const noexcept;  // after a change of that parameter

    void* host = nullptr;
    RPluginHostFunction hostFunction = nullptr;
    RLock ownLock;
    RSynchronizer* lock = &ownLock;
    std::atomic<bool> isUpdatePending = false;
};
