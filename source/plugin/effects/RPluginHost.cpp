#include "plugin/effects/RPluginHost.h"

#include "foundation/threads/RSynchronizerLock.h"

namespace {

int64_t CallFromPlugin(void* host, uint64_t command, RTaggedValueBlock* arguments, int64_t) {
    return static_cast<RPluginHost*>(host)->DispatchFromPlugin(command, *arguments);
}

}  // namespace

RPluginHost::~RPluginHost() {
    CallPlugin(RPluginCommand::Delete);
}

bool RPluginHost::Connect() {
    RTaggedValueBlock arguments{this, reinterpret_cast<void*>(&CallFromPlugin)};
    plugin = reinterpret_cast<void*>(function(nullptr, RPluginCommand::SetHost, &arguments));
    return plugin;
}

bool RPluginHost::FindDescription() {
    description = reinterpret_cast<const RPlugin::Description*>(CallPlugin(RPluginCommand::GetDescription));
    return description;
}

int64_t RPluginHost::CallPlugin(uint64_t command, RTaggedValueBlock arguments) {
    return plugin ? function(plugin, command, &arguments) : -1;
}

int64_t RPluginHost::DispatchFromPlugin(uint64_t command, RTaggedValueBlock& arguments) {
    if (command == RPluginHostCommand::Command0) return OnPluginCommand0(arguments[0].GetNumber());
    if (command >= handlers.size()) return -1;
    const int64_t value = command == RPluginHostCommand::ValueChanged ? arguments[0].GetNumber()
                                                                      : static_cast<int64_t>(command);
    if (const Handler& handler = handlers[command]) handler(*this, static_cast<int32_t>(value), arguments);
    return 0;
}

void RPluginHost::SetHandler(uint64_t command, Handler handler) {
    const RSynchronizerLock guard(static_cast<RPlugin*>(plugin)->GetLock());
    handlers[command].swap(handler);
}

void RPluginHost::ShowEffectEditorArea(void* area) {
    CallPlugin(RPluginCommand::ShowEditorArea, {area});
}

void RPluginHost::HideEffectEditorArea(void* area) {
    CallPlugin(RPluginCommand::HideEditorArea, {area});
}
