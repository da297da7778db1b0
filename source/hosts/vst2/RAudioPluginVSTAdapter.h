#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <vector>

#include "hosts/RBlockTryLock.h"
#include "hosts/RHostBridge.h"
#include "hosts/RHostEdits.h"
#include "hosts/ROutgoingQueue.h"
#include "hosts/vst2/Vst2Protocol.h"
#include "module/RModuleReference.h"
#include "plugin/RAudioPluginAdapter.h"

namespace Vst2 {

// Adapts the plug-in to a VST 2 host. The host gets an AEffect record and calls the functions in it, on any
// thread. It deletes the adapter with effClose.
class RAudioPluginVSTAdapter final : public RAudioPluginAdapter {
public:
    RAudioPluginVSTAdapter(RequestFunction hostCallback, std::unique_ptr<RAudioPlugin> plugin);
    ~RAudioPluginVSTAdapter();

    AEffect* GetEffect() noexcept { return &effect; }

    void SendAutomation(int32_t index, double value) override;
    void SendBypassAutomation(bool) override { plugin.MarkEdited(); }  // VST 2 has no parameter for it
    void BeginEdit() override { edits.Begin(); }
    void EndEdit() override { edits.End(); }
    void ReportEdit() override { CallHost(audioMasterUpdateDisplay); }
    void GenerateMIDIEvent(int32_t frame, const std::array<uint8_t, 4>& message) override;
    void ReportLatency() override;
    bool ChangeEditorSize(int32_t width, int32_t height) override;

private:
    friend RHostEdits<RAudioPluginVSTAdapter>;

    // Returns the adapter that a record of the host belongs to.
    static RAudioPluginVSTAdapter& Get(AEffect* record) {
        return *static_cast<RAudioPluginVSTAdapter*>(record->object);
    }
    static intptr_t Dispatch(AEffect* record, int32_t opcode, int32_t index, intptr_t value, void* pointer,
                             float option);
    intptr_t HandleRequest(int32_t opcode, int32_t index, intptr_t value, void* pointer, float option);

    // Sound, MIDI and time.
    void process(float** inputs, float** outputs, int32_t frames);  // adds to the outputs
    void processReplacing(float** inputs, float** outputs, int32_t frames);
    void PerformProcessing(float** inputs, float** outputs, int32_t frames, bool replacing);
    void PrepareProcessing();
    void processEvents(const EventBlock* block);
    void SendQueuedMIDIEvents();
    void resume();
    int32_t GetTailSize() const;

    // Parameters and the state.
    void setParameter(int32_t index, float value);
    float getParameter(int32_t index) const;
    bool getParameterName(int32_t index, void* text) const;
    bool getParameterDisplay(int32_t index, void* text) const;
    bool getParameterLabel(int32_t index, void* text) const;
    int32_t getChunk(const void** bytes);
    bool setChunk(const void* bytes, intptr_t size);
    void KeepChunk(const RSharedBuffer& state);

    // The editor.
    bool getRect(const EditorRect** rect);
    bool open(void* hostWindow);
    bool HandleKey(int32_t character, intptr_t virtualKey, bool isDown);

    // Names, channels and capabilities.
    bool getEffectName(void* text) const;
    bool getProductString(void* text) const;
    bool getVendorString(void* text) const;
    bool getInputProperties(int32_t index, PinProperties* pin) const;
    bool getOutputProperties(int32_t index, PinProperties* pin) const;
    bool DescribePin(const RStringList& names, int32_t index, PinProperties* pin) const;
    bool getSpeakerArrangement(void** input, void** output) const;
    bool setSpeakerArrangement(const SpeakerArrangement* input, const SpeakerArrangement* output);
    int32_t canDo(const char* ability) const;

    void DescribeChannels();
    const SongTime* GetSongTime(int32_t fields);
    void Report(int32_t index, double value);
    void BeginHostEdit(uint32_t index) { CallHost(audioMasterBeginEdit, static_cast<int32_t>(index)); }
    void EndHostEdit(uint32_t index) { CallHost(audioMasterEndEdit, static_cast<int32_t>(index)); }
    intptr_t CallHost(HostOpcode opcode, int32_t index = 0, intptr_t value = 0, void* pointer = nullptr,
                      float option = 0) {
        return host(&effect, opcode, index, value, pointer, option);
    }

    const RModuleReference module;
    const RequestFunction host;
    AEffect effect;
    // False until the first request of the host. Before that, it expects no calls about the record.
    std::atomic<bool> isKnownToHost = false;

    // The channel counts that the host last asked for. If one is lower than that of a group, the host only
    // gives this many pointers.
    std::atomic<int32_t> inputChannels = INT32_MAX;
    std::atomic<int32_t> outputChannels = INT32_MAX;

    // Hosts may save on several threads at once. So each thread has a state of its own, which the host reads
    // until that thread asks for the next one.
    struct Chunk {
        uint64_t thread;
        RSharedBuffer state;
    };
    RLock chunksLock;
    std::vector<Chunk> chunks;

    // The automation that is being reported to the host. Hosts answer by calling setParameter on the same
    // thread, which then does nothing.
    std::atomic<uint64_t> reportingThread = 0;
    std::atomic<int32_t> reportedParameter = 0;

    RHostEdits<RAudioPluginVSTAdapter> edits{*this};
    std::atomic<uint64_t> guiThread = 0;  // that last opened the editor
    RBlockTryLock::Owner blockOwner = 0;

    RLock rectLock;
    EditorRect editorRect;  // the host reads it until it asks again

    ROutgoingQueue<MidiEvent> outgoingMIDI;
    std::vector<std::byte> outgoingBlock;

    RAudioPlugin& plugin;
    RHostBridge bridge;  // owns the plug-in; declared last, because its destructor may call the adapter
};

}  // namespace Vst2
