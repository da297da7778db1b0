#include "Vst3Host.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <limits>

#include "foundation/RException.h"

using namespace Vst3;

// --- What the host hands out ----------------------------------------------------------------------------

Result HostStream::read(void* buffer, int32_t size, int32_t* sizeRead) {
    const size_t left = bytes.size() - std::min(position, bytes.size());
    const size_t count = std::min({left, static_cast<size_t>(size), static_cast<size_t>(largestPiece)});
    std::memcpy(buffer, bytes.data() + position, count);
    position += count;
    if (sizeRead) *sizeRead = static_cast<int32_t>(count);
    return isFailing ? kResultFalse : kResultOk;
}

Result HostStream::write(void* buffer, int32_t size, int32_t* sizeWritten) {
    const int32_t count = std::min(size, largestPiece);
    bytes.resize(std::max(bytes.size(), position + static_cast<size_t>(count)));
    std::memcpy(bytes.data() + position, buffer, static_cast<size_t>(count));
    position += static_cast<size_t>(count);
    if (sizeWritten) *sizeWritten = count;
    return kResultOk;
}

// Real streams can seek. This one refuses, because the state may be in the middle of a larger file.
Result HostStream::seek(int64_t, int32_t, int64_t*) {
    return kResultFalse;
}

Result HostStream::tell(int64_t* currentPosition) {
    if (currentPosition) *currentPosition = static_cast<int64_t>(position);
    return kResultOk;
}

Result HostEventList::getEvent(int32_t index, Event* event) {
    if (index < 0 || index >= getEventCount()) return kInvalidArgument;
    *event = events[static_cast<size_t>(index)];
    return kResultOk;
}

Result HostEventList::addEvent(Event* event) {
    events.push_back(*event);
    return kResultOk;
}

Result HostValueQueue::getPoint(int32_t index, int32_t* frame, double* value) {
    if (index < 0 || index >= getPointCount()) return kInvalidArgument;
    std::tie(*frame, *value) = points[static_cast<size_t>(index)];
    return kResultOk;
}

Result HostValueQueue::addPoint(int32_t frame, double value, int32_t* index) {
    if (index) *index = getPointCount();
    points.emplace_back(frame, value);
    return kResultOk;
}

IParamValueQueue* HostParameterChanges::getParameterData(int32_t index) {
    return index >= 0 && index < getParameterCount() ? queues[static_cast<size_t>(index)].get() : nullptr;
}

IParamValueQueue* HostParameterChanges::addParameterData(const uint32_t* parameter, int32_t* index) {
    const auto found = std::find_if(queues.begin(), queues.end(),
                                    [&](const auto& queue) { return queue->parameter == *parameter; });
    const auto position = static_cast<int32_t>(found - queues.begin());
    if (found == queues.end())
        queues.emplace_back(std::make_unique<HostValueQueue>())->parameter = *parameter;
    if (index) *index = position;
    return queues[static_cast<size_t>(position)].get();
}

void HostParameterChanges::Add(uint32_t parameter, double value, int32_t frame) {
    addParameterData(&parameter, nullptr)->addPoint(frame, value, nullptr);
}

Result Vst3Host::Application::getName(char16_t* text) {
    std::u16string_view name = u"Host of Varnelle";
    text[name.copy(text, name.size())] = 0;
    return kResultOk;
}

void Vst3Host::CheckThread(const char* call) {
    if (std::this_thread::get_id() != guiThread) faults.push_back(std::string(call) + " on a foreign thread");
}

Result Vst3Host::Handler::beginEdit(uint32_t parameter) {
    host.CheckThread("beginEdit");
    host.BeginEdit(static_cast<int32_t>(parameter));
    return kResultOk;
}

Result Vst3Host::Handler::performEdit(uint32_t parameter, double value) {
    host.CheckThread("performEdit");
    const auto index = static_cast<int32_t>(parameter);
    if (std::find(host.held.begin(), host.held.end(), index) == host.held.end())
        host.faults.push_back("performEdit without beginEdit");
    host.edits.push_back({index, value});
    if (host.onEdit) host.onEdit(host.edits.back());
    return kResultOk;
}

Result Vst3Host::Handler::endEdit(uint32_t parameter) {
    host.CheckThread("endEdit");
    host.EndEdit(static_cast<int32_t>(parameter));
    return kResultOk;
}

Result Vst3Host::Handler::restartComponent(int32_t flags) {
    host.CheckThread("restartComponent");
    if (flags != LatencyChanged) host.faults.push_back("a restart for nothing that changes");
    ++host.latencyChanges;
    if (host.onLatencyChange) host.onLatencyChange();
    return kResultOk;
}

Result Vst3Host::Handler::queryInterface(const Identifier* interfaceId, void** object) {
    if (*interfaceId != IComponentHandler2::id || !host.hasDirtyFlag)
        return HostObject::queryInterface(interfaceId, object);
    host.dirtyFlag.addRef();
    *object = static_cast<IComponentHandler2*>(&host.dirtyFlag);
    return kResultOk;
}

Result Vst3Host::DirtyFlag::setDirty(uint8_t state) {
    host.CheckThread("setDirty");
    if (state != 1) host.faults.push_back("says that there is nothing to save");
    host.RequestSave();
    return kResultOk;
}

// As real hosts do, this calls onSize of the view before it returns.
Result Vst3Host::Frame::resizeView(IPlugView* view, ViewRect* size) {
    host.CheckThread("resizeView");
    if (view != host.view.Get()) host.faults.push_back("resizes a view that is not open");
    if (!host.onEditorSize || !host.onEditorSize({size->right - size->left, size->bottom - size->top}))
        return kResultFalse;
    return view->onSize(size);
}

// --- The plug-in ----------------------------------------------------------------------------------------

Vst3Host::Vst3Host(IPluginFactory* factory) {
    PClassInfo info{};
    void* made = nullptr;
    for (int32_t i = 0; !made && i < factory->countClasses(); ++i)
        if (factory->getClassInfo(i, &info) == kResultOk &&
            std::strcmp(info.category, "Audio Module Class") == 0)
            factory->createInstance(&info.id, &IComponent::id, &made);
    factory->release();
    if (!made) throw RException("The library gives no VST 3 plug-in.");
    name = RString::FromUTF8(info.name);
    component = static_cast<IComponent*>(made);
    Connect();
}

Vst3Host::Vst3Host(IComponent* made) : component(made) {
    Connect();
}

void Vst3Host::Connect() {
    component->initialize(&application);
    processor = RInterfacePointer<IAudioProcessor>::Query(component);
    controller = RInterfacePointer<IEditController>::Query(component);
    mapping = RInterfacePointer<IMidiMapping>::Query(component);
    if (!processor || !controller) throw RException("The VST 3 plug-in lacks a processor or a controller.");
    controller->setComponentHandler(&handler);
}

Vst3Host::~Vst3Host() {
    CloseEditor();
    controller->setComponentHandler(nullptr);
    component->terminate();
    mapping = {};
    controller = {};
    processor = {};
    component->release();
}

int32_t Vst3Host::CountChannels(int32_t direction) {
    int32_t count = 0;
    for (int32_t bus = 0; bus < component->getBusCount(Audio, direction); ++bus) {
        BusInfo info{};
        if (component->getBusInfo(Audio, direction, bus, &info) == kResultOk) count += info.channelCount;
    }
    return count;
}

double Vst3Host::GetTailSeconds() {
    const uint32_t tail = processor->getTailSamples();
    return tail == IAudioProcessor::infiniteTail ? std::numeric_limits<double>::infinity() : tail / rate;
}

ParameterInfo Vst3Host::GetInfo(int32_t index) {
    ParameterInfo info{};
    if (controller->getParameterInfo(index, &info) != kResultOk)
        faults.push_back("no parameter " + std::to_string(index));
    return info;
}

RString Vst3Host::GetParameterName(int32_t index) {
    return RString::FromWideText(GetInfo(index).title);
}

RString Vst3Host::GetParameterText(int32_t index) {
    return GetValueText(index, GetParameter(index));
}

RString Vst3Host::GetValueText(int32_t index, double value) {
    Text text{};
    controller->getParamStringByValue(GetInfo(index).id, value, text);
    return RString::FromWideText(text);
}

bool Vst3Host::ParseParameter(int32_t index, const RString& text, double& value) {
    std::u16string wide = text.ToWide();
    return controller->getParamValueByString(GetInfo(index).id, wide.data(), &value) == kResultOk;
}

// Sets the value in the controller at once, and in the processor with the next block.
void Vst3Host::SetParameter(int32_t index, double value, int32_t frame) {
    const uint32_t parameter = GetInfo(index).id;
    controller->setParamNormalized(parameter, value);
    changes.Add(parameter, value, frame);
}

std::string Vst3Host::SaveState() {
    HostStream stream;
    return component->getState(&stream) == kResultOk ? stream.bytes : std::string();
}

bool Vst3Host::LoadState(std::string_view state) {
    HostStream forComponent(state);
    HostStream forController(state);
    const Result result = component->setState(&forComponent);
    return controller->setComponentState(&forController) == kResultOk && result == kResultOk;
}

// --- The editor -----------------------------------------------------------------------------------------

RInterfacePointer<IPlugView> Vst3Host::MakeView() {
    IPlugView* const made = controller->createView("editor");
    if (!made) throw RException("The VST 3 plug-in has no editor.");
    RInterfacePointer<IPlugView> counted(made);
    made->release();
    return counted;
}

PluginHost::Size Vst3Host::GetEditorSize() {
    ViewRect size;
    (view ? view : MakeView())->getSize(&size);
    return {size.right - size.left, size.bottom - size.top};
}

bool Vst3Host::OpenEditor(void* window) {
    view = MakeView();
    if (view->isPlatformTypeSupported("HWND") != kResultTrue) return false;
    view->setFrame(&plugFrame);
    return view->attached(window, "HWND") == kResultTrue;
}

void Vst3Host::CloseEditor() {
    if (!view) return;
    view->setFrame(nullptr);
    view->removed();
    view = {};
}

PluginHost::Size Vst3Host::ResizeEditor(Size wanted) {
    if (!view) return wanted;
    ViewRect size{0, 0, wanted.width, wanted.height};
    view->checkSizeConstraint(&size);
    view->onSize(&size);
    return {size.right, size.bottom};
}

bool Vst3Host::PressKey(char16_t character, int32_t virtualKey, bool isDown) {
    if (!view) return false;
    const auto key = static_cast<int16_t>(virtualKey);
    return (isDown ? view->onKeyDown(character, key, 0) : view->onKeyUp(character, key, 0)) == kResultTrue;
}

void Vst3Host::Start(double sampleRate, int32_t maximalFrames) {
    rate = sampleRate;
    ProcessSetup setup{.mode = isRendering ? ProcessSetup::Offline : ProcessSetup::RealTime,
                       .sampleSize = Bits32,
                       .maximalFrames = maximalFrames,
                       .sampleRate = sampleRate};
    if (processor->setupProcessing(&setup) != kResultOk) faults.push_back("refuses its setup");
    for (const int32_t direction : {Input, Output})
        for (int32_t bus = 0; bus < component->getBusCount(Audio, direction); ++bus)
            component->activateBus(Audio, direction, bus, 1);
    component->setActive(1);
    processor->setProcessing(1);
}

void Vst3Host::Stop() {
    processor->setProcessing(0);
    component->setActive(0);
}

void Vst3Host::ConvertMIDI(HostEventList& events, HostParameterChanges& parameters) {
    for (const MIDIMessage& message : midiToPlay) {
        const auto channel = static_cast<int16_t>(message.bytes[0] & 0x0F);
        const int32_t kind = message.bytes[0] & 0xF0;
        const auto send = [&](int32_t number, double value) {
            uint32_t parameter = 0;
            if (mapping && mapping->getMidiControllerAssignment(0, channel, static_cast<int16_t>(number),
                                                                &parameter) == kResultOk)
                parameters.Add(parameter, value, message.frame);
        };
        Event event{};
        event.frame = message.frame;
        const auto pitch = static_cast<int16_t>(message.bytes[1]);
        const float velocity = static_cast<float>(message.bytes[2]) / 127;
        if (kind == 0x90 && velocity > 0) {
            event.type = Event::NoteOn;
            event.noteOn = {channel, pitch, 0, velocity, 0, -1};
            events.events.push_back(event);
        } else if (kind == 0x80 || kind == 0x90) {
            event.type = Event::NoteOff;
            event.noteOff = {channel, pitch, velocity, -1, 0};
            events.events.push_back(event);
        } else if (kind == 0xB0) {
            send(message.bytes[1], message.bytes[2] / 127.0);
        } else if (kind == 0xD0) {
            send(128, message.bytes[1] / 127.0);
        } else if (kind == 0xE0) {
            send(129, (message.bytes[1] + 128 * message.bytes[2]) / 16383.0);
        }
    }
    midiToPlay.clear();
}

void Vst3Host::Process(const std::vector<float*>& inputs, const std::vector<float*>& outputs,
                       int32_t frames) {
    const auto makeBuses = [&](int32_t direction, std::vector<float*>& channels) {
        std::vector<AudioBusBuffers> buses;
        size_t first = 0;
        for (int32_t bus = 0; bus < component->getBusCount(Audio, direction); ++bus) {
            Speakers speakers = 0;
            processor->getBusArrangement(direction, bus, &speakers);
            const int32_t count = std::popcount(speakers);
            channels.resize(std::max(channels.size(), first + static_cast<size_t>(count)));
            buses.push_back({.numChannels = count, .silenceFlags = 0, .channels = nullptr});
            first += static_cast<size_t>(count);
        }
        first = 0;
        for (AudioBusBuffers& bus : buses) {
            if (channels[first]) bus.channels = channels.data() + first;
            first += static_cast<size_t>(bus.numChannels);
        }
        return buses;
    };
    std::vector<float*> in = inputs;
    std::vector<float*> out = outputs;
    std::vector<AudioBusBuffers> inputBuses = makeBuses(Input, in);
    std::vector<AudioBusBuffers> outputBuses = makeBuses(Output, out);

    HostEventList inputEvents;
    HostEventList outputEvents;
    HostParameterChanges outputChanges;
    ConvertMIDI(inputEvents, changes);
    ProcessContext context{
        .state = ProcessContext::HasPosition | ProcessContext::HasTempo | ProcessContext::HasBarStart |
                 ProcessContext::HasSignature | (song.isPlaying ? ProcessContext::IsPlaying : 0u),
        .sampleRate = rate,
        .position = song.position,
        .barStart = std::floor(song.position / song.signatureNumerator) * song.signatureNumerator,
        .tempo = song.tempo,
        .signatureNumerator = song.signatureNumerator,
        .signatureDenominator = song.signatureDenominator};
    ProcessData data{.numSamples = frames,
                     .numInputs = static_cast<int32_t>(inputBuses.size()),
                     .numOutputs = static_cast<int32_t>(outputBuses.size()),
                     .inputs = inputBuses.data(),
                     .outputs = outputBuses.data(),
                     .inputParameterChanges = &changes,
                     .outputParameterChanges = &outputChanges,
                     .inputEvents = &inputEvents,
                     .outputEvents = &outputEvents,
                     .processContext = &context};
    if (processor->process(&data) != kResultOk) faults.push_back("does not process");
    changes.queues.clear();
    Advance(frames, rate);

    for (const auto& queue : outputChanges.queues)
        edits.push_back({static_cast<int32_t>(queue->parameter), queue->points.back().second});
    for (const Event& event : outputEvents.events) {
        const bool isOn = event.type == Event::NoteOn;
        const int32_t channel = isOn ? event.noteOn.channel : event.noteOff.channel;
        const float velocity = isOn ? event.noteOn.velocity : event.noteOff.velocity;
        playedMIDI.push_back({event.frame,
                              {static_cast<uint8_t>((isOn ? 0x90 : 0x80) | channel),
                               static_cast<uint8_t>(isOn ? event.noteOn.pitch : event.noteOff.pitch),
                               static_cast<uint8_t>(std::lround(velocity * 127))}});
    }
}
