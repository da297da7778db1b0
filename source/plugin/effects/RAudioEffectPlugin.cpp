#include "plugin/effects/RAudioEffectPlugin.h"

#include "foundation/threads/RSynchronizerLock.h"

int32_t RAudioEffectPlugin::PrepareWithParameters(int32_t channels, double newSampleRate) {
    // The lock keeps blocks out until UpdateParameters, because the delay lines have no length before.
    const RSynchronizerLock guard(GetLock());
    const int32_t result = Prepare(channels, newSampleRate);
    UpdateParameters();
    ApplyParameterValues();
    return result;
}

void RAudioEffectPlugin::ProcessWithParameters(const RHostTime& time, const float* const* inputs,
                                               float* const* outputs, int32_t count) {
    UpdateIfPending();
    Process(time, inputs, outputs, count);
}

int64_t RAudioEffectPlugin::Dispatch(uint64_t command, RTaggedValueBlock& arguments) {
    switch (command) {
        case RPluginCommand::Prepare:
            return PrepareWithParameters(static_cast<int32_t>(arguments[0].GetNumber()),
                                         *arguments[1].GetPointer<const double>());
        case RPluginCommand::Process:
            ProcessWithParameters(
                *arguments[0].GetPointer<const RHostTime>(), arguments[1].GetPointer<const float* const>(),
                arguments[2].GetPointer<float* const>(), static_cast<int32_t>(arguments[3].GetNumber()));
            return 0;
        case RPluginCommand::IsSilent:
            return IsSilent();
        case RPluginCommand::GetLatency:
            return GetLatency();
        case RPluginCommand::Command104:
            OnCommand104(static_cast<int32_t>(arguments[0].GetNumber()));
            return 0;
        case RPluginCommand::GetTailSize:
            return GetTailSize();
        case RPluginCommand::RefreshDisplays:
            RefreshDisplays();
            return 0;
        case RPluginCommand::Command107:
            OnCommand107();
            return 0;
        default:
            return RPlugin::Dispatch(command, arguments);
    }
}
