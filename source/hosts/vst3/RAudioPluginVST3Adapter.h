#pragma once

#include <atomic>
#include <cstdint>
#include <map>
#include <memory>
#include <span>
#include <vector>

#include "hosts/RBlockTryLock.h"
#include "hosts/RHostBridge.h"
#include "hosts/RHostEdits.h"
#include "hosts/ROutgoingQueue.h"
#include "hosts/vst3/RInterfacePointer.h"
#include "hosts/vst3/Vst3Protocol.h"
#include "module/RModuleReference.h"
#include "platform/RSystemThread.h"
#include "plugin/RAudioPluginAdapter.h"

namespace Vst3 {

// Adapts the plug-in to a VST 3 host. Component, processor, controller and MIDI mapping are one object, which
// is deleted with its last reference. The host calls it on any thread and in any order.
class RAudioPluginVST3Adapter final : public IComponent,
                                      public IAudioProcessor,
                                      public IEditController,
                                      public IMidiMapping,
                                      public IConnectionPoint,
                                      public RAudioPluginAdapter {
public:
    // The ids of parameters are their indexes in the plug-in. MIDI controllers and the bypass have these.
    static constexpr uint32_t firstController = 10000;
    static constexpr uint32_t controllerCount = 130;  // 128: aftertouch, 129: pitch bend
    static constexpr uint32_t bypassParameter = 32767;

    explicit RAudioPluginVST3Adapter(std::unique_ptr<RAudioPlugin> ownedPlugin);

    Result queryInterface(const Identifier* interfaceId, void** object) override;
    uint32_t addRef() override { return ++referenceCount; }
    uint32_t release() override;

    // Hosts that treat component and controller as two objects call both of these functions twice.
    Result initialize(FUnknown* context) override;
    Result terminate() override;

    // The functions of the component.
    Result getControllerClassId(Identifier*) override { return kResultFalse; }  // this object has both roles
    Result setIoMode(int32_t) override { return kNotImplemented; }
    int32_t getBusCount(int32_t media, int32_t direction) override;
    Result getBusInfo(int32_t media, int32_t direction, int32_t index, BusInfo* info) override;
    Result getRoutingInfo(void*, void*) override { return kNotImplemented; }
    Result activateBus(int32_t media, int32_t direction, int32_t index, uint8_t state) override;
    Result setActive(uint8_t state) override;
    Result setState(IBStream* stream) override;  // also of the controller
    Result getState(IBStream* stream) override;

    // The functions of the processor.
    Result setBusArrangements(Speakers* inputs, int32_t inputCount, Speakers* outputs,
                              int32_t outputCount) override;
    Result getBusArrangement(int32_t direction, int32_t index, Speakers* speakers) override;
    Result canProcessSampleSize(int32_t size) override { return size == Bits32 ? kResultTrue : kResultFalse; }
    uint32_t getLatencySamples() override;
    Result setupProcessing(ProcessSetup* setup) override;
    Result setProcessing(uint8_t state) override;
    Result process(ProcessData* data) override;
    uint32_t getTailSamples() override;

    // The functions of the controller.
    Result setComponentState(IBStream*) override;
    int32_t getParameterCount() override;
    Result getParameterInfo(int32_t index, ParameterInfo* info) override;
    Result getParamStringByValue(uint32_t parameter, double value, char16_t* text) override;
    Result getParamValueByString(uint32_t parameter, char16_t* text, double* value) override;
    double normalizedParamToPlain(uint32_t, double value) override { return value; }
    double plainParamToNormalized(uint32_t, double value) override { return value; }
    double getParamNormalized(uint32_t parameter) override;
    Result setParamNormalized(uint32_t parameter, double value) override;
    Result setComponentHandler(IComponentHandler* newHandler) override;
    IPlugView* createView(const char* viewName) override;

    Result getMidiControllerAssignment(int32_t bus, int16_t channel, int16_t controller,
                                       uint32_t* parameter) override;

    // Hosts only need these if the controller is a separate object.
    Result connect(IConnectionPoint*) override { return kResultOk; }
    Result disconnect(IConnectionPoint*) override { return kResultOk; }
    Result notify(void*) override { return kResultFalse; }

    // Calls from the plug-in to the host.
    void SendAutomation(int32_t index, double value) override;
    void SendBypassAutomation(bool isOn) override;
    void BeginEdit() override { edits.Begin(); }
    void EndEdit() override { edits.End(); }
    void ReportEdit() override;
    void GenerateMIDIEvent(int32_t frame, const std::array<uint8_t, 4>& message) override;
    void ReportLatency() override;
    bool ChangeEditorSize(int32_t width, int32_t height) override;

private:
    class REditor;
    friend RHostEdits<RAudioPluginVST3Adapter>;

    struct Bus {
        RString name;
        int32_t type = BusInfo::Main;
        uint32_t flags = BusInfo::IsActiveAtFirst;
        Speakers speakers = stereo;
    };
    struct Value {
        uint32_t parameter;
        double value;
    };
    // The id of the thread that is doing something at the moment; if there are several, that of the last one.
    using ThreadMark = std::atomic<uint64_t>;
    // Marks the calling thread for the duration of a scope.
    class MarkedThread {
    public:
        explicit MarkedThread(ThreadMark& marked) : mark(marked), before(marked.exchange(RGetThreadId())) {}
        ~MarkedThread() { mark = before; }
        MarkedThread(const MarkedThread&) = delete;
        MarkedThread& operator=(const MarkedThread&) = delete;

    private:
        ThreadMark& mark;
        const uint64_t before;
    };

    ~RAudioPluginVST3Adapter() = default;

    bool IsPluginParameter(uint32_t parameter) const {
        return parameter < static_cast<uint32_t>(plugin.GetParameterCount());
    }

    void SetupBuses();
    Bus* FindBus(int32_t media, int32_t direction, int32_t index);
    static int32_t CountChannels(const std::vector<Bus>& group);
    bool Arrange(std::vector<Bus>& buses, const Speakers* requested, int32_t requestedCount) const;

    void ApplyParameterChanges(IParameterChanges& changes, bool hasSound);
    void ApplyParameterChange(uint32_t parameter, double value, int32_t frame);
    void SetValue(uint32_t parameter, double value, int32_t frame = RHostBridge::immediately);
    void ReadTime(const ProcessContext& context);
    void ReadEvents(IEventList& events);
    void PlayNote(int32_t frame, int32_t channel, int32_t key, float velocity, bool isOn);
    void ProcessSound(const ProcessData& data);
    static void ClearUnwrittenOutputs(const ProcessData& data, std::span<float* const> written);
    void SendOutgoing(const ProcessData& data);

    void Report(uint32_t parameter, double value);
    void BeginHostEdit(uint32_t parameter);
    void EndHostEdit(uint32_t parameter);
    void ReportPendingLatency();
    void ApplyUnprocessed();
    void ForgetUnprocessed();

    const RModuleReference module;
    std::atomic<uint32_t> referenceCount = 1;
    std::atomic<bool> isInitialized = false;

    std::vector<Bus> buses[2][2];  // by MediaType and Direction

    // Edits and restarts may only be sent to it on `guiThread`.
    RInterfacePointer<IComponentHandler> handler;
    ThreadMark guiThread = 0;
    RHostEdits<RAudioPluginVST3Adapter> edits{*this};
    // For each parameter, whether it is between beginEdit and endEdit. The host also sends the user's changes
    // to the processor, sometimes a block later, when the knob has already moved on. These are ignored.
    std::vector<std::atomic<bool>> isBeingEdited;

    // The view that shows the editor. Hosts create others only to check whether there is an editor.
    REditor* attachedView = nullptr;

    ThreadMark setupThread = 0;    // that is setting up: the host asks for the latency afterwards
    ThreadMark loadingThread = 0;  // that is loading a state: the host asks for all values afterwards
    RBlockTryLock::Owner blockOwner = 0;
    std::atomic<bool> isProcessing = false;
    std::atomic<bool> isLatencyUnreported = false;

    // The values that the host has set in the controller. It sends the same values to the processor with the
    // next block. If no block comes, because the track is muted, these count.
    struct {
        RLock lock;
        uint32_t block = 0;
        std::map<uint32_t, double> values;
    } unprocessed;
    std::atomic<uint32_t> startedBlockCount = 0;
    std::atomic<uint32_t> blockCount = 0;  // number of blocks whose parameters have been applied

    ROutgoingQueue<Value> outgoingValues;
    ROutgoingQueue<Event> outgoingEvents;

    RAudioPlugin& plugin;
    RHostBridge bridge;  // owns the plug-in; declared last, because its destructor may call the adapter
};

}  // namespace Vst3
