#pragma once

#include <array>
#include <cstdint>
#include <functional>

#include "foundation/RObject.h"
#include "foundation/texts/RString.h"
#include "plugin/effects/RPlugin.h"

// The host side of an effect: sends it commands, receives its calls, and deletes it in the destructor.
class RPluginHost : public RObject {
public:
    ~RPluginHost() override;
    RPluginHost(const RPluginHost&) = delete;
    RPluginHost& operator=(const RPluginHost&) = delete;

    // Returns the effect's answer, or -1 if there is no effect.
    int64_t CallPlugin(uint64_t command, RTaggedValueBlock arguments = {});
    // Called by the effect, on any thread.
    virtual int64_t DispatchFromPlugin(uint64_t command, RTaggedValueBlock& arguments);

    const RString& GetName() const noexcept { return name; }
    // Change the parameters in place, then notify the effect.
    const RPlugin::Description& GetDescription() const noexcept { return *description; }
    void NotifyParameterChanged(int32_t index) { CallPlugin(RPluginCommand::ParameterChanged, {index}); }
    void NotifyParameterChanged(const RPluginParameter& parameter) {
        NotifyParameterChanged(description->GetIndex(parameter));
    }

    void SaveParameters(RXMLItem& item) { CallPlugin(RPluginCommand::SaveParameters, {&item}); }
    void LoadParameters(RXMLItem& item) { CallPlugin(RPluginCommand::LoadParameters, {&item}); }

    // Lends the effect an area of the parameter panel for its own controls.
    void ShowEffectEditorArea(void* area);
    void HideEffectEditorArea(void* area);

    // Handlers for the effect's calls, indexed by RPluginHostCommand (except Command0). `value` is the
    // parameter's index for ValueChanged, otherwise the command. The effect may hold its lock during the
    // call, so hold that lock, too, when changing a handler while sound is running.
    using Handler = std::function<void(RPluginHost& host, int32_t value, RTaggedValueBlock& arguments)>;
    std::array<Handler, 8> handlers;
    void SetHandler(uint64_t command, Handler handler);  // takes that lock

    RTaggedDataTable userData;  // for code that works with this effect

protected:
    RPluginHost(const RString& hostName, RPluginFunction effectFunction)
        : name(hostName), function(effectFunction) {}

    bool Connect();
    bool FindDescription();
    virtual int64_t OnPluginCommand0(int64_t) { return -1; }

private:
    const RString name;
    const RPluginFunction function;
    void* plugin = nullptr;
    const RPlugin::Description* description = nullptr;
};
