#include <algorithm>
#include <cmath>

#include "foundation/threads/RSynchronizerLock.h"
#include "hosts/RHostCall.h"
#include "hosts/vst3/RAudioPluginVST3Adapter.h"
#include "hosts/vst3/RText.h"
#include "platform/RSystemThread.h"

// The controller part of the adapter: parameters for the host, and calls from the plug-in to the host.

namespace Vst3 {

// The component already has the state. If it was loaded on another thread, the host can only be told now that
// the latency has changed.
Result RAudioPluginVST3Adapter::setComponentState(IBStream*) {
    ReportPendingLatency();
    return kResultOk;
}

int32_t RAudioPluginVST3Adapter::getParameterCount() {
    return plugin.GetParameterCount() + 1 + static_cast<int32_t>(controllerCount);
}

Result RAudioPluginVST3Adapter::getParameterInfo(int32_t index, ParameterInfo* info) {
    if (!info || index < 0 || index >= getParameterCount()) return kInvalidArgument;
    return RHandleHostCall("RAudioPluginVST3Adapter::getParameterInfo", kResultFalse, [&] {
        *info = {};
        const int32_t controller = index - plugin.GetParameterCount() - 1;
        if (controller >= 0) {
            info->id = firstController + static_cast<uint32_t>(controller);
            info->flags = ParameterInfo::IsHidden;
            WriteText("Controller " + RString::FromInteger(controller + 1), info->title);
        } else if (controller == -1) {
            info->id = bypassParameter;
            info->flags = ParameterInfo::CanAutomate | ParameterInfo::IsBypass;
            info->stepCount = 1;
            WriteText("Bypass", info->title);
        } else {
            info->id = static_cast<uint32_t>(index);
            info->stepCount = plugin.GetParameterType(index) == RParameterType::Switch ? 1 : 0;
            info->defaultValue = bridge.GetDefault(index);
            WriteText(plugin.GetParameterID(index), info->title);
            info->flags = ParameterInfo::CanAutomate;
        }
        return kResultOk;
    });
}

Result RAudioPluginVST3Adapter::getParamStringByValue(uint32_t parameter, double value, char16_t* text) {
    if (!text) return kInvalidArgument;
    return RHandleHostCall("RAudioPluginVST3Adapter::getParamStringByValue", kResultFalse, [&] {
        if (IsPluginParameter(parameter))
            WriteText(plugin.GetParameterValueNameFrom01(static_cast<int32_t>(parameter), value), text);
        else if (parameter == bypassParameter)
            WriteText(value > 0.5 ? RString("On") : RString("Off"), text);
        else if (parameter - firstController < controllerCount)
            WriteText(RString::FromInteger(std::lround(std::clamp(value, 0.0, 1.0) * 127)), text);
        else
            return kResultFalse;
        return kResultOk;
    });
}

Result RAudioPluginVST3Adapter::getParamValueByString(uint32_t parameter, char16_t* text, double* value) {
    if (!text || !value) return kInvalidArgument;
    return RHandleHostCall("RAudioPluginVST3Adapter::getParamValueByString", kResultFalse, [&] {
        const RString typed = ReadText(text);
        if (IsPluginParameter(parameter)) {
            double read = 0;
            // If the text can't be understood, the host keeps the present value.
            if (!plugin.ReadValueText(static_cast<int32_t>(parameter), typed, read)) return kResultFalse;
            *value = std::clamp(read, 0.0, 1.0);
        } else if (parameter == bypassParameter) {
            *value = typed.EqualsNoCase("On") || typed.ToInteger() > 0;
        } else if (parameter - firstController < controllerCount) {
            *value = std::clamp(typed.ToDouble() / 127, 0.0, 1.0);
        } else {
            return kResultFalse;
        }
        return kResultOk;
    });
}

double RAudioPluginVST3Adapter::getParamNormalized(uint32_t parameter) {
    return RHandleHostCall("RAudioPluginVST3Adapter::getParamNormalized", 0.0, [&] {
        {
            const RSynchronizerLock guard(unprocessed.lock);
            const auto found = unprocessed.values.find(parameter);
            if (unprocessed.block == blockCount && found != unprocessed.values.end()) return found->second;
        }
        if (parameter == bypassParameter) return plugin.IsBypassed() ? 1.0 : 0.0;
        return IsPluginParameter(parameter) ? plugin.GetParameter(static_cast<int32_t>(parameter)) : 0.0;
    });
}

Result RAudioPluginVST3Adapter::setParamNormalized(uint32_t parameter, double value) {
    if (!std::isfinite(value)) return kInvalidArgument;
    return RHandleHostCall("RAudioPluginVST3Adapter::setParamNormalized", kResultFalse, [&] {
        if (parameter - firstController < controllerCount) return kResultOk;
        if (parameter != bypassParameter && !IsPluginParameter(parameter)) return kResultFalse;
        const RSynchronizerLock guard(unprocessed.lock);
        if (unprocessed.block != blockCount) unprocessed.values.clear();
        unprocessed.block = blockCount;
        unprocessed.values[parameter] = std::clamp(value, 0.0, 1.0);
        return kResultOk;
    });
}

// Applies the values that no block has brought yet. This ends as soon as another block begins, because its
// values are newer. The thread that saves can be preempted at any point, so each value is checked separately.
void RAudioPluginVST3Adapter::ApplyUnprocessed() {
    std::map<uint32_t, double> values;
    uint32_t startedBefore = 0;
    {
        const RSynchronizerLock guard(unprocessed.lock);
        startedBefore = startedBlockCount;
        if (unprocessed.block != blockCount) return;
        values.swap(unprocessed.values);
    }
    for (const auto& [parameter, value] : values) {
        const auto guard = bridge.HoldChanges();
        if (startedBlockCount != startedBefore) return;
        SetValue(parameter, value);
    }
}

void RAudioPluginVST3Adapter::ForgetUnprocessed() {
    const RSynchronizerLock guard(unprocessed.lock);
    unprocessed.values.clear();
}

Result RAudioPluginVST3Adapter::setComponentHandler(IComponentHandler* newHandler) {
    guiThread = RGetThreadId();
    handler = RInterfacePointer<IComponentHandler>(newHandler);
    return kResultOk;
}

Result RAudioPluginVST3Adapter::getMidiControllerAssignment(int32_t, int16_t, int16_t controller,
                                                            uint32_t* parameter) {
    if (!parameter || controller < 0 || controller >= static_cast<int32_t>(controllerCount))
        return kResultFalse;
    *parameter = firstController + static_cast<uint32_t>(controller);
    return kResultOk;
}

// --- Calls of the plug-in -------------------------------------------------------------------------------

void RAudioPluginVST3Adapter::SendAutomation(int32_t index, double value) {
    if (index >= 0 && index < plugin.GetParameterCount()) Report(static_cast<uint32_t>(index), value);
}

void RAudioPluginVST3Adapter::SendBypassAutomation(bool isOn) {
    Report(bypassParameter, isOn ? 1 : 0);
}

// The host only accepts edits on its GUI thread. Changes by other threads are sent with the next block.
void RAudioPluginVST3Adapter::Report(uint32_t parameter, double value) {
    const uint64_t thread = RGetThreadId();
    if (loadingThread == thread) return;
    if (thread != guiThread || thread == blockOwner) {
        outgoingValues.Push({parameter, value});
        return;
    }
    {
        const RSynchronizerLock guard(unprocessed.lock);
        unprocessed.values.erase(parameter);  // this value is newer
    }
    const RInterfacePointer<IComponentHandler> currentHandler = handler;  // the host may replace it meanwhile
    if (!currentHandler) return;
    edits.Send(parameter, [&] { currentHandler->performEdit(parameter, value); });
}

void RAudioPluginVST3Adapter::BeginHostEdit(uint32_t parameter) {
    if (IsPluginParameter(parameter)) isBeingEdited[parameter] = true;
    const RInterfacePointer<IComponentHandler> currentHandler = handler;
    if (currentHandler) currentHandler->beginEdit(parameter);
}

void RAudioPluginVST3Adapter::EndHostEdit(uint32_t parameter) {
    if (IsPluginParameter(parameter)) isBeingEdited[parameter] = false;
    const RInterfacePointer<IComponentHandler> currentHandler = handler;
    if (currentHandler) currentHandler->endEdit(parameter);
}

// Hosts without this interface can't be told.
void RAudioPluginVST3Adapter::ReportEdit() {
    const RInterfacePointer<IComponentHandler> currentHandler = handler;
    const auto extendedHandler = RInterfacePointer<IComponentHandler2>::Query(currentHandler.Get());
    if (extendedHandler) extendedHandler->setDirty(true);
}

void RAudioPluginVST3Adapter::GenerateMIDIEvent(int32_t frame, const std::array<uint8_t, 4>& message) {
    constexpr int32_t noId = -1;
    const auto channel = static_cast<int16_t>(message[0] & 0x0F);
    const auto pitch = static_cast<int16_t>(message[1]);
    const float velocity = static_cast<float>(message[2]) / 127;
    Event event{};
    event.frame = frame;
    switch (message[0] & 0xF0) {
        case 0x90:
            event.type = Event::NoteOn;
            event.noteOn = {channel, pitch, 0, velocity, 0, noId};
            break;
        case 0x80:
            event.type = Event::NoteOff;
            event.noteOff = {channel, pitch, velocity, noId, 0};
            break;
        default:
            return;
    }
    outgoingEvents.Push(event);
}

void RAudioPluginVST3Adapter::ReportLatency() {
    if (setupThread == RGetThreadId()) return;
    isLatencyUnreported = true;
    ReportPendingLatency();
}

void RAudioPluginVST3Adapter::ReportPendingLatency() {
    const uint64_t thread = RGetThreadId();
    if (thread != guiThread || thread == blockOwner || !isLatencyUnreported.exchange(false)) return;
    const RInterfacePointer<IComponentHandler> currentHandler = handler;
    if (currentHandler) currentHandler->restartComponent(IComponentHandler::LatencyChanged);
}

}  // namespace Vst3
