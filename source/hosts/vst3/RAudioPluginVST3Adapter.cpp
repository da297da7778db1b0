#include "hosts/vst3/RAudioPluginVST3Adapter.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <string>
#include <utility>

#include "foundation/threads/RSynchronizerLock.h"
#include "hosts/RHostCall.h"
#include "platform/RSystemThread.h"
#include "values/RRounding.h"

namespace Vst3 {

namespace {

constexpr int32_t textLength = 127;  // of a Text, without its final 0

void WriteText(const RString& text, char16_t* target) {
    const std::u16string wide = text.SubString(0, textLength).ToWide();
    std::copy_n(wide.c_str(), wide.size() + 1, target);
}

RString ReadText(const char16_t* text) {
    const char16_t* const end = std::find(text, text + textLength, u'\0');
    return RString::FromWideText(std::u16string_view(text, end));
}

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

// Marks the present thread for a scope.
class RAudioPluginVST3Adapter::MarkedThread {
public:
    explicit MarkedThread(ThreadMark& marked) : mark(marked), before(marked.exchange(RGetThreadId())) {}
    ~MarkedThread() { mark = before; }
    MarkedThread(const MarkedThread&) = delete;
    MarkedThread& operator=(const MarkedThread&) = delete;

private:
    ThreadMark& mark;
    const uint64_t before;
};

RAudioPluginVST3Adapter::RAudioPluginVST3Adapter(std::unique_ptr<RAudioPlugin> carried)
    : isInUsersHand(static_cast<size_t>(carried->GetParameterCount())),
      plugin(*carried),
      bridge(std::move(carried)) {}

Result RAudioPluginVST3Adapter::queryInterface(const Identifier* interfaceId, void** object) {
    if (!interfaceId || !object) return kInvalidArgument;
    const std::pair<Identifier, void*> interfaces[] = {
        {FUnknown::id, static_cast<IComponent*>(this)},
        {IPluginBase::id, static_cast<IComponent*>(this)},
        {IComponent::id, static_cast<IComponent*>(this)},
        {IAudioProcessor::id, static_cast<IAudioProcessor*>(this)},
        {IEditController::id, static_cast<IEditController*>(this)},
        {IMidiMapping::id, static_cast<IMidiMapping*>(this)},
        {IConnectionPoint::id, static_cast<IConnectionPoint*>(this)},
    };
    *object = nullptr;
    for (const auto& [id, pointer] : interfaces)
        if (id == *interfaceId) *object = pointer;
    if (!*object) return kNoInterface;
    addRef();
    return kResultOk;
}

uint32_t RAudioPluginVST3Adapter::release() {
    const uint32_t left = --referenceCount;
    if (left == 0) RAnswerHost("RAudioPluginVST3Adapter::~RAudioPluginVST3Adapter", [&] { delete this; });
    return left;
}

// --- Component ------------------------------------------------------------------------------------------

Result RAudioPluginVST3Adapter::initialize(FUnknown*) {
    if (isInitialized.exchange(true)) return kResultOk;
    RAnswerHost("RAudioPluginVST3Adapter::initialize", [&] {
        const MarkedThread marked(settingUp);
        guiThread = RGetThreadId();
        plugin.SetHostAdapter(this, "VST3");
        SetupBuses();
        plugin.SetChannelCounts(CountChannels(buses[Audio][Input]), CountChannels(buses[Audio][Output]));
        bridge.SetSampleRate(44100);
    });
    return kResultOk;
}

// The view may be open still, and the host's window around it.
Result RAudioPluginVST3Adapter::terminate() {
    RAnswerHost("RAudioPluginVST3Adapter::terminate", [&] {
        attachedView = nullptr;
        bridge.GetEditor().Close();
    });
    for (auto& media : buses)
        for (auto& direction : media)
            direction.clear();
    handler = {};
    isInitialized = false;
    return kResultOk;
}

void RAudioPluginVST3Adapter::SetupBuses() {
    const int32_t inputs = bridge.GetInputGroupCount();
    if (inputs == 1 || inputs == 2) buses[Audio][Input].push_back({.name = "Stereo In"});
    if (inputs == 2)
        buses[Audio][Input].push_back({.name = "Sidechain", .type = BusInfo::Auxiliary, .flags = 0});

    const int32_t outputs = bridge.GetOutputGroupCount();
    if (outputs == 1) buses[Audio][Output].push_back({.name = "Stereo Out"});
    for (int32_t group = 1; outputs > 1 && group <= outputs; ++group)
        buses[Audio][Output].push_back({.name = "Stereo Out " + RString::FromInteger(group)});

    if (plugin.ReceivesMIDI()) buses[Events][Input].push_back({.name = "Midi In"});
    if (plugin.SendsMIDI()) buses[Events][Output].push_back({.name = "Midi Out"});
}

RAudioPluginVST3Adapter::Bus* RAudioPluginVST3Adapter::FindBus(int32_t media, int32_t direction,
                                                               int32_t index) {
    if (index < 0 || index >= getBusCount(media, direction)) return nullptr;
    return &buses[media][direction][static_cast<size_t>(index)];
}

int32_t RAudioPluginVST3Adapter::getBusCount(int32_t media, int32_t direction) {
    if (media < Audio || media > Events || direction < Input || direction > Output) return 0;
    return static_cast<int32_t>(buses[media][direction].size());
}

Result RAudioPluginVST3Adapter::getBusInfo(int32_t media, int32_t direction, int32_t index, BusInfo* info) {
    constexpr int32_t midiChannels = 16;
    const Bus* const bus = FindBus(media, direction, index);
    if (!bus || !info) return kInvalidArgument;
    info->media = media;
    info->direction = direction;
    info->channelCount = media == Events ? midiChannels : CountSpeakers(bus->speakers);
    WriteText(bus->name, info->name);
    info->type = bus->type;
    info->flags = bus->flags;
    return kResultOk;
}

// Each block says by its pointers which buses are in use.
Result RAudioPluginVST3Adapter::activateBus(int32_t media, int32_t direction, int32_t index, uint8_t) {
    return FindBus(media, direction, index) ? kResultOk : kInvalidArgument;
}

// Everything is prepared as soon as the host tells of it, since some process without activating.
Result RAudioPluginVST3Adapter::setActive(uint8_t state) {
    if (state) bridge.BeginAnew();
    return kResultOk;
}

Result RAudioPluginVST3Adapter::getState(IBStream* stream) {
    if (!stream) return kInvalidArgument;
    return RAnswerHost("RAudioPluginVST3Adapter::getState", kResultFalse, [&] {
        ApplyUnprocessed();
        const RSharedBuffer state = bridge.SaveState();
        if (!state) return kResultFalse;
        auto* const bytes = const_cast<char*>(state->data());
        const auto size = static_cast<int32_t>(state->size());
        int32_t done = 0;
        while (done < size) {
            int32_t written = 0;
            const Result answer = stream->write(bytes + done, size - done, &written);
            if (answer != kResultOk) return answer;
            if (written <= 0) break;  // some hosts don't say how much it was
            done += written;
        }
        return kResultOk;
    });
}

// Hosts give streams that begin in their middle, don't know their size, fail where they don't, or hand out a
// little at a time. So it is read on until nothing comes.
Result RAudioPluginVST3Adapter::setState(IBStream* stream) {
    if (!stream) return kInvalidArgument;
    return RAnswerHost("RAudioPluginVST3Adapter::setState", kResultFalse, [&] {
        constexpr size_t maximalSize = 256 << 20;
        std::string bytes;
        while (bytes.size() < maximalSize) {
            char piece[1024];
            int32_t size = 0;
            stream->read(piece, sizeof piece, &size);
            if (size <= 0) break;
            bytes.append(piece, std::min(static_cast<size_t>(size), sizeof piece));
        }
        ForgetUnprocessed();
        const MarkedThread marked(loading);
        return bridge.LoadState(bytes.data(), static_cast<int32_t>(bytes.size())) ? kResultOk : kResultFalse;
    });
}

// --- Processor ------------------------------------------------------------------------------------------

Result RAudioPluginVST3Adapter::setBusArrangements(Speakers* inputs, int32_t inputCount, Speakers* outputs,
                                                   int32_t outputCount) {
    if ((!inputs && inputCount > 0) || (!outputs && outputCount > 0)) return kInvalidArgument;
    return RAnswerHost("RAudioPluginVST3Adapter::setBusArrangements", kResultFalse, [&] {
        const MarkedThread marked(settingUp);
        const bool takesInputs = Arrange(buses[Audio][Input], inputs, inputCount);
        const bool takesOutputs = Arrange(buses[Audio][Output], outputs, outputCount);
        plugin.SetChannelCounts(CountChannels(buses[Audio][Input]), CountChannels(buses[Audio][Output]));
        return takesInputs && takesOutputs ? kResultOk : kResultFalse;
    });
}

// Buses that get more speakers than a group of the plug-in has fall back to as many as it has. False when
// anything is not as it was wanted: then the host asks each bus what it has become.
bool RAudioPluginVST3Adapter::Arrange(std::vector<Bus>& group, const Speakers* wanted,
                                      int32_t wantedCount) const {
    const int32_t groupChannels = plugin.GetGroupChannels();
    bool isAsWanted = true;
    for (int32_t i = 0; i < wantedCount; ++i) {
        const bool fits = CountSpeakers(wanted[i]) <= groupChannels;
        if (i < static_cast<int32_t>(group.size()))
            group[static_cast<size_t>(i)].speakers =
                fits ? wanted[i] : (groupChannels == 2 ? stereo : eightChannelMusic);
        else if (wanted[i] != 0)
            isAsWanted = false;
        isAsWanted &= fits;
    }
    return isAsWanted;
}

// All buses of a direction are processed as the widest one.
int32_t RAudioPluginVST3Adapter::CountChannels(const std::vector<Bus>& group) {
    int32_t count = group.empty() ? 0 : 1;
    for (const Bus& bus : group)
        count = std::max(count, CountSpeakers(bus.speakers));
    return count;
}

Result RAudioPluginVST3Adapter::getBusArrangement(int32_t direction, int32_t index, Speakers* speakers) {
    const Bus* const bus = FindBus(Audio, direction, index);
    if (!bus || !speakers) return kInvalidArgument;
    *speakers = bus->speakers;
    return kResultOk;
}

uint32_t RAudioPluginVST3Adapter::getLatencySamples() {
    return RAnswerHost("RAudioPluginVST3Adapter::getLatencySamples", uint32_t{0},
                       [&] { return static_cast<uint32_t>(plugin.GetHostLatency()); });
}

uint32_t RAudioPluginVST3Adapter::getTailSamples() {
    return RAnswerHost("RAudioPluginVST3Adapter::getTailSamples", endlessTail, [&] {
        const int32_t tail = plugin.GetHostTailSize();
        return tail < 0 ? endlessTail : static_cast<uint32_t>(tail);
    });
}

Result RAudioPluginVST3Adapter::setupProcessing(ProcessSetup* setup) {
    if (!setup) return kInvalidArgument;
    RAnswerHost("RAudioPluginVST3Adapter::setupProcessing", [&] {
        const MarkedThread marked(settingUp);
        bridge.SetSampleRate(RRoundHalfUp(setup->sampleRate));
        bridge.SetRendering(setup->mode == ProcessSetup::Offline);
    });
    return canProcessSampleSize(setup->sampleSize);
}

// Hosts call this on the audio thread, too.
Result RAudioPluginVST3Adapter::setProcessing(uint8_t state) {
    const bool wasProcessing = isProcessing.exchange(state);
    if (state && !wasProcessing) bridge.BeginAnew();
    return kResultOk;
}

Result RAudioPluginVST3Adapter::process(ProcessData* data) {
    if (!data) return kInvalidArgument;
    RAnswerHost("RAudioPluginVST3Adapter::process", [&] {
        const MarkedThread marked(processing);
        ++begunBlockCount;
        // Parameters first: hosts send them with blocks without sound, too.
        if (data->inputParameterChanges)
            ApplyParameterChanges(*data->inputParameterChanges, data->numSamples > 0);
        ++blockCount;
        if (data->numSamples > 0) {
            if (data->processContext) ReadTime(*data->processContext);
            if (data->inputEvents) ReadEvents(*data->inputEvents);
            ProcessSound(*data);
        }
        SendWaiting(*data);
    });
    return kResultOk;
}

void RAudioPluginVST3Adapter::ApplyParameterChanges(IParameterChanges& changes, bool isSoundComing) {
    const int32_t count = changes.getParameterCount();
    for (int32_t i = 0; i < count; ++i) {
        IParamValueQueue* const values = changes.getParameterData(i);
        if (!values) continue;
        const int32_t pointCount = values->getPointCount();
        for (int32_t point = isSoundComing ? 0 : pointCount - 1; point < pointCount; ++point) {
            int32_t frame = 0;
            double value = 0;
            if (values->getPoint(point, &frame, &value) == kResultOk)
                ApplyParameterChange(values->getParameterId(), value, isSoundComing ? frame : 0);
        }
    }
}

// On the audio thread, since controllers are MIDI.
void RAudioPluginVST3Adapter::ApplyParameterChange(uint32_t parameter, double value, int32_t frame) {
    constexpr uint32_t pitchBend = 129;
    const uint32_t controller = parameter - firstController;
    if (controller >= controllerCount) return SetValue(parameter, value, frame);
    const double position = plugin.GetSong().GetPosition(frame);
    if (controller == pitchBend)
        plugin.ProcessPitchBend(frame, position, 0, value * 2 - 1);
    else
        plugin.ProcessMIDIController(frame, position, 0, static_cast<uint8_t>(controller), value);
}

void RAudioPluginVST3Adapter::SetValue(uint32_t parameter, double value, int32_t frame) {
    if (parameter == bypassParameter)
        bridge.SetParameter(RHostBridge::bypass, value);
    else if (IsPluginParameter(parameter) && !isInUsersHand[parameter])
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
    SilenceRest(data, outputs);
}

// Hosts give more buses and channels than were agreed, and play what they find in them.
void RAudioPluginVST3Adapter::SilenceRest(const ProcessData& data, std::span<float* const> written) {
    for (int32_t bus = 0; data.outputs && bus < data.numOutputs; ++bus) {
        AudioBusBuffers& output = data.outputs[bus];
        output.silenceFlags = 0;
        for (int32_t channel = 0; output.channels && channel < output.numChannels; ++channel) {
            float* const samples = output.channels[channel];
            if (samples && std::find(written.begin(), written.end(), samples) == written.end())
                std::fill_n(samples, data.numSamples, 0.0f);
        }
    }
}

void RAudioPluginVST3Adapter::SendWaiting(const ProcessData& data) {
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

// --- Controller -----------------------------------------------------------------------------------------

// The component has the state already. Where another thread loaded it, only now the host can be told of what
// that changed.
Result RAudioPluginVST3Adapter::setComponentState(IBStream*) {
    TellLatency();
    return kResultOk;
}

int32_t RAudioPluginVST3Adapter::getParameterCount() {
    return plugin.GetParameterCount() + 1 + static_cast<int32_t>(controllerCount);
}

Result RAudioPluginVST3Adapter::getParameterInfo(int32_t index, ParameterInfo* info) {
    if (!info || index < 0 || index >= getParameterCount()) return kInvalidArgument;
    return RAnswerHost("RAudioPluginVST3Adapter::getParameterInfo", kResultFalse, [&] {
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
    return RAnswerHost("RAudioPluginVST3Adapter::getParamStringByValue", kResultFalse, [&] {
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
    return RAnswerHost("RAudioPluginVST3Adapter::getParamValueByString", kResultFalse, [&] {
        const RString typed = ReadText(text);
        if (IsPluginParameter(parameter)) {
            double read = 0;
            // A text without a meaning: the host keeps the value that it has.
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
    return RAnswerHost("RAudioPluginVST3Adapter::getParamNormalized", 0.0, [&] {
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
    return RAnswerHost("RAudioPluginVST3Adapter::setParamNormalized", kResultFalse, [&] {
        if (parameter - firstController < controllerCount) return kResultOk;
        if (parameter != bypassParameter && !IsPluginParameter(parameter)) return kResultFalse;
        const RSynchronizerLock guard(unprocessed.lock);
        if (unprocessed.block != blockCount) unprocessed.values.clear();
        unprocessed.block = blockCount;
        unprocessed.values[parameter] = std::clamp(value, 0.0, 1.0);
        return kResultOk;
    });
}

// From the next block on, what that brings is newer: the thread that saves may be held up at any place.
void RAudioPluginVST3Adapter::ApplyUnprocessed() {
    std::map<uint32_t, double> values;
    uint32_t begun = 0;
    {
        const RSynchronizerLock guard(unprocessed.lock);
        begun = begunBlockCount;
        if (unprocessed.block != blockCount) return;
        values.swap(unprocessed.values);
    }
    for (const auto& [parameter, value] : values) {
        const auto guard = bridge.HoldChanges();
        if (begunBlockCount != begun) return;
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

// The host takes edits on its GUI thread only; from all others they go with the next block.
void RAudioPluginVST3Adapter::Report(uint32_t parameter, double value) {
    const uint64_t thread = RGetThreadId();
    if (loading == thread) return;
    if (thread != guiThread || processing == thread) {
        outgoingValues.Push({parameter, value});
        return;
    }
    {
        const RSynchronizerLock guard(unprocessed.lock);
        unprocessed.values.erase(parameter);  // this value is newer
    }
    const RInterfacePointer<IComponentHandler> called = handler;  // the host may replace it meanwhile
    if (!called) return;
    edits.Send(parameter, [&] { called->performEdit(parameter, value); });
}

void RAudioPluginVST3Adapter::BeginHostEdit(uint32_t parameter) {
    if (IsPluginParameter(parameter)) isInUsersHand[parameter] = true;
    const RInterfacePointer<IComponentHandler> called = handler;
    if (called) called->beginEdit(parameter);
}

void RAudioPluginVST3Adapter::EndHostEdit(uint32_t parameter) {
    if (IsPluginParameter(parameter)) isInUsersHand[parameter] = false;
    const RInterfacePointer<IComponentHandler> called = handler;
    if (called) called->endEdit(parameter);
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
    if (settingUp == RGetThreadId()) return;
    isLatencyUntold = true;
    TellLatency();
}

void RAudioPluginVST3Adapter::TellLatency() {
    if (RGetThreadId() != guiThread || !isLatencyUntold.exchange(false)) return;
    const RInterfacePointer<IComponentHandler> called = handler;
    if (called) called->restartComponent(IComponentHandler::LatencyChanged);
}

}  // namespace Vst3
