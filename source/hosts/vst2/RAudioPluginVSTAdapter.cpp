#include "hosts/vst2/RAudioPluginVSTAdapter.h"

#include <algorithm>
#include <cstring>
#include <new>
#include <string>
#include <utility>

#include "foundation/threads/RSynchronizerLock.h"
#include "hosts/RHostCall.h"
#include "hosts/vst2/RShortenName.h"
#include "platform/RSystemThread.h"

namespace Vst2 {

namespace {

constexpr int32_t firstVersionWithSurround = 2300;  // hosts of earlier versions know stereo only
constexpr int32_t firstVersionWithMono = 100;
// The protocol only guarantees room for 8 characters, but all hosts have enough for this.
constexpr int32_t parameterTextLength = 24;

// Writes a text for the host, with 8-bit characters and a terminating 0.
bool WriteText(const RString& text, void* target, int32_t maximalLength) {
    if (!target) return false;
    const std::string narrow = text.SubString(0, maximalLength).ConvertToNarrow();
    std::memcpy(target, narrow.c_str(), narrow.size() + 1);
    return true;
}

// Sorts the host's channel pointers into groups. Hosts that use fewer channels than a group has only give
// this many pointers.
template <class Pointer>
RChannelTable<Pointer> MakeTable(float* const* channels, int32_t groupCount, int32_t groupChannels,
                                 int32_t hostChannels) {
    RChannelTable<Pointer> table{};
    const int32_t groups = std::min(groupCount, RAudioPlugin::maximalGroupCount);
    const int32_t count = hostChannels < groupChannels ? hostChannels : groups * groupChannels;
    for (int32_t channel = 0; channels && channel < count; ++channel) {
        const int32_t index = channel / groupChannels * RAudioPlugin::groupStride + channel % groupChannels;
        table[static_cast<size_t>(index)] = channels[channel];
    }
    return table;
}

RHostTime GetTime(const SongTime& song) {
    const auto pick = [&](int32_t flag, auto value) {
        return song.flags & flag ? value : decltype(value)(-1);
    };
    return {.tempo = pick(SongTime::HasTempo, song.tempo),
            .position = pick(SongTime::HasPosition, song.position),
            .barStart = pick(SongTime::HasBarStart, song.barStart),
            .signatureNumerator = pick(SongTime::HasSignature, song.signatureNumerator),
            .signatureDenominator = pick(SongTime::HasSignature, song.signatureDenominator)};
}

}  // namespace

RAudioPluginVSTAdapter::RAudioPluginVSTAdapter(RequestFunction hostCallback,
                                               std::unique_ptr<RAudioPlugin> ownedPlugin)
    : host(hostCallback), plugin(*ownedPlugin), bridge(std::move(ownedPlugin)) {
    effect = {
        .magic = effectMagic,
        .dispatcher = Dispatch,
        .process = [](AEffect* record, float** inputs, float** outputs,
                      int32_t frames) { Get(record).process(inputs, outputs, frames); },
        .setParameter = [](AEffect* record, int32_t index,
                           float value) { Get(record).setParameter(index, value); },
        .getParameter = [](AEffect* record, int32_t index) { return Get(record).getParameter(index); },
        .numParams = plugin.GetParameterCount(),
        .flags = HasEditor | CanReplace | ProgramsAreChunks,
        .ioRatio = 1,
        .object = this,
        .uniqueID = PackCharacters("kq38"),
        .version = 1,
        .processReplacing = [](AEffect* record, float** inputs, float** outputs,
                               int32_t frames) { Get(record).processReplacing(inputs, outputs, frames); },
        .processDoubleReplacing = [](AEffect*, double**, double**, int32_t) {}};  // not offered by the flags
    RHandleHostCall("RAudioPluginVSTAdapter::RAudioPluginVSTAdapter", [&] {
        DescribeChannels();
        plugin.SetHostAdapter(this, "VST");
        bridge.SetSampleRate(44100);
        effect.initialDelay = plugin.GetHostLatency();
    });
}

RAudioPluginVSTAdapter::~RAudioPluginVSTAdapter() = default;

void RAudioPluginVSTAdapter::DescribeChannels() {
    const auto version = std::max<intptr_t>(1, host(nullptr, audioMasterVersion, 0, 0, nullptr, 0));
    int32_t inputs = plugin.GetInputChannelNames().Count();
    int32_t outputs = plugin.GetOutputChannelNames().Count();
    if (version < firstVersionWithSurround && inputs > 0) {
        inputs = std::min(inputs, bridge.GetInputGroupCount() * 2);
        outputs = std::min(outputs, 2);
        plugin.LimitChannelNames(inputs, outputs, 2);
    }
    effect.numInputs = version < firstVersionWithMono ? std::max(inputs, 2) : inputs;
    effect.numOutputs = outputs;
    if (plugin.ReceivesMIDI() && inputs == 0) effect.flags |= IsSynth;
}

// --- Requests -------------------------------------------------------------------------------------------

intptr_t RAudioPluginVSTAdapter::Dispatch(AEffect* record, int32_t opcode, int32_t index, intptr_t value,
                                          void* pointer, float option) {
    if (!record) return 0;
    if (opcode == effClose) {
        RHandleHostCall("RAudioPluginVSTAdapter::~RAudioPluginVSTAdapter", [&] { delete &Get(record); });
        return 0;
    }
    return RHandleHostCall("RAudioPluginVSTAdapter::Dispatch", intptr_t{0}, [&] {
        Get(record).isKnownToHost = true;
        return Get(record).HandleRequest(opcode, index, value, pointer, option);
    });
}

intptr_t RAudioPluginVSTAdapter::HandleRequest(int32_t opcode, int32_t index, intptr_t value, void* pointer,
                                               float option) {
    switch (opcode) {
        case effGetEffectName:
            return getEffectName(pointer);
        case effGetProductString:
            return getProductString(pointer);
        case effGetVendorString:
            return getVendorString(pointer);
        case effGetVendorVersion:
            return 1;
        case effGetVstVersion:
            return 2400;
        case effIdentify:
            return PackCharacters("NvEf");
        case effGetPlugCategory:
            return effect.flags & IsSynth ? 2 : 0;
        case effCanDo:
            return canDo(static_cast<const char*>(pointer));
        case effGetProgramName:
            return WriteText({}, pointer, 0);
        case effGetCurrentMidiProgram:
            return -1;

        case effSetSampleRate:
            bridge.SetSampleRate(option);
            return 0;
        case effMainsChanged:
            if (value) resume();
            return 0;
        case effProcessEvents:
            processEvents(static_cast<const EventBlock*>(pointer));
            return 1;
        case effGetTailSize:
            return GetTailSize();
        case effSetTotalSampleToProcess:
            return value;

        case effCanBeAutomated:
            return index >= 0 && index < plugin.GetParameterCount();
        case effGetParamName:
            return getParameterName(index, pointer);
        case effGetParamDisplay:
            return getParameterDisplay(index, pointer);
        case effGetParamLabel:
            return getParameterLabel(index, pointer);
        case effGetChunk:
            return getChunk(static_cast<const void**>(pointer));
        case effSetChunk:
            return setChunk(pointer, value);

        case effEditGetRect:
            return getRect(static_cast<const EditorRect**>(pointer));
        case effEditOpen:
            return open(pointer);
        case effEditClose:
            bridge.GetEditor().Close();
            return 0;
        case effEditIdle:
            bridge.GetEditor().Idle();
            return 0;
        case effEditKeyDown:
        case effEditKeyUp:
            return HandleKey(index, value, opcode == effEditKeyDown);

        case effGetInputProperties:
            return getInputProperties(index, static_cast<PinProperties*>(pointer));
        case effGetOutputProperties:
            return getOutputProperties(index, static_cast<PinProperties*>(pointer));
        case effSetSpeakerArrangement:
            return setSpeakerArrangement(reinterpret_cast<const SpeakerArrangement*>(value),
                                         static_cast<const SpeakerArrangement*>(pointer));
        case effGetSpeakerArrangement:
            return getSpeakerArrangement(reinterpret_cast<void**>(value), static_cast<void**>(pointer));
        default:
            return 0;
    }
}

int32_t RAudioPluginVSTAdapter::canDo(const char* ability) const {
    if (!ability) return 0;
    const int32_t receives = plugin.ReceivesMIDI() ? 1 : -1;
    const int32_t sends = plugin.SendsMIDI() ? 1 : -1;
    const std::pair<std::string_view, int32_t> answers[] = {
        {"receiveVstEvents", receives},
        {"receiveVstEvent", receives},
        {"receiveVstMidiEvents", receives},
        {"receiveVstMidiEvent", receives},
        {"sendVstEvents", sends},
        {"sendVstEvent", sends},
        {"sendVstMidiEvents", sends},
        {"sendVstMidiEvent", sends},
        {"plugAsChannelInsert", 1},
        {"canMono", 1},
        {"plugAsSend", 1},
        {"receiveVstTimeInfo", 1},
        {"bypass", -1},
        {"openCloseAnyThread", -1},
    };
    for (const auto& [name, answer] : answers)
        if (name == ability) return answer;
    return 0;
}

bool RAudioPluginVSTAdapter::getEffectName(void* text) const {
    return WriteText(plugin.GetProductName(), text, 31);
}

bool RAudioPluginVSTAdapter::getProductString(void* text) const {
    return WriteText(plugin.GetProductName(), text, 63);
}

bool RAudioPluginVSTAdapter::getVendorString(void* text) const {
    return WriteText(plugin.GetVendorName(), text, 63);
}

// --- Sound, MIDI and time -------------------------------------------------------------------------------

// Not all hosts call this, so the plug-in is ready before. Hosts that do call it expect no sound from before.
void RAudioPluginVSTAdapter::resume() {
    if (plugin.ReceivesMIDI()) CallHost(audioMasterWantMidi, 0, 1);
    bridge.Restart();
}

int32_t RAudioPluginVSTAdapter::GetTailSize() const {
    const int32_t tail = plugin.GetHostTailSize();
    if (tail < 0) return INT32_MAX;
    return std::max(tail, 1);  // to hosts, 0 means unknown
}

// Some hosts don't accept the same address for both functions, so these are two.
void RAudioPluginVSTAdapter::process(float** inputs, float** outputs, int32_t frames) {
    RHandleHostCall("RAudioPluginVSTAdapter::process",
                    [&] { PerformProcessing(inputs, outputs, frames, false); });
}

void RAudioPluginVSTAdapter::processReplacing(float** inputs, float** outputs, int32_t frames) {
    RHandleHostCall("RAudioPluginVSTAdapter::processReplacing",
                    [&] { PerformProcessing(inputs, outputs, frames, true); });
}

void RAudioPluginVSTAdapter::PerformProcessing(float** inputs, float** outputs, int32_t frames,
                                               bool replacing) {
    if (frames <= 0 || !outputs) return;
    const int32_t groupChannels = plugin.GetGroupChannels();
    const auto outputTable =
        MakeTable<float*>(outputs, bridge.GetOutputGroupCount(), groupChannels, outputChannels);
    const RBlockTryLock lock(blockOwner);
    if (!lock) {
        for (float* const output : outputTable)
            if (output && replacing) std::fill_n(output, frames, 0.0f);
        return;
    }
    PrepareProcessing();
    const auto inputTable =
        MakeTable<const float*>(inputs, bridge.GetInputGroupCount(), groupChannels, inputChannels);
    plugin.ProcessHostBuffers(inputTable.data(), outputTable.data(), frames, replacing);
    SendQueuedMIDIEvents();
}

const SongTime* RAudioPluginVSTAdapter::GetSongTime(int32_t fields) {
    return reinterpret_cast<const SongTime*>(CallHost(audioMasterGetTime, 0, fields));
}

void RAudioPluginVSTAdapter::PrepareProcessing() {
    plugin.SetRendering(CallHost(audioMasterGetCurrentProcessLevel) == ProcessLevel::Offline);
    if (!plugin.FollowsHostTime()) return;
    const SongTime* const song =
        GetSongTime(SongTime::HasChanged | SongTime::IsPlaying | SongTime::IsCycling |
                    SongTime::IsWritingAutomation | SongTime::IsReadingAutomation | SongTime::HasPosition |
                    SongTime::HasTempo | SongTime::HasBarStart | SongTime::HasCycle | SongTime::HasSignature);
    if (!song) return;
    const bool hasCycle = song->flags & SongTime::HasCycle;
    bridge.FollowSong(GetTime(*song), hasCycle ? song->cycleStart : -1, hasCycle ? song->cycleEnd : -1,
                      song->flags & SongTime::IsPlaying);
}

void RAudioPluginVSTAdapter::processEvents(const EventBlock* block) {
    if (!block || block->count <= 0) return;
    if (const SongTime* const song = GetSongTime(SongTime::HasPosition | SongTime::HasTempo |
                                                 SongTime::HasBarStart | SongTime::HasSignature))
        bridge.FollowTime(GetTime(*song));
    const MidiEvent* const* const events = block->events;
    for (int32_t i = 0; i < block->count; ++i)
        if (events[i] && events[i]->type == MidiEvent::midiType)
            plugin.ProcessMIDIEvent(events[i]->frame, events[i]->message);
}

void RAudioPluginVSTAdapter::GenerateMIDIEvent(int32_t frame, const std::array<uint8_t, 4>& message) {
    outgoingMIDI.Push({.type = MidiEvent::midiType,
                       .byteSize = sizeof(MidiEvent),
                       .frame = frame,
                       .message = {message[0], message[1], message[2], message[3]}});
}

void RAudioPluginVSTAdapter::SendQueuedMIDIEvents() {
    std::vector<MidiEvent>& events = outgoingMIDI.Take();
    if (events.empty()) return;
    const size_t size = offsetof(EventBlock, events) + events.size() * sizeof(void*);
    outgoingBlock.resize(std::max(size, sizeof(EventBlock)));
    auto* const block = new (outgoingBlock.data()) EventBlock{static_cast<int32_t>(events.size()), 0, {}};
    MidiEvent** pointer = block->events;
    for (MidiEvent& event : events)
        *pointer++ = &event;
    CallHost(audioMasterProcessEvents, 0, 0, block);
}

// --- Parameters and the state ---------------------------------------------------------------------------

bool RAudioPluginVSTAdapter::getParameterName(int32_t index, void* text) const {
    return WriteText(RShortenName(plugin.GetParameterID(index), parameterTextLength), text,
                     parameterTextLength);
}

bool RAudioPluginVSTAdapter::getParameterDisplay(int32_t index, void* text) const {
    return WriteText(plugin.GetParameterValueName(index), text, parameterTextLength);
}

bool RAudioPluginVSTAdapter::getParameterLabel(int32_t index, void* text) const {
    return WriteText(plugin.GetParameterUnitsName(index), text, parameterTextLength);
}

void RAudioPluginVSTAdapter::SendAutomation(int32_t index, double value) {
    if (index < 0 || index >= plugin.GetParameterCount()) return;
    // Only changes by the user, on the GUI thread, have a begin and an end for the host.
    if (guiThread == RGetThreadId())
        edits.Send(static_cast<uint32_t>(index), [&] { Report(index, value); });
    else
        Report(index, value);
}

void RAudioPluginVSTAdapter::Report(int32_t index, double value) {
    reportedParameter = index;
    reportingThread = RGetThreadId();
    CallHost(audioMasterAutomate, index, 0, nullptr, static_cast<float>(value));
    reportingThread = 0;
}

void RAudioPluginVSTAdapter::setParameter(int32_t index, float value) {
    if (reportedParameter == index && reportingThread == RGetThreadId()) return;
    RHandleHostCall("RAudioPluginVSTAdapter::setParameter", [&] {
        if (index >= 0 && index < plugin.GetParameterCount()) bridge.SetParameter(index, value);
    });
}

float RAudioPluginVSTAdapter::getParameter(int32_t index) const {
    return RHandleHostCall("RAudioPluginVSTAdapter::getParameter", 0.0f,
                           [&] { return static_cast<float>(plugin.GetParameter(index)); });
}

int32_t RAudioPluginVSTAdapter::getChunk(const void** bytes) {
    if (!bytes) return 0;
    return RHandleHostCall("RAudioPluginVSTAdapter::getChunk", 0, [&] {
        const RSharedBuffer state = bridge.SaveState();
        if (!state) return 0;
        KeepChunk(state);
        *bytes = state->data();
        return static_cast<int32_t>(state->size());
    });
}

void RAudioPluginVSTAdapter::KeepChunk(const RSharedBuffer& state) {
    constexpr size_t maximalCount = 8;  // for hosts that use a new thread each time
    const uint64_t thread = RGetThreadId();
    const RSynchronizerLock guard(chunksLock);
    std::erase_if(chunks, [&](const Chunk& chunk) { return chunk.thread == thread; });
    if (chunks.size() == maximalCount) chunks.erase(chunks.begin());
    chunks.push_back({thread, state});
}

bool RAudioPluginVSTAdapter::setChunk(const void* bytes, intptr_t size) {
    return RHandleHostCall("RAudioPluginVSTAdapter::setChunk", false, [&] {
        return size <= INT32_MAX && bridge.LoadState(bytes, static_cast<int32_t>(size));
    });
}

void RAudioPluginVSTAdapter::ReportLatency() {
    // Two threads may do this at once, and the host has to get the newest latency.
    const std::atomic_ref<int32_t> reportedLatency(effect.initialDelay);
    do
        reportedLatency = plugin.GetHostLatency();
    while (reportedLatency != plugin.GetHostLatency());
    if (isKnownToHost) CallHost(audioMasterIOChanged);
}

// --- The editor -----------------------------------------------------------------------------------------

bool RAudioPluginVSTAdapter::getRect(const EditorRect** rect) {
    if (!rect) return false;
    const RHostEditor::Size size = bridge.GetEditor().GetSize();
    if (size == RHostEditor::Size()) return false;
    const RSynchronizerLock guard(rectLock);
    editorRect.bottom = static_cast<int16_t>(std::min(size.height, INT16_MAX));
    editorRect.right = static_cast<int16_t>(std::min(size.width, INT16_MAX));
    *rect = &editorRect;
    return true;
}

bool RAudioPluginVSTAdapter::open(void* hostWindow) {
    guiThread = RGetThreadId();
    return bridge.GetEditor().Open(hostWindow);
}

bool RAudioPluginVSTAdapter::HandleKey(int32_t character, intptr_t virtualKey, bool isDown) {
    // Hosts with signed characters send those above 127 as negative numbers.
    return bridge.GetEditor().HandleKey(static_cast<uint8_t>(character), static_cast<int32_t>(virtualKey),
                                        isDown);
}

bool RAudioPluginVSTAdapter::ChangeEditorSize(int32_t width, int32_t height) {
    const RHostEditor::Size size{width, height};
    return bridge.GetEditor().ChangeSize(size, [&] {
        return CallHost(audioMasterSizeWindow, width, height) != 0 ||
               bridge.GetEditor().ResizeHostWindows(size);
    });
}

// --- Channels -------------------------------------------------------------------------------------------

bool RAudioPluginVSTAdapter::getInputProperties(int32_t index, PinProperties* pin) const {
    return DescribePin(plugin.GetInputChannelNames(), index, pin);
}

bool RAudioPluginVSTAdapter::getOutputProperties(int32_t index, PinProperties* pin) const {
    return DescribePin(plugin.GetOutputChannelNames(), index, pin);
}

bool RAudioPluginVSTAdapter::DescribePin(const RStringList& names, int32_t index, PinProperties* pin) const {
    if (!pin || index < 0 || index >= names.Count()) return false;
    WriteText(names[static_cast<size_t>(index)], pin->label, 63);
    switch (plugin.GetGroupChannels()) {
        case 1:
            pin->flags = PinProperties::IsActive;
            pin->arrangement = Mono;
            break;
        case 2:
            pin->flags = PinProperties::IsActive | (index % 2 == 0 ? PinProperties::IsFirstOfPair : 0);
            pin->arrangement = Stereo;
            break;
        default:
            pin->flags = PinProperties::IsActive | PinProperties::UsesArrangement;
            pin->arrangement = EightChannelMusic;
    }
    return true;
}

// Reports no arrangement, so that the host keeps its own.
bool RAudioPluginVSTAdapter::getSpeakerArrangement(void** input, void** output) const {
    for (void** const address : {input, output})
        if (address) *address = nullptr;
    return false;
}

bool RAudioPluginVSTAdapter::setSpeakerArrangement(const SpeakerArrangement* input,
                                                   const SpeakerArrangement* output) {
    // Hosts may use the channel counts that they asked for, even if these were refused.
    if (input) inputChannels = std::max(input->channelCount, 0);
    if (output) outputChannels = std::max(output->channelCount, 1);
    if (input && input->channelCount > plugin.GetInputChannelNames().Count()) return false;
    if (output && output->channelCount > plugin.GetOutputChannelNames().Count()) return false;

    constexpr int32_t unchanged = -1;
    const int32_t groupChannels = plugin.GetGroupChannels();
    int32_t inputs = input ? std::min<int32_t>(inputChannels, groupChannels) : unchanged;
    if (bridge.GetInputGroupCount() == 0) inputs = 0;
    plugin.SetChannelCounts(inputs, output ? std::min<int32_t>(outputChannels, groupChannels) : unchanged);
    return true;
}

}  // namespace Vst2
