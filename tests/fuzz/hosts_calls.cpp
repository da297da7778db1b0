// Calls the VST 2 and VST 3 entry points as no host should: in any order, with any numbers, and with null
// pointers. Two plug-ins exist at a time, so that shared objects are in use while others are created and
// deleted.
#include <algorithm>
#include <array>
#include <cstring>
#include <memory>

#include "Vst2Host.h"
#include "Vst3Host.h"
#include "hosts/StandInEditor.h"
#include "hosts/vst2/VSTPluginMain.h"
#include "hosts/vst3/RPluginFactory.h"

std::unique_ptr<RAudioPlugin::REditor> RCreateEditor(RAudioPlugin& plugin) {
    return std::make_unique<StandInEditor>(plugin);
}

namespace {

// Reads numbers and choices from the input of the fuzzer. After its end, everything is 0.
class Choices {
public:
    Choices(const uint8_t* data, size_t size) : next(data), end(data + size) {}

    bool IsOver() const { return next == end; }

    template <class T>
    T Get() {
        T value{};
        const size_t count = std::min(sizeof value, static_cast<size_t>(end - next));
        std::memcpy(&value, next, count);
        next += count;
        return value;
    }
    int32_t Below(int32_t count) { return Get<uint8_t>() % count; }
    bool IsLucky() { return Below(16) != 0; }

    // Mostly returns small numbers, and sometimes any.
    int32_t GetNumber() { return IsLucky() ? Get<int8_t>() : Get<int32_t>(); }
    double GetValue() { return IsLucky() ? Get<uint8_t>() / 255.0 : Get<double>(); }

private:
    const uint8_t* next;
    const uint8_t* const end;
};

struct Sound {
    explicit Sound(Choices& choices) : frames(choices.IsLucky() ? choices.Get<uint16_t>() % 700 : -1) {
        for (size_t channel = 0; channel < 8; ++channel) {
            inputs[channel] = choices.IsLucky() ? samples[choices.Below(8)] : nullptr;
            outputs[channel] = choices.IsLucky() ? samples[choices.Below(8)] : nullptr;
        }
        samples[0][0] = choices.Get<float>();
    }

    int32_t frames;
    float samples[8][700] = {};
    float* inputs[8] = {};
    float* outputs[8] = {};
};

void CallVst2(Choices& choices, Vst2::AEffect& effect, std::string& savedState) {
    using namespace Vst2;
    char buffer[4096] = {};
    void* const pointer = choices.IsLucky() ? buffer : nullptr;
    const auto ask = [&](int32_t opcode, intptr_t value, void* argument) {
        return effect.dispatcher(&effect, opcode, choices.GetNumber(), value, argument, choices.Get<float>());
    };
    switch (choices.Below(8)) {
        case 0: {
            Sound sound(choices);
            const auto process = choices.Below(2) ? effect.process : effect.processReplacing;
            process(&effect, choices.IsLucky() ? sound.inputs : nullptr,
                    choices.IsLucky() ? sound.outputs : nullptr, sound.frames);
            break;
        }
        case 1:
            effect.setParameter(&effect, choices.GetNumber(), choices.Get<float>());
            effect.getParameter(&effect, choices.GetNumber());
            break;
        case 2: {
            const char* bytes = nullptr;
            const intptr_t size = ask(effGetChunk, 0, &bytes);
            if (size > 0) savedState.assign(bytes, static_cast<size_t>(size));
            break;
        }
        case 3: {
            std::string state = savedState.substr(0, choices.IsLucky() ? savedState.size() : 99);
            if (!state.empty() && choices.Below(2)) state[choices.Get<uint16_t>() % state.size()] ^= 1;
            ask(effSetChunk, static_cast<intptr_t>(state.size()), state.data());
            break;
        }
        case 4: {
            MidiEvent event{.type = choices.Below(3), .frame = choices.GetNumber()};
            for (uint8_t& byte : event.message)
                byte = choices.Get<uint8_t>();
            EventBlock block{choices.Below(3), 0, {&event, choices.IsLucky() ? &event : nullptr}};
            ask(effProcessEvents, 0, &block);
            break;
        }
        case 5: {
            SpeakerArrangement arrangements[2] = {{0, choices.GetNumber()}, {0, choices.GetNumber()}};
            ask(effSetSpeakerArrangement,
                choices.IsLucky() ? reinterpret_cast<intptr_t>(&arrangements[0]) : 0,
                choices.IsLucky() ? &arrangements[1] : nullptr);
            break;
        }
        default: {
            const int32_t opcode = choices.GetNumber();
            // The first two take pointers to pointers, and the third deletes the plug-in.
            const bool isSpecial = opcode == effSetChunk || opcode == effProcessEvents || opcode == effClose;
            if (!isSpecial) ask(opcode, 0, pointer);
        }
    }
}

void CallView(Choices& choices, Vst3::IPlugView& view) {
    using namespace Vst3;
    ViewRect rect{choices.GetNumber(), choices.GetNumber(), choices.GetNumber(), choices.GetNumber()};
    ViewRect* const size = choices.IsLucky() ? &rect : nullptr;
    switch (choices.Below(8)) {
        case 0:
            view.attached(choices.IsLucky() ? &rect : nullptr, "HWND");
            break;
        case 1:
            view.removed();
            break;
        case 2:
            view.onKeyDown(choices.Get<char16_t>(), choices.Get<int16_t>(), 0);
            break;
        case 3:
            view.onKeyUp(choices.Get<char16_t>(), choices.Get<int16_t>(), 0);
            break;
        case 4:
            view.getSize(size);
            break;
        case 5:
            view.onSize(size);
            break;
        case 6:
            view.checkSizeConstraint(size);
            break;
        default:
            view.setFrame(nullptr);
    }
}

// Hosts may keep several views, even of a plug-in that they have released.
struct ReleaseView {
    void operator()(Vst3::IPlugView* view) const { view->release(); }
};
using Views = std::array<std::unique_ptr<Vst3::IPlugView, ReleaseView>, 2>;

void CallVst3(Choices& choices, Vst3Host& host, Views& views, std::string& savedState) {
    using namespace Vst3;
    const auto parameter =
        static_cast<uint32_t>(choices.IsLucky() ? choices.Get<uint16_t>() : choices.GetNumber());
    switch (choices.Below(13)) {
        case 0:
        case 1: {
            Sound sound(choices);
            HostParameterChanges changes, outgoing;
            changes.Add(parameter, choices.GetValue(), choices.GetNumber());
            HostEventList events, outgoingEvents;
            Event event{};
            event.frame = choices.GetNumber();
            event.type = static_cast<uint16_t>(choices.Below(4));
            event.noteOn = {choices.Get<int16_t>(), choices.Get<int16_t>(), 0, choices.Get<float>(), 0, 0};
            if (event.type != Event::Data) events.addEvent(&event);
            AudioBusBuffers inputs[2] = {
                {choices.Below(5), 0, choices.IsLucky() ? sound.inputs : nullptr},
                {choices.Below(5), 0, choices.IsLucky() ? sound.inputs + 2 : nullptr}};
            AudioBusBuffers outputs[2] = {
                {choices.Below(5), 0, choices.IsLucky() ? sound.outputs : nullptr},
                {choices.Below(5), 0, choices.IsLucky() ? sound.outputs + 2 : nullptr}};
            ProcessContext context{.state = choices.Get<uint32_t>(),
                                   .position = choices.GetValue() * 100,
                                   .barStart = choices.GetValue(),
                                   .tempo = choices.GetValue() * 200,
                                   .signatureNumerator = choices.GetNumber(),
                                   .signatureDenominator = choices.GetNumber()};
            ProcessData data{.numSamples = sound.frames,
                             .numInputs = choices.Below(3),
                             .numOutputs = choices.Below(3),
                             .inputs = choices.IsLucky() ? inputs : nullptr,
                             .outputs = choices.IsLucky() ? outputs : nullptr,
                             .inputParameterChanges = choices.IsLucky() ? &changes : nullptr,
                             .outputParameterChanges = choices.IsLucky() ? &outgoing : nullptr,
                             .inputEvents = choices.IsLucky() ? &events : nullptr,
                             .outputEvents = choices.IsLucky() ? &outgoingEvents : nullptr,
                             .processContext = choices.IsLucky() ? &context : nullptr};
            host.processor->process(choices.IsLucky() ? &data : nullptr);
            break;
        }
        case 2: {
            HostStream stream;
            stream.largestPiece = 1 + choices.Get<uint16_t>();
            if (host.component->getState(&stream) == kResultOk) savedState = stream.bytes;
            break;
        }
        case 3: {
            HostStream stream(savedState);
            if (!savedState.empty() && choices.Below(2))
                stream.bytes[choices.Get<uint16_t>() % savedState.size()] ^= 1;
            host.component->setState(choices.IsLucky() ? &stream : nullptr);
            break;
        }
        case 4: {
            Speakers inputs[3] = {choices.Get<uint8_t>(), choices.Get<uint8_t>(), choices.Get<Speakers>()};
            Speakers outputs[3] = {choices.Get<uint8_t>(), choices.Get<uint8_t>(), choices.Get<Speakers>()};
            host.processor->setBusArrangements(inputs, choices.Below(4), outputs, choices.Below(4));
            break;
        }
        case 5: {
            ProcessSetup setup{
                .sampleSize = choices.Below(3),
                .sampleRate = choices.IsLucky() ? choices.Get<uint16_t>() : choices.Get<double>()};
            host.processor->setupProcessing(choices.IsLucky() ? &setup : nullptr);
            break;
        }
        case 6:
            host.component->setActive(choices.Get<uint8_t>());
            host.processor->setProcessing(choices.Get<uint8_t>());
            break;
        case 7:
            host.controller->setParamNormalized(parameter, choices.GetValue());
            host.controller->getParamNormalized(parameter);
            break;
        case 8: {
            Text text{};
            double value = 0;
            host.controller->getParamStringByValue(parameter, choices.GetValue(),
                                                   choices.IsLucky() ? text : nullptr);
            for (char16_t& character : text)
                if (choices.IsOver())
                    break;
                else
                    character = choices.Get<char16_t>();
            host.controller->getParamValueByString(parameter, text, &value);
            break;
        }
        case 9: {
            ParameterInfo info{};
            host.controller->getParameterInfo(choices.GetNumber(), choices.IsLucky() ? &info : nullptr);
            BusInfo bus{};
            host.component->getBusInfo(choices.GetNumber(), choices.GetNumber(), choices.GetNumber(), &bus);
            host.component->activateBus(choices.GetNumber(), choices.GetNumber(), choices.GetNumber(), 1);
            break;
        }
        case 10:
            host.component->terminate();
            break;
        case 11: {
            auto& view = views[static_cast<size_t>(choices.Below(2))];
            if (!view || !choices.IsLucky()) view.reset(host.controller->createView("editor"));
            if (view) CallView(choices, *view);
            break;
        }
        default:
            host.component->initialize(nullptr);
            host.processor->getLatencySamples();
            host.processor->getTailSamples();
    }
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    Choices choices(data, size);
    std::string savedState;  // of any plug-in, so that whole states are loaded, too
    const auto vst2 = std::make_unique<Vst2Host>(VSTPluginMain);
    Views views;
    const auto vst3 = std::make_unique<Vst3Host>(GetPluginFactory());
    while (!choices.IsOver())
        if (choices.Below(2))
            CallVst2(choices, *vst2->effect, savedState);
        else
            CallVst3(choices, *vst3, views, savedState);
    return 0;
}
