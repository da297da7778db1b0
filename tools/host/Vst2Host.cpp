#include "Vst2Host.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "foundation/RException.h"

using namespace Vst2;

Vst2Host::Vst2Host(const Entry& entry) {
    effect = entry(Answer);
    if (!effect || effect->magic != effectMagic) throw RException("The library gives no VST 2 plug-in.");
    effect->user = this;
    Ask(effOpen);
}

Vst2Host::~Vst2Host() {
    effect->user = nullptr;
    Ask(effClose);
}

// Until the constructor has set effect->user, the plug-in may ask for the version only.
intptr_t Vst2Host::Answer(AEffect* effect, int32_t opcode, int32_t index, intptr_t value, void* pointer,
                          float option) {
    if (opcode == audioMasterVersion) return 2400;
    if (!effect || !effect->user) return 0;
    auto& host = *static_cast<Vst2Host*>(effect->user);
    switch (opcode) {
        case audioMasterAutomate:
            host.edits.push_back({index, option});
            if (host.onEdit) host.onEdit(host.edits.back());
            return 0;
        case audioMasterWantMidi:
            return 1;
        case audioMasterGetTime:
            return reinterpret_cast<intptr_t>(&host.songTime);
        case audioMasterProcessEvents: {
            const auto* const block = static_cast<const EventBlock*>(pointer);
            MidiEvent* const* const events = block->events;
            for (int32_t i = 0; i < block->count; ++i)
                host.playedMIDI.push_back(
                    {events[i]->frame,
                     {events[i]->message[0], events[i]->message[1], events[i]->message[2]}});
            return 1;
        }
        case audioMasterIOChanged:
            ++host.latencyChanges;
            if (host.onLatencyChange) host.onLatencyChange();
            return 1;
        case audioMasterSizeWindow:
            return host.onEditorSize && host.onEditorSize({index, static_cast<int32_t>(value)});
        case audioMasterGetCurrentProcessLevel:
            return host.isRendering ? ProcessLevel::Offline : 0;
        case audioMasterUpdateDisplay:
            host.RequestSave();
            return 1;
        case audioMasterBeginEdit:
            host.BeginEdit(index);
            return 1;
        case audioMasterEndEdit:
            host.EndEdit(index);
            return 1;
        default:
            host.faults.push_back("an unknown request: " + std::to_string(opcode));
            return 0;
    }
}

RString Vst2Host::GetText(int32_t opcode, int32_t index) {
    char text[256];
    std::fill(std::begin(text), std::end(text), '\xFF');
    Ask(opcode, index, 0, text);
    const auto length = static_cast<size_t>(std::find(std::begin(text), std::end(text), '\0') - text);
    if (length == sizeof text) {
        faults.push_back("a text without an end");
        return {};
    }
    // The room that hosts have in practice; the protocol guarantees even less.
    const size_t room =
        opcode == effGetEffectName || opcode == effGetProductString || opcode == effGetVendorString ? 31 : 24;
    if (length > room)
        faults.push_back("a text that is too long for many hosts: " + std::string(text, length));
    return RString::FromUTF8({text, length});
}

RString Vst2Host::GetParameterText(int32_t index) {
    RString text = GetText(effGetParamDisplay, index);
    const RString units = GetText(effGetParamLabel, index);
    return units.IsEmpty() ? text : text + " " + units;
}

double Vst2Host::GetTailSeconds() {
    const auto tail = static_cast<int32_t>(Ask(effGetTailSize));
    if (tail == INT32_MAX) return std::numeric_limits<double>::infinity();
    return tail <= 1 ? 0 : tail / rate;
}

void Vst2Host::SetParameter(int32_t index, double value, int32_t frame) {
    if (frame == 0) return effect->setParameter(effect, index, static_cast<float>(value));
    changes.push_back({frame, index, static_cast<float>(value)});
    std::stable_sort(changes.begin(), changes.end(),
                     [](const Change& a, const Change& b) { return a.frame < b.frame; });
}

std::string Vst2Host::SaveState() {
    const char* bytes = nullptr;
    const auto size = static_cast<size_t>(Ask(effGetChunk, 0, 0, &bytes));
    return size > 0 ? std::string(bytes, size) : std::string();
}

bool Vst2Host::LoadState(std::string_view state) {
    return Ask(effSetChunk, 0, static_cast<intptr_t>(state.size()), const_cast<char*>(state.data()));
}

PluginHost::Size Vst2Host::GetEditorSize() {
    const EditorRect* rect = nullptr;
    if (!Ask(effEditGetRect, 0, 0, &rect)) return {};
    return {rect->right - rect->left, rect->bottom - rect->top};
}

void Vst2Host::Start(double sampleRate, int32_t maximalFrames) {
    rate = sampleRate;
    Ask(effSetSampleRate, 0, 0, nullptr, static_cast<float>(sampleRate));
    Ask(effSetBlockSize, 0, maximalFrames);
    Ask(effMainsChanged, 0, 1);
}

void Vst2Host::Stop() {
    Ask(effMainsChanged, 0, 0);
}

void Vst2Host::SendMIDI() {
    if (midiToPlay.empty()) return;
    std::vector<MidiEvent> events;
    for (const MIDIMessage& message : midiToPlay)
        events.push_back({.type = MidiEvent::midiType,
                          .byteSize = sizeof(MidiEvent),
                          .frame = message.frame,
                          .message = {message.bytes[0], message.bytes[1], message.bytes[2]}});
    midiToPlay.clear();
    std::vector<intptr_t> block{static_cast<intptr_t>(events.size()), 0};
    for (MidiEvent& event : events)
        block.push_back(reinterpret_cast<intptr_t>(&event));
    Ask(effProcessEvents, 0, 0, block.data());
}

// VST 2 sets parameters only at the beginning of a block, so hosts split blocks where a parameter changes.
void Vst2Host::Process(const std::vector<float*>& inputs, const std::vector<float*>& outputs,
                       int32_t frames) {
    std::vector<float*> in = inputs;
    std::vector<float*> out = outputs;
    in.resize(std::max(in.size(), static_cast<size_t>(effect->numInputs)));
    out.resize(std::max(out.size(), static_cast<size_t>(effect->numOutputs)));
    SendMIDI();
    int32_t start = 0;
    do {
        while (!changes.empty() && changes.front().frame <= start) {
            effect->setParameter(effect, changes.front().parameter, changes.front().value);
            changes.erase(changes.begin());
        }
        const int32_t end = changes.empty() ? frames : std::min(frames, changes.front().frame);
        songTime = {.sampleRate = rate,
                    .position = song.position,
                    .tempo = song.tempo,
                    .barStart = std::floor(song.position / song.signatureNumerator) * song.signatureNumerator,
                    .signatureNumerator = song.signatureNumerator,
                    .signatureDenominator = song.signatureDenominator,
                    .flags = SongTime::HasPosition | SongTime::HasTempo | SongTime::HasBarStart |
                             SongTime::HasSignature | (song.isPlaying ? SongTime::IsPlaying : 0)};
        effect->processReplacing(effect, in.data(), out.data(), end - start);
        Advance(end - start, rate);
        for (std::vector<float*>* channels : {&in, &out})
            for (float*& channel : *channels)
                if (channel) channel += end - start;
        start = end;
    } while (start < frames);
}
