#pragma once

#include <atomic>
#include <memory>
#include <thread>

#include "PluginHost.h"
#include "hosts/vst3/RInterfacePointer.h"
#include "hosts/vst3/Vst3Protocol.h"

// Implements reference counting and queryInterface for the host's objects. The host owns them regardless of
// their references, so a plug-in that keeps a reference for too long is faulty.
template <class Interface>
class HostObject : public Interface {
public:
    Vst3::Result queryInterface(const Vst3::Identifier* interfaceId, void** object) override {
        *object = nullptr;
        if (!Implements(*interfaceId)) return Vst3::kNoInterface;
        ++references;
        *object = static_cast<Interface*>(this);
        return Vst3::kResultOk;
    }
    uint32_t addRef() override { return ++references; }
    uint32_t release() override { return --references; }

    virtual bool Implements(const Vst3::Identifier& interfaceId) const {
        return interfaceId == Vst3::FUnknown::id;
    }

    std::atomic<uint32_t> references = 0;

protected:
    ~HostObject() = default;
};

// The bytes of a saved state. Reading starts at `begin`, because some hosts write data of their own first.
class HostStream final : public HostObject<Vst3::IBStream> {
public:
    HostStream() = default;
    explicit HostStream(std::string_view content, size_t begin = 0) : bytes(content), position(begin) {}

    Vst3::Result read(void* buffer, int32_t size, int32_t* sizeRead) override;
    Vst3::Result write(void* buffer, int32_t size, int32_t* sizeWritten) override;
    Vst3::Result seek(int64_t offset, int32_t origin, int64_t* newPosition) override;
    Vst3::Result tell(int64_t* currentPosition) override;

    std::string bytes;
    size_t position = 0;
    int32_t largestPiece = INT32_MAX;
    bool isFailing = false;  // returns failures, although the data is good
};

class HostEventList final : public HostObject<Vst3::IEventList> {
public:
    int32_t getEventCount() override { return static_cast<int32_t>(events.size()); }
    Vst3::Result getEvent(int32_t index, Vst3::Event* event) override;
    Vst3::Result addEvent(Vst3::Event* event) override;

    std::vector<Vst3::Event> events;
};

class HostValueQueue final : public HostObject<Vst3::IParamValueQueue> {
public:
    uint32_t getParameterId() override { return parameter; }
    int32_t getPointCount() override { return static_cast<int32_t>(points.size()); }
    Vst3::Result getPoint(int32_t index, int32_t* frame, double* value) override;
    Vst3::Result addPoint(int32_t frame, double value, int32_t* index) override;

    uint32_t parameter = 0;
    std::vector<std::pair<int32_t, double>> points;
};

class HostParameterChanges final : public HostObject<Vst3::IParameterChanges> {
public:
    int32_t getParameterCount() override { return static_cast<int32_t>(queues.size()); }
    Vst3::IParamValueQueue* getParameterData(int32_t index) override;
    Vst3::IParamValueQueue* addParameterData(const uint32_t* parameter, int32_t* index) override;

    void Add(uint32_t parameter, double value, int32_t frame);

    std::vector<std::unique_ptr<HostValueQueue>> queues;
};

class Vst3Host final : public PluginHost {
public:
    // Both take over the reference that they are given. Throw an RException if there is no plug-in.
    explicit Vst3Host(Vst3::IPluginFactory* factory);
    explicit Vst3Host(Vst3::IComponent* made);
    ~Vst3Host() override;

    RString GetName() override { return name; }
    int32_t GetInputCount() override { return CountChannels(Vst3::Input); }
    int32_t GetOutputCount() override { return CountChannels(Vst3::Output); }
    int32_t GetLatency() override { return static_cast<int32_t>(processor->getLatencySamples()); }
    double GetTailSeconds() override;

    int32_t GetParameterCount() override { return controller->getParameterCount(); }
    RString GetParameterName(int32_t index) override;
    RString GetParameterText(int32_t index) override;
    double GetParameter(int32_t index) override { return controller->getParamNormalized(GetInfo(index).id); }
    void SetParameter(int32_t index, double value, int32_t frame = 0) override;
    RString GetValueText(int32_t index, double value);
    bool ParseParameter(int32_t index, const RString& text, double& value);
    Vst3::ParameterInfo GetInfo(int32_t index);

    std::string SaveState() override;
    bool LoadState(std::string_view state) override;

    Size GetEditorSize() override;
    bool OpenEditor(void* window) override;
    void CloseEditor() override;
    bool PressKey(char16_t character, int32_t virtualKey, bool isDown = true) override;
    Size ResizeEditor(Size wanted) override;
    Vst3::RInterfacePointer<Vst3::IPlugView> MakeView();

    void Start(double sampleRate, int32_t maximalFrames) override;
    void Process(const std::vector<float*>& inputs, const std::vector<float*>& outputs,
                 int32_t frames) override;
    void Stop() override;

    Vst3::IComponent* component = nullptr;
    Vst3::RInterfacePointer<Vst3::IAudioProcessor> processor;
    Vst3::RInterfacePointer<Vst3::IEditController> controller;
    Vst3::RInterfacePointer<Vst3::IMidiMapping> mapping;
    bool hasDirtyFlag = true;  // false for old hosts, which lack IComponentHandler2

private:
    struct Application final : HostObject<Vst3::IHostApplication> {
        Vst3::Result getName(char16_t* name) override;
        Vst3::Result createInstance(const Vst3::Identifier*, const Vst3::Identifier*, void**) override {
            return Vst3::kNotImplemented;
        }
        bool Implements(const Vst3::Identifier& interfaceId) const override {
            return interfaceId == Vst3::IHostApplication::id || HostObject::Implements(interfaceId);
        }
    };
    struct Handler final : HostObject<Vst3::IComponentHandler> {
        explicit Handler(Vst3Host& owner) : host(owner) {}
        Vst3::Result beginEdit(uint32_t parameter) override;
        Vst3::Result performEdit(uint32_t parameter, double value) override;
        Vst3::Result endEdit(uint32_t parameter) override;
        Vst3::Result restartComponent(int32_t flags) override;
        Vst3::Result queryInterface(const Vst3::Identifier* interfaceId, void** object) override;

        Vst3Host& host;
    };
    struct DirtyFlag final : HostObject<Vst3::IComponentHandler2> {
        explicit DirtyFlag(Vst3Host& owner) : host(owner) {}
        Vst3::Result setDirty(uint8_t state) override;
        Vst3::Result requestOpenEditor(const char*) override { return Vst3::kNotImplemented; }
        Vst3::Result startGroupEdit() override { return Vst3::kNotImplemented; }
        Vst3::Result finishGroupEdit() override { return Vst3::kNotImplemented; }

        Vst3Host& host;
    };
    struct Frame final : HostObject<Vst3::IPlugFrame> {
        explicit Frame(Vst3Host& owner) : host(owner) {}
        Vst3::Result resizeView(Vst3::IPlugView* view, Vst3::ViewRect* size) override;

        Vst3Host& host;
    };

    void Connect();
    void CheckThread(const char* call);
    int32_t CountChannels(int32_t direction);
    void ConvertMIDI(HostEventList& events, HostParameterChanges& parameters);

    RString name = "VST 3 plug-in";
    Application application;
    Handler handler{*this};
    DirtyFlag dirtyFlag{*this};
    Frame plugFrame{*this};
    Vst3::RInterfacePointer<Vst3::IPlugView> view;
    HostParameterChanges changes;
    const std::thread::id guiThread = std::this_thread::get_id();
    double rate = 44100;
};
