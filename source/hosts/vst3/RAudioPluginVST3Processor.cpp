#include <algorithm>
#include <bit>

#include "hosts/RHostCall.h"
#include "hosts/vst3/RAudioPluginVST3Adapter.h"
#include "values/RRounding.h"

// The processor part of the adapter: setup, and processing of sound.

namespace Vst3 {

namespace {

int32_t CountSpeakers(Speakers speakers) {
    return std::popcount(speakers);
}

template <class Pointer>
RChannelTable<Pointer> MakeTable(const AudioBusBuffers* groups, int32_t groupCount) {
    constexpr int32_t stride = RAudioPlugin::groupStride;
    RChannelTable<Pointer> table{};
    for (int32_t group = 0; groups && group < std::min(groupCount, RAudioPlugin::maximalGroupCount); ++group)
        if (groups[group].channels)
            std::copy_n(groups[group].channels, std::clamp(groups[group].numChannels, 0, stride),
                        table.begin() + group * stride);
    return table;
}

}  // namespace

Result RAudioPluginVST3Adapter::setBusArrangements(Speakers* inputs, int32_t inputCount, Speakers* outputs,
                                                   int32_t outputCount) {
    if ((!inputs && inputCount > 0) || (!outputs && outputCount > 0)) return kInvalidArgument;
    return RHandleHostCall("RAudioPluginVST3Adapter::setBusArrangements", kResultFalse, [&] {
        const MarkedThread marked(setupThread);
        const bool acceptsInputs = Arrange(buses[Audio][Input], inputs, inputCount);
        const bool acceptsOutputs = Arrange(buses[Audio][Output], outputs, outputCount);
        plugin.SetChannelCounts(CountChannels(buses[Audio][Input]), CountChannels(buses[Audio][Output]));
        return acceptsInputs && acceptsOutputs ? kResultOk : kResultFalse;
    });
}

// Sets the speakers of the buses. If the host wants more speakers than a group of the plug-in has, the bus
// gets those of a group. Returns false if anything differs from what was requested. The host then asks for
// the arrangement of each bus.
bool RAudioPluginVST3Adapter::Arrange(std::vector<Bus>& group, const Speakers* requested,
                                      int32_t requestedCount) const {
    const int32_t groupChannels = plugin.GetGroupChannels();
    bool isAccepted = true;
    for (int32_t i = 0; i < requestedCount; ++i) {
        const bool fits = CountSpeakers(requested[i]) <= groupChannels;
        if (i < static_cast<int32_t>(group.size()))
            group[static_cast<size_t>(i)].speakers =
                fits ? requested[i] : (groupChannels == 2 ? stereo : eightChannelMusic);
        else if (requested[i] != 0)
            isAccepted = false;
        isAccepted &= fits;
    }
    return isAccepted;
}

// A side-chain doesn't count: on a mono track, it may be in stereo. If the plug-in processed that in stereo,
// the host would only get the left half of the echoes.
int32_t RAudioPluginVST3Adapter::CountChannels(const std::vector<Bus>& group) {
    int32_t count = group.empty() ? 0 : 1;
    for (const Bus& bus : group)
        if (bus.type == BusInfo::Main) count = std::max(count, CountSpeakers(bus.speakers));
    return count;
}

Result RAudioPluginVST3Adapter::getBusArrangement(int32_t direction, int32_t index, Speakers* speakers) {
    const Bus* const bus = FindBus(Audio, direction, index);
    if (!bus || !speakers) return kInvalidArgument;
    *speakers = bus->speakers;
    return kResultOk;
}

uint32_t RAudioPluginVST3Adapter::getLatencySamples() {
    return RHandleHostCall("RAudioPluginVST3Adapter::getLatencySamples", uint32_t{0},
                           [&] { return static_cast<uint32_t>(plugin.GetHostLatency()); });
}

uint32_t RAudioPluginVST3Adapter::getTailSamples() {
    return RHandleHostCall("RAudioPluginVST3Adapter::getTailSamples", infiniteTail, [&] {
        const int32_t tail = plugin.GetHostTailSize();
        return tail < 0 ? infiniteTail : static_cast<uint32_t>(tail);
    });
}

Result RAudioPluginVST3Adapter::setupProcessing(ProcessSetup* setup) {
    if (!setup) return kInvalidArgument;
    RHandleHostCall("RAudioPluginVST3Adapter::setupProcessing", [&] {
        const MarkedThread marked(setupThread);
        plugin.SetRendering(setup->mode == ProcessSetup::Offline);
        bridge.SetSampleRate(RRoundHalfUp(setup->sampleRate));
    });
    return canProcessSampleSize(setup->sampleSize);
}

// Hosts also call this on the audio thread.
Result RAudioPluginVST3Adapter::setProcessing(uint8_t state) {
    const bool wasProcessing = isProcessing.exchange(state);
    if (state && !wasProcessing) bridge.Restart();
    return kResultOk;
}

Result RAudioPluginVST3Adapter::process(ProcessData* data) {
    if (!data) return kInvalidArgument;
    const bool isRefused = data->numSamples > 0 && data->sampleSize != Bits32;
    RHandleHostCall("RAudioPluginVST3Adapter::process", [&] {
        const RBlockTryLock lock(blockOwner);
        const bool hasSound = lock && data->numSamples > 0 && !isRefused;
        ++startedBlockCount;
        // Parameters come first, because hosts also send them with blocks without sound.
        if (data->inputParameterChanges) ApplyParameterChanges(*data->inputParameterChanges, hasSound);
        ++blockCount;
        if (!lock || isRefused) return ClearUnwrittenOutputs(*data, {});
        if (hasSound) {
            if (data->processContext) ReadTime(*data->processContext);
            if (data->inputEvents) ReadEvents(*data->inputEvents);
            ProcessSound(*data);
        }
        SendOutgoing(*data);
    });
    return isRefused ? kInvalidArgument : kResultOk;
}

void RAudioPluginVST3Adapter::ApplyParameterChanges(IParameterChanges& changes, bool hasSound) {
    const int32_t count = changes.getParameterCount();
    for (int32_t i = 0; i < count; ++i) {
        IParamValueQueue* const values = changes.getParameterData(i);
        if (!values) continue;
        const int32_t pointCount = values->getPointCount();
        for (int32_t point = hasSound ? 0 : std::max(pointCount - 1, 0); point < pointCount; ++point) {
            int32_t frame = 0;
            double value = 0;
            if (values->getPoint(point, &frame, &value) == kResultOk)
                ApplyParameterChange(values->getParameterId(), value,
                                     hasSound ? std::max(frame, 0) : RHostBridge::immediately);
        }
    }
}

// Called on the audio thread, because MIDI controllers are among the parameters. Each of them is one
// parameter for all channels.
void RAudioPluginVST3Adapter::ApplyParameterChange(uint32_t parameter, double value, int32_t frame) {
    constexpr uint32_t pitchBend = 129;
    const uint32_t controller = parameter - firstController;
    if (controller >= controllerCount) return SetValue(parameter, value, frame);
    constexpr int32_t channel = RMIDIProcessorBase::anyChannel;
    const double position = plugin.GetSong().GetPosition(frame);
    if (controller == pitchBend)
        plugin.ProcessPitchBend(frame, position, channel, value * 2 - 1);
    else
        plugin.ProcessMIDIController(frame, position, channel, static_cast<uint8_t>(controller), value);
}

void RAudioPluginVST3Adapter::SetValue(uint32_t parameter, double value, int32_t frame) {
    if (parameter == bypassParameter)
        bridge.SetParameter(RHostBridge::bypass, value, frame);
    else if (IsPluginParameter(parameter) && !isBeingEdited[parameter])
        bridge.SetParameter(static_cast<int32_t>(parameter), value, frame);
}

void RAudioPluginVST3Adapter::ReadTime(const ProcessContext& context) {
    const auto pick = [&](uint32_t state, auto value) {
        return context.state & state ? value : decltype(value)(-1);
    };
    bridge.FollowSong(
        {.tempo = pick(ProcessContext::HasTempo, context.tempo),
         .position = pick(ProcessContext::HasPosition, context.position),
         .barStart = pick(ProcessContext::HasBarStart, context.barStart),
         .signatureNumerator = pick(ProcessContext::HasSignature, context.signatureNumerator),
         .signatureDenominator = pick(ProcessContext::HasSignature, context.signatureDenominator)},
        pick(ProcessContext::IsCycling, context.cycleStart),
        pick(ProcessContext::IsCycling, context.cycleEnd), context.state & ProcessContext::IsPlaying);
}

void RAudioPluginVST3Adapter::ReadEvents(IEventList& events) {
    const int32_t count = events.getEventCount();
    for (int32_t i = 0; i < count; ++i) {
        Event event{};
        if (events.getEvent(i, &event) != kResultOk) continue;
        switch (event.type) {
            case Event::NoteOn:
                PlayNote(event.frame, event.noteOn.channel, event.noteOn.pitch, event.noteOn.velocity, true);
                break;
            case Event::NoteOff:
                PlayNote(event.frame, event.noteOff.channel, event.noteOff.pitch, event.noteOff.velocity,
                         false);
                break;
            case Event::Data:
                if (event.data.bytes && event.data.size > 0) {
                    uint8_t message[4] = {};
                    std::copy_n(event.data.bytes, std::min(event.data.size, 3u), message);
                    plugin.ProcessMIDIEvent(event.frame, message);
                }
                break;
            default:
                break;
        }
    }
}

void RAudioPluginVST3Adapter::PlayNote(int32_t frame, int32_t channel, int32_t key, float velocity,
                                       bool isOn) {
    if (channel < 0 || channel > 15 || key < 0 || key > 127) return;
    plugin.ProcessNotePerform({.frame = frame,
                               .channel = static_cast<uint8_t>(channel),
                               .key = static_cast<uint8_t>(key),
                               .velocity = velocity,
                               .isOn = isOn});
}

void RAudioPluginVST3Adapter::ProcessSound(const ProcessData& data) {
    const auto inputs =
        MakeTable<const float*>(data.inputs, std::min(data.numInputs, bridge.GetInputGroupCount()));
    const auto outputs =
        MakeTable<float*>(data.outputs, std::min(data.numOutputs, bridge.GetOutputGroupCount()));
    plugin.ProcessHostBuffers(inputs.data(), outputs.data(), data.numSamples, true);
    ClearUnwrittenOutputs(data, outputs);
}

// Clears all output channels that weren't written. Hosts provide more buses and channels than agreed, and
// play whatever is in them.
void RAudioPluginVST3Adapter::ClearUnwrittenOutputs(const ProcessData& data,
                                                    std::span<float* const> written) {
    const auto floatCount = int64_t{data.numSamples} * (data.sampleSize == Bits64 ? 2 : 1);
    for (int32_t bus = 0; data.outputs && bus < data.numOutputs; ++bus) {
        AudioBusBuffers& output = data.outputs[bus];
        output.silenceFlags = 0;
        for (int32_t channel = 0; output.channels && channel < output.numChannels; ++channel) {
            float* const samples = output.channels[channel];
            if (samples && std::find(written.begin(), written.end(), samples) == written.end())
                std::fill_n(samples, floatCount, 0.0f);
        }
    }
}

void RAudioPluginVST3Adapter::SendOutgoing(const ProcessData& data) {
    if (data.outputParameterChanges) {
        for (const auto& [parameter, value] : outgoingValues.Take()) {
            int32_t index = 0;
            IParamValueQueue* const values =
                data.outputParameterChanges->addParameterData(&parameter, &index);
            if (values) values->addPoint(0, value, &index);
        }
    }
    if (data.outputEvents && data.numSamples > 0)
        for (Event& event : outgoingEvents.Take())
            data.outputEvents->addEvent(&event);
}

}  // namespace Vst3
