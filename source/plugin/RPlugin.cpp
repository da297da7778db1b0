/*
 * Carries out the commands that a host sends to a plug-in, and sends the plug-in's own commands
 * back. Dispatch unpacks the tagged arguments and picks the method; its 64-bit result holds a
 * number or a pointer, depending on the command. CallHost reaches a host only after SetHost has
 * stored one. Loading and randomizing hold the lock from GetLock until UpdateParameters has run,
 * so others who take that lock don't meet half-changed parameters.
 */
#include "plugin/RPlugin.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "foundation/RSynchronizerLock.h"

int64_t RPlugin::Dispatch(uint64_t command, RTaggedValueBlock& arguments) {
    switch (command) {
        case RPluginCommand::SetHost:
            return reinterpret_cast<int64_t>(
                SetHost(arguments[0].GetPointer<void>(),
                        reinterpret_cast<RPluginHostFunction>(arguments[1].GetNumber())));
        case RPluginCommand::Delete:
            // The lock is taken and released again before the delete, so no guard is left that
            // refers to a deleted plug-in.
            WaitForBlock();
            delete this;
            return 0;
        case RPluginCommand::GetDescription:
            return reinterpret_cast<int64_t>(&description);
        case RPluginCommand::ParameterChanged: {
            const auto index = static_cast<int32_t>(arguments[0].GetNumber());
            // A negative index becomes a huge number here, so the size check below catches it too.
            // Such an index is never looked up, but updates the parameters in any case.
            const auto parameter = static_cast<size_t>(index);
            ParameterChanged(index);
            if (parameter >= description.parameters.size() || description.parameters[parameter].needsUpdate)
                UpdateParameters();
            return 0;
        }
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

RPlugin* RPlugin::SetHost(void* newHost, RPluginHostFunction newHostFunction) {
    host = newHost;
    hostFunction = newHostFunction;
    return this;
}

// Returns -1 without a host, the same answer that Dispatch gives to an unknown command.
int64_t RPlugin::CallHost(uint64_t command, RTaggedValue value) {
    RTaggedValueBlock arguments{std::move(value)};
    return hostFunction ? hostFunction(host, command, &arguments, 0) : -1;
}

void RPlugin::ApplyParameterValues() {
    for (Parameter& parameter : description.parameters)
        parameter.appliedValue = parameter.GetValue();
}

void RPlugin::SaveParameters(RXMLItem& item) {
    for (const Parameter& parameter : description.parameters)
        parameter.Save(item);
    Store({true, &item});
}

void RPlugin::LoadParameters(RXMLItem& item) {
    const RSynchronizerLock guard(GetLock());
    for (Parameter& parameter : description.parameters)
        parameter.Load(item);
    // Store gets the same item as the parameters, with false for loading and true for saving. It
    // runs before the update, which can then rely on everything that was loaded.
    Store({false, &item});
    OnParametersLoaded();
    UpdateParameters();
    ApplyParameterValues();
}

// The search starts after the group's own entry, which would otherwise end it at once. For Group,
// Float, Float, Group, index 0 gives the first three; the last group reaches to the end. The index
// must be that of an existing parameter.
std::span<RPlugin::Parameter> RPlugin::GetGroup(int32_t groupIndex) const {
    const auto group = description.parameters.subspan(static_cast<size_t>(groupIndex));
    const auto end = std::find_if(group.begin() + 1, group.end(),
                                  [](const Parameter& next) { return next.type == Parameter::Group; });
    return {group.begin(), end};
}

// Leaves the numbers at the end of the identifiers out of the attribute names, so that settings
// saved from one group can be loaded into another that differs only in its number.
void RPlugin::SaveParameterGroup(int32_t groupIndex, RXMLItem& item) {
    for (const Parameter& parameter : GetGroup(groupIndex))
        parameter.Save(item, true);
}

void RPlugin::LoadParameterGroup(int32_t groupIndex, RXMLItem& item) {
    {
        const RSynchronizerLock guard(GetLock());
        for (Parameter& parameter : GetGroup(groupIndex))
            parameter.Load(item, true);
        OnParametersLoaded();
        UpdateParameters();
        ApplyParameterValues();
    }
    // Called after the block above has released its lock, so the host can answer with calls of its
    // own.
    CallHost(RPluginHostCommand::StatesChanged);
}

int32_t RPlugin::RandomizeParameters(double amount) {
    const RSynchronizerLock guard(GetLock());
    for (Parameter& parameter : description.parameters)
        parameter.Randomize(amount);
    // The tolerance is so small that only an amount of exactly 1 passes. Smaller changes leave the
    // special parameters alone.
    if (std::abs(amount - 1) < 1e-50) RandomizeSpecialParameters();
    UpdateParameters();
    return 0;
}
