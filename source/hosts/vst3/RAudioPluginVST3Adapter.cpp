#include "hosts/vst3/RAudioPluginVST3Adapter.h"

#include <algorithm>
#include <bit>
#include <string>
#include <utility>

#include "hosts/RHostCall.h"
#include "hosts/vst3/RText.h"

namespace Vst3 {

RAudioPluginVST3Adapter::RAudioPluginVST3Adapter(std::unique_ptr<RAudioPlugin> ownedPlugin)
    : isBeingEdited(static_cast<size_t>(ownedPlugin->GetParameterCount())),
      plugin(*ownedPlugin),
      bridge(std::move(ownedPlugin)) {}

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
    const uint32_t remaining = --referenceCount;
    if (remaining == 0)
        RHandleHostCall("RAudioPluginVST3Adapter::~RAudioPluginVST3Adapter", [&] { delete this; });
    return remaining;
}

// --- Component ------------------------------------------------------------------------------------------

Result RAudioPluginVST3Adapter::initialize(FUnknown*) {
    if (isInitialized.exchange(true)) return kResultOk;
    RHandleHostCall("RAudioPluginVST3Adapter::initialize", [&] {
        const MarkedThread marked(setupThread);
        guiThread = RGetThreadId();
        plugin.SetHostAdapter(this, "VST3");
        SetupBuses();
        plugin.SetChannelCounts(CountChannels(buses[Audio][Input]), CountChannels(buses[Audio][Output]));
        bridge.SetSampleRate(44100);
    });
    return kResultOk;
}

// The view, and the host's window around it, may still be open.
Result RAudioPluginVST3Adapter::terminate() {
    RHandleHostCall("RAudioPluginVST3Adapter::terminate", [&] {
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
    info->channelCount = media == Events ? midiChannels : std::popcount(bus->speakers);
    WriteText(bus->name, info->name);
    info->type = bus->type;
    info->flags = bus->flags;
    return kResultOk;
}

// The state isn't needed, because the pointers in each block show which buses are in use.
Result RAudioPluginVST3Adapter::activateBus(int32_t media, int32_t direction, int32_t index, uint8_t) {
    return FindBus(media, direction, index) ? kResultOk : kInvalidArgument;
}

// Everything has been prepared before, because some hosts process without activating.
Result RAudioPluginVST3Adapter::setActive(uint8_t state) {
    if (state) bridge.Restart();
    return kResultOk;
}

Result RAudioPluginVST3Adapter::getState(IBStream* stream) {
    if (!stream) return kInvalidArgument;
    return RHandleHostCall("RAudioPluginVST3Adapter::getState", kResultFalse, [&] {
        ApplyUnprocessed();
        const RSharedBuffer state = bridge.SaveState();
        if (!state) return kResultFalse;
        auto* const bytes = const_cast<char*>(state->data());
        const auto size = static_cast<int32_t>(state->size());
        int32_t done = 0;
        while (done < size) {
            int32_t written = 0;
            const Result result = stream->write(bytes + done, size - done, &written);
            if (result != kResultOk) return result;
            if (written <= 0) break;  // some hosts don't report how much was written
            done += written;
        }
        return kResultOk;
    });
}

// The streams of some hosts start in the middle, don't know their size, report errors without a reason, or
// return only a little at a time. So this reads on until nothing more comes.
Result RAudioPluginVST3Adapter::setState(IBStream* stream) {
    if (!stream) return kInvalidArgument;
    return RHandleHostCall("RAudioPluginVST3Adapter::setState", kResultFalse, [&] {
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
        const MarkedThread marked(loadingThread);
        return bridge.LoadState(bytes.data(), static_cast<int32_t>(bytes.size())) ? kResultOk : kResultFalse;
    });
}

}  // namespace Vst3
