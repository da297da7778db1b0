#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

// The parts of the VST 3 protocol on 64-bit systems that this plug-in and its test host use.
//
// The host and the plug-in call each other through tables of virtual functions. A class without a virtual
// destructor and without overloaded functions has exactly the table that the protocol expects, in the order
// of its declarations. Any pointer argument may be null, so there are no references.
namespace Vst3 {

using Result = int32_t;
constexpr Result kResultOk = 0;
constexpr Result kResultTrue = 0;
constexpr Result kResultFalse = 1;
constexpr Result kNoInterface = static_cast<Result>(0x80004002);
constexpr Result kNotImplemented = static_cast<Result>(0x80004001);
constexpr Result kInvalidArgument = static_cast<Result>(0x80070057);

// The id of an interface or a class. Its bytes are in the order of Windows in every build.
struct Identifier {
    std::array<uint8_t, 16> bytes;

    static constexpr Identifier FromWords(uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
        const auto pick = [](uint32_t word, int32_t shift) { return static_cast<uint8_t>(word >> shift); };
        return {{pick(a, 0), pick(a, 8), pick(a, 16), pick(a, 24), pick(b, 16), pick(b, 24), pick(b, 0),
                 pick(b, 8), pick(c, 24), pick(c, 16), pick(c, 8), pick(c, 0), pick(d, 24), pick(d, 16),
                 pick(d, 8), pick(d, 0)}};
    }

    friend bool operator==(const Identifier&, const Identifier&) = default;
};
static_assert(sizeof(Identifier) == 16);

using Text = char16_t[128];
using Speakers = uint64_t;  // one bit for each speaker
constexpr Speakers mono = 0x80000;
constexpr Speakers stereo = 3;
constexpr Speakers eightChannelMusic = 1847;

class FUnknown {
public:
    static constexpr Identifier id = Identifier::FromWords(0, 0, 0xC0000000, 0x00000046);

    virtual Result queryInterface(const Identifier* interfaceId, void** object) = 0;
    virtual uint32_t addRef() = 0;
    virtual uint32_t release() = 0;

protected:
    ~FUnknown() = default;
};

// --- The library ----------------------------------------------------------------------------------------

struct PFactoryInfo {
    char vendor[64];
    char url[256];
    char email[128];
    int32_t flags;

    static constexpr int32_t HasUnicode = 16;
};
static_assert(sizeof(PFactoryInfo) == 452);

struct PClassInfo {
    Identifier id;
    int32_t cardinality;
    char category[32];
    char name[64];
};
static_assert(sizeof(PClassInfo) == 116);

// With Character = char or char16_t; the category texts are 8-bit in both.
template <class Character>
struct ExtendedClassInfo {
    Identifier id;
    int32_t cardinality;
    char category[32];
    Character name[64];
    uint32_t flags;
    char subCategories[128];
    Character vendor[64];
    Character version[64];
    Character sdkVersion[64];
};
using PClassInfo2 = ExtendedClassInfo<char>;
using PClassInfoW = ExtendedClassInfo<char16_t>;
static_assert(sizeof(PClassInfo2) == 440 && sizeof(PClassInfoW) == 696);

class IPluginFactory : public FUnknown {
public:
    static constexpr Identifier id = Identifier::FromWords(0x7A4D811C, 0x52114A1F, 0xAED9D2EE, 0x0B43BF9F);

    virtual Result getFactoryInfo(PFactoryInfo* info) = 0;
    virtual int32_t countClasses() = 0;
    virtual Result getClassInfo(int32_t index, PClassInfo* info) = 0;
    virtual Result createInstance(const Identifier* classId, const Identifier* interfaceId,
                                  void** object) = 0;

protected:
    ~IPluginFactory() = default;
};

class IPluginFactory2 : public IPluginFactory {
public:
    static constexpr Identifier id = Identifier::FromWords(0x0007B650, 0xF24B4C0B, 0xA464EDB9, 0xF00B2ABB);

    virtual Result getClassInfo2(int32_t index, PClassInfo2* info) = 0;

protected:
    ~IPluginFactory2() = default;
};

class IPluginFactory3 : public IPluginFactory2 {
public:
    static constexpr Identifier id = Identifier::FromWords(0x4555A2AB, 0xC1234E57, 0x9B122910, 0x36878931);

    virtual Result getClassInfoUnicode(int32_t index, PClassInfoW* info) = 0;
    virtual Result setHostContext(FUnknown* context) = 0;

protected:
    ~IPluginFactory3() = default;
};

// --- The host -------------------------------------------------------------------------------------------

class IHostApplication : public FUnknown {
public:
    static constexpr Identifier id = Identifier::FromWords(0x58E595CC, 0xDB2D4969, 0x8B6AAF8C, 0x36A664E5);

    virtual Result getName(char16_t* name) = 0;  // a Text
    virtual Result createInstance(const Identifier* classId, const Identifier* interfaceId,
                                  void** object) = 0;

protected:
    ~IHostApplication() = default;
};

class IComponentHandler : public FUnknown {
public:
    virtual Result beginEdit(uint32_t parameter) = 0;
    virtual Result performEdit(uint32_t parameter, double value) = 0;
    virtual Result endEdit(uint32_t parameter) = 0;
    virtual Result restartComponent(int32_t flags) = 0;

    static constexpr int32_t LatencyChanged = 8;

protected:
    ~IComponentHandler() = default;
};

// An extension of IComponentHandler, which many hosts have.
class IComponentHandler2 : public FUnknown {
public:
    static constexpr Identifier id = Identifier::FromWords(0xF040B4B3, 0xA36045EC, 0xABCDC045, 0xB4D5A2CC);

    virtual Result setDirty(uint8_t state) = 0;  // 1: there is something to save
    virtual Result requestOpenEditor(const char* viewName) = 0;
    virtual Result startGroupEdit() = 0;
    virtual Result finishGroupEdit() = 0;

protected:
    ~IComponentHandler2() = default;
};

class IBStream : public FUnknown {
public:
    virtual Result read(void* buffer, int32_t size, int32_t* sizeRead) = 0;
    virtual Result write(void* buffer, int32_t size, int32_t* sizeWritten) = 0;
    virtual Result seek(int64_t offset, int32_t origin, int64_t* position) = 0;
    virtual Result tell(int64_t* position) = 0;

protected:
    ~IBStream() = default;
};

// --- A block of sound -------------------------------------------------------------------------------------

// The values of one parameter within a block, in the order of their frames.
class IParamValueQueue : public FUnknown {
public:
    virtual uint32_t getParameterId() = 0;
    virtual int32_t getPointCount() = 0;
    virtual Result getPoint(int32_t index, int32_t* frame, double* value) = 0;
    virtual Result addPoint(int32_t frame, double value, int32_t* index) = 0;

protected:
    ~IParamValueQueue() = default;
};

class IParameterChanges : public FUnknown {
public:
    virtual int32_t getParameterCount() = 0;
    virtual IParamValueQueue* getParameterData(int32_t index) = 0;
    virtual IParamValueQueue* addParameterData(const uint32_t* parameter, int32_t* index) = 0;

protected:
    ~IParameterChanges() = default;
};

struct Event {
    int32_t bus;
    int32_t frame;
    double position;  // in quarter notes
    uint16_t flags;
    uint16_t type;
    union {
        struct {
            int16_t channel;
            int16_t pitch;
            float tuning;
            float velocity;  // 0 to 1
            int32_t length;
            int32_t noteId;
        } noteOn;
        struct {
            int16_t channel;
            int16_t pitch;
            float velocity;
            int32_t noteId;
            float tuning;
        } noteOff;
        struct {
            uint32_t size;
            uint32_t type;
            const uint8_t* bytes;
        } data;
        uint64_t reserved[3];
    };

    enum Type : uint16_t { NoteOn = 0, NoteOff = 1, Data = 2 };
};
static_assert(sizeof(Event) == 48 && offsetof(Event, type) == 18 && offsetof(Event, noteOn) == 24);

class IEventList : public FUnknown {
public:
    virtual int32_t getEventCount() = 0;
    virtual Result getEvent(int32_t index, Event* event) = 0;
    virtual Result addEvent(Event* event) = 0;

protected:
    ~IEventList() = default;
};

struct ProcessSetup {
    enum Mode : int32_t { RealTime, Prefetch, Offline };

    int32_t mode = RealTime;
    int32_t sampleSize = 0;  // of SampleSize
    int32_t maximalFrames = 0;
    double sampleRate = 0;
};
static_assert(sizeof(ProcessSetup) == 24 && offsetof(ProcessSetup, sampleRate) == 16);

enum SampleSize : int32_t { Bits32 = 0, Bits64 = 1 };

struct AudioBusBuffers {
    int32_t numChannels = 0;
    uint64_t silenceFlags = 0;
    float** channels = nullptr;
};
static_assert(sizeof(AudioBusBuffers) == 24 && offsetof(AudioBusBuffers, channels) == 16);

// The host's transport state. Positions are in quarter notes.
struct ProcessContext {
    uint32_t state = 0;
    double sampleRate = 0;
    int64_t frame = 0;
    int64_t nanoseconds = 0;
    int64_t continuousFrame = 0;
    double position = 0;
    double barStart = 0;
    double cycleStart = 0;
    double cycleEnd = 0;
    double tempo = 0;
    int32_t signatureNumerator = 0;
    int32_t signatureDenominator = 0;
    int32_t chord = 0;
    int32_t filmOffset = 0;
    uint32_t filmRate[2] = {};
    int32_t framesToClock = 0;

    enum State : uint32_t {
        IsPlaying = 0x2,
        IsCycling = 0x4,
        HasPosition = 0x200,
        HasTempo = 0x400,
        HasBarStart = 0x800,
        HasSignature = 0x2000,
    };
};
static_assert(sizeof(ProcessContext) == 112 && offsetof(ProcessContext, position) == 40);
static_assert(offsetof(ProcessContext, tempo) == 72 && offsetof(ProcessContext, signatureDenominator) == 84);

struct ProcessData {
    int32_t mode = 0;
    int32_t sampleSize = 0;
    int32_t numSamples = 0;
    int32_t numInputs = 0;  // buses
    int32_t numOutputs = 0;
    AudioBusBuffers* inputs = nullptr;
    AudioBusBuffers* outputs = nullptr;
    IParameterChanges* inputParameterChanges = nullptr;
    IParameterChanges* outputParameterChanges = nullptr;
    IEventList* inputEvents = nullptr;
    IEventList* outputEvents = nullptr;
    ProcessContext* processContext = nullptr;
};
static_assert(sizeof(ProcessData) == 80 && offsetof(ProcessData, inputs) == 24);
static_assert(offsetof(ProcessData, processContext) == 72);

// --- The plug-in -----------------------------------------------------------------------------------------

enum MediaType : int32_t { Audio = 0, Events = 1 };
enum Direction : int32_t { Input = 0, Output = 1 };

struct BusInfo {
    int32_t media;
    int32_t direction;
    int32_t channelCount;
    Text name;
    int32_t type;
    uint32_t flags;

    enum Type : int32_t { Main = 0, Auxiliary = 1 };
    static constexpr uint32_t IsActiveAtFirst = 1;
};
static_assert(sizeof(BusInfo) == 276 && offsetof(BusInfo, type) == 268);

struct ParameterInfo {
    uint32_t id;
    Text title;
    Text shortTitle;
    Text units;
    int32_t stepCount;  // 0: continuous
    double defaultValue;
    int32_t unit;
    int32_t flags;

    enum Flag : int32_t { CanAutomate = 1, IsHidden = 16, IsBypass = 65536 };
};
static_assert(sizeof(ParameterInfo) == 792 && offsetof(ParameterInfo, defaultValue) == 776);

class IPluginBase : public FUnknown {
public:
    static constexpr Identifier id = Identifier::FromWords(0x22888DDB, 0x156E45AE, 0x8358B348, 0x08190625);

    virtual Result initialize(FUnknown* context) = 0;
    virtual Result terminate() = 0;

protected:
    ~IPluginBase() = default;
};

class IComponent : public IPluginBase {
public:
    static constexpr Identifier id = Identifier::FromWords(0xE831FF31, 0xF2D54301, 0x928EBBEE, 0x25697802);

    virtual Result getControllerClassId(Identifier* classId) = 0;
    virtual Result setIoMode(int32_t mode) = 0;
    virtual int32_t getBusCount(int32_t media, int32_t direction) = 0;
    virtual Result getBusInfo(int32_t media, int32_t direction, int32_t index, BusInfo* info) = 0;
    virtual Result getRoutingInfo(void* input, void* output) = 0;
    virtual Result activateBus(int32_t media, int32_t direction, int32_t index, uint8_t state) = 0;
    virtual Result setActive(uint8_t state) = 0;
    virtual Result setState(IBStream* stream) = 0;
    virtual Result getState(IBStream* stream) = 0;

protected:
    ~IComponent() = default;
};

class IAudioProcessor : public FUnknown {
public:
    static constexpr Identifier id = Identifier::FromWords(0x42043F99, 0xB7DA453C, 0xA569E79D, 0x9AAEC33D);

    virtual Result setBusArrangements(Speakers* inputs, int32_t inputCount, Speakers* outputs,
                                      int32_t outputCount) = 0;
    virtual Result getBusArrangement(int32_t direction, int32_t index, Speakers* speakers) = 0;
    virtual Result canProcessSampleSize(int32_t sampleSize) = 0;
    virtual uint32_t getLatencySamples() = 0;
    virtual Result setupProcessing(ProcessSetup* setup) = 0;
    virtual Result setProcessing(uint8_t state) = 0;
    virtual Result process(ProcessData* data) = 0;
    virtual uint32_t getTailSamples() = 0;

    static constexpr uint32_t infiniteTail = 0xFFFFFFFF;

protected:
    ~IAudioProcessor() = default;
};

// In pixels. The right and the bottom side aren't part of the view.
struct ViewRect {
    int32_t left = 0;
    int32_t top = 0;
    int32_t right = 0;
    int32_t bottom = 0;
};
static_assert(sizeof(ViewRect) == 16);

class IPlugView;

// The host's side of a view.
class IPlugFrame : public FUnknown {
public:
    // Hosts that agree call the view's onSize before they return.
    virtual Result resizeView(IPlugView* view, ViewRect* size) = 0;

protected:
    ~IPlugFrame() = default;
};

class IPlugView : public FUnknown {
public:
    static constexpr Identifier id = Identifier::FromWords(0x5BC32507, 0xD06049EA, 0xA6151B52, 0x2B755B29);

    virtual Result isPlatformTypeSupported(const char* type) = 0;
    virtual Result attached(void* parent, const char* type) = 0;  // the view becomes a part of that window
    virtual Result removed() = 0;
    virtual Result onWheel(float distance) = 0;
    virtual Result onKeyDown(char16_t character, int16_t virtualKey, int16_t modifiers) = 0;
    virtual Result onKeyUp(char16_t character, int16_t virtualKey, int16_t modifiers) = 0;
    virtual Result getSize(ViewRect* size) = 0;
    virtual Result onSize(ViewRect* size) = 0;
    virtual Result onFocus(uint8_t state) = 0;
    virtual Result setFrame(IPlugFrame* frame) = 0;
    virtual Result canResize() = 0;
    virtual Result checkSizeConstraint(ViewRect* size) = 0;  // changes it to a size that the view can have

protected:
    ~IPlugView() = default;
};

class IEditController : public IPluginBase {
public:
    static constexpr Identifier id = Identifier::FromWords(0xDCD7BBE3, 0x7742448D, 0xA874AACC, 0x979C759E);

    virtual Result setComponentState(IBStream* stream) = 0;
    virtual Result setState(IBStream* stream) = 0;
    virtual Result getState(IBStream* stream) = 0;
    virtual int32_t getParameterCount() = 0;
    virtual Result getParameterInfo(int32_t index, ParameterInfo* info) = 0;
    virtual Result getParamStringByValue(uint32_t parameter, double value, char16_t* text) = 0;  // a Text
    virtual Result getParamValueByString(uint32_t parameter, char16_t* text, double* value) = 0;
    virtual double normalizedParamToPlain(uint32_t parameter, double value) = 0;
    virtual double plainParamToNormalized(uint32_t parameter, double value) = 0;
    virtual double getParamNormalized(uint32_t parameter) = 0;
    virtual Result setParamNormalized(uint32_t parameter, double value) = 0;
    virtual Result setComponentHandler(IComponentHandler* handler) = 0;
    virtual IPlugView* createView(const char* name) = 0;

protected:
    ~IEditController() = default;
};

class IMidiMapping : public FUnknown {
public:
    static constexpr Identifier id = Identifier::FromWords(0xDF0FF9F7, 0x49B74669, 0xB63AB732, 0x7ADBF5E5);

    virtual Result getMidiControllerAssignment(int32_t bus, int16_t channel, int16_t controller,
                                               uint32_t* parameter) = 0;

protected:
    ~IMidiMapping() = default;
};

// For plug-ins whose component and controller are two objects.
class IConnectionPoint : public FUnknown {
public:
    static constexpr Identifier id = Identifier::FromWords(0x70A4156F, 0x6E6E4026, 0x989148BF, 0xAA60D8D1);

    virtual Result connect(IConnectionPoint* other) = 0;
    virtual Result disconnect(IConnectionPoint* other) = 0;
    virtual Result notify(void* message) = 0;

protected:
    ~IConnectionPoint() = default;
};

}  // namespace Vst3
