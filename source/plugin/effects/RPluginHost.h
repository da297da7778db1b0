#pragma once

#include <array>
#include <cstdint>
#include <functional>

#include "foundation/RObject.h"
#include "foundation/texts/RString.h"
#include "plugin/effects/RPlugin.h"

// The other side of an effect: sends it commands, receives its calls, and ends it when it ends itself.
class RPluginHost : public RObject {
public:
    ~RPluginHost() override;
    RPluginHost(const RPluginHost&) = delete;
    RPluginHost& operator=(const RPluginHost&) = delete;

    // The effect's answer; -1 when there is no effect.
    int64_t CallPlugin(uint64_t command, RTaggedValueBlock arguments = {});
    // What the effect asks, on any thread.
    virtual int64_t DispatchFromPlugin(uint64_t command, RTaggedValueBlock& arguments);

    const RString& GetName() const noexcept { return name; }
    // Its parameters are changed in place; then the effect is told.
    const RPlugin::Description& GetDescription() const noexcept { return *description; }
    void NotifyParameterChanged(int32_t index) { CallPlugin(RPluginCommand::ParameterChanged, {index}); }
    void NotifyParameterChanged(const RPluginParameter& parameter) {
        NotifyParameterChanged(description->GetIndex(parameter));
    }

    void SaveParameters(RXMLItem& item) { CallPlugin(RPluginCommand::SaveParameters, {&item}); }
    void LoadParameters(RXMLItem& item) { CallPlugin(RPluginCommand::LoadParameters, {&item}); }

    // The parameter panel lends the effect a place for its own controls.
    void ShowEffectEditorArea(void* area);
    void HideEffectEditorArea(void* area);

    // By RPluginHostCommand, but for Command0. The value is the parameter's index for ValueChanged, else the
    // command. The effect may hold its lock while it calls: whoever changes a handler while sound runs holds
    // it too.
    using Handler = std::function<void(RPluginHost& host, int32_t value, RTaggedValueBlock& arguments)>;
    std::array<Handler, 8> handlers;
    void SetHandler(uint64_t command, Handler handler);  // does so

    RTaggedDataTable userData;  // of those who work with this effect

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
