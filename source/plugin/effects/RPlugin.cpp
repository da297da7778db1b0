#include "plugin/effects/RPlugin.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <utility>

#include "foundation/threads/RSynchronizerLock.h"
#include "plugin/parameters/RAutomationAdapter.h"

int32_t RPluginDescription::GetIndex(const RPluginParameter& parameter) const {
    const auto found = std::find(parameters.begin(), parameters.end(), &parameter);
    return found == parameters.end() ? -1 : static_cast<int32_t>(found - parameters.begin());
}

RPluginParameter* RPluginDescription::Find(const RString& id) const {
    const auto found = std::ranges::find(parameters, id, &RPluginParameter::id);
    return found == parameters.end() ? nullptr : *found;
}

std::vector<RPluginParameter*> RPluginDescription::GetGroup(const RPluginParameter& group) const {
    std::vector<RPluginParameter*> members;
    std::copy_if(parameters.begin(), parameters.end(), std::back_inserter(members),
                 [&](const RPluginParameter* parameter) { return parameter->GetGroup() == group.name; });
    return members;
}

std::vector<RPluginParameter*> RPluginDescription::GetDisplayOrder() const {
    std::vector<RPluginParameter*> shown;
    for (RPluginParameter* const parameter : parameters) {
        const auto last = std::find_if(shown.rbegin(), shown.rend(), [&](const RPluginParameter* other) {
            return other->GetGroup() == parameter->GetGroup();
        });
        shown.insert(last == shown.rend() ? shown.end() : last.base(), parameter);
    }
    return shown;
}

int64_t RPlugin::Dispatch(uint64_t command, RTaggedValueBlock& arguments) {
    switch (command) {
        case RPluginCommand::SetHost:
            return reinterpret_cast<int64_t>(
                SetHost(arguments[0].GetPointer<void>(),
                        reinterpret_cast<RPluginHostFunction>(arguments[1].GetNumber())));
        case RPluginCommand::Delete:
            WaitForBlock();
            delete this;
            return 0;
        case RPluginCommand::GetDescription:
            return reinterpret_cast<int64_t>(&description);
        case RPluginCommand::ParameterChanged:
            RequestUpdate(static_cast<int32_t>(arguments[0].GetNumber()));
            return 0;
        case RPluginCommand::ShowEditorArea:
            CustomizeEditor(arguments[0].GetPointer<void>());
            return 0;
        case RPluginCommand::HideEditorArea:
            OnHostCommand6(arguments[0].GetPointer<void>());
            return 0;
        case RPluginCommand::SaveParameters:
            SaveParameters(*arguments[0].GetPointer<RXMLItem>());
            return 0;
        case RPluginCommand::LoadParameters:
            LoadParameters(*arguments[0].GetPointer<RXMLItem>());
            return 0;
        case RPluginCommand::RandomizeParameters:
            return RandomizeParameters(*arguments[0].GetPointer<const double>());
        case RPluginCommand::HostCommand3:
            OnHostCommand3();
            return 0;
        case RPluginCommand::HostCommand13:
            OnHostCommand13();
            return 0;
        case RPluginCommand::HostCommand14:
            return OnHostCommand14(arguments[0].GetNumber());
        case RPluginCommand::HostCommand20:
            return OnHostCommand20(arguments[0].GetNumber(), arguments[1].GetNumber());
        default:
            return -1;
    }
}

void RPlugin::WaitForBlock() const {
    const RSynchronizerLock guard(GetLock());
}

bool RPlugin::NeedsUpdate(int32_t index) const noexcept {
    const auto parameter = static_cast<size_t>(index);
    return parameter >= description.parameters.size() || description.parameters[parameter]->sound.needsUpdate;
}

void RPlugin::RequestUpdate(int32_t index) {
    ParameterChanged(index);
    if (NeedsUpdate(index)) isUpdatePending.store(true, std::memory_order_release);
}

RPlugin* RPlugin::SetHost(void* newHost, RPluginHostFunction newHostFunction) {
    host = newHost;
    hostFunction = newHostFunction;
    return this;
}

int64_t RPlugin::CallHost(uint64_t command, RTaggedValue value) {
    RTaggedValueBlock arguments{std::move(value)};
    return hostFunction ? hostFunction(host, command, &arguments, 0) : -1;
}

void RPlugin::ApplyParameterValues() {
    for (Parameter* const parameter : description.parameters)
        parameter->value.SkipRamp();
}

void RPlugin::SaveParameters(RXMLItem& item) {
    for (const Parameter* const parameter : description.parameters)
        parameter->Save(item);
    Store(RStoreContext::Save(item));
}

void RPlugin::LoadParameters(RXMLItem& item) {
    const RSynchronizerLock guard(GetLock());
    for (Parameter* const parameter : description.parameters)
        parameter->Load(item);
    Store(RStoreContext::Load(item));
    OnParametersLoaded();
    UpdateParameters();
    ApplyParameterValues();
}

std::vector<std::unique_ptr<RAutomationAdapter>> RPlugin::MakeSpecialParameters() {
    return {};
}

void RPlugin::SaveParameterGroup(const Parameter& group, RXMLItem& item) {
    for (const Parameter* const parameter : description.GetGroup(group))
        parameter->Save(item, true);
}

void RPlugin::LoadParameterGroup(const Parameter& group, RXMLItem& item) {
    {
        const RSynchronizerLock guard(GetLock());
        for (Parameter* const parameter : description.GetGroup(group))
            parameter->Load(item, true);
        OnParametersLoaded();
        UpdateParameters();
        ApplyParameterValues();
    }
    CallHost(RPluginHostCommand::StatesChanged);
}

int32_t RPlugin::RandomizeParameters(double amount) {
    const RSynchronizerLock guard(GetLock());
    for (Parameter* const parameter : description.parameters)
        parameter->Randomize(amount);
    if (std::abs(amount - 1) < 1e-50) RandomizeSpecialParameters();
    UpdateParameters();
    return 0;
}
