#include "hosts/vst3/RPluginFactory.h"

#include <algorithm>
#include <memory>
#include <string_view>
#include <utility>

#include "hosts/RHostCall.h"
#include "hosts/vst3/RAudioPluginVST3Adapter.h"
#include "module/RModuleReference.h"
#include "module/RVersion.h"
#include "plugin/RCreateAudioPlugin.h"

namespace Vst3 {

namespace {

constexpr Identifier classId = {
    {'v', 'l', 'a', 'T', 'r', 'o', 'x', 'e', 'k', 'q', '3', '8', 'k', 'q', '3', '8'}};
constexpr int32_t anyNumberOfInstances = INT32_MAX;
constexpr std::string_view vendorName = "Talvore";

// Writes a text into a field that is filled with 0.
template <class Character, size_t size>
void Write(std::string_view text, Character (&field)[size]) {
    std::copy_n(text.begin(), std::min(text.size(), size - 1), field);
}

template <class Character>
Result Describe(int32_t index, ExtendedClassInfo<Character>* info) {
    if (index != 0 || !info) return kInvalidArgument;
    *info = {};
    info->id = classId;
    info->cardinality = anyNumberOfInstances;
    Write("Audio Module Class", info->category);
    Write("Varnelle", info->name);
    Write("Fx|Delay", info->subCategories);
    Write(vendorName, info->vendor);
    Write(VARNELLE_VERSION, info->version);
    Write("VST 3.5.2", info->sdkVersion);
    return kResultOk;
}

}  // namespace

RPluginFactory& RPluginFactory::Get() {
    static RPluginFactory factory;
    return factory;
}

Result RPluginFactory::queryInterface(const Identifier* interfaceId, void** object) {
    if (!interfaceId || !object) return kInvalidArgument;
    const bool isKnown = *interfaceId == FUnknown::id || *interfaceId == IPluginFactory::id ||
                         *interfaceId == IPluginFactory2::id || *interfaceId == IPluginFactory3::id;
    *object = isKnown ? this : nullptr;
    if (!isKnown) return kNoInterface;
    addRef();
    return kResultOk;
}

Result RPluginFactory::getFactoryInfo(PFactoryInfo* info) {
    if (!info) return kInvalidArgument;
    *info = {};
    Write(vendorName, info->vendor);
    Write(VARNELLE_WEB_ADDRESS, info->url);
    Write("mailto:" VARNELLE_SUPPORT_ADDRESS, info->email);
    info->flags = PFactoryInfo::HasUnicode;
    return kResultOk;
}

Result RPluginFactory::getClassInfo(int32_t index, PClassInfo* info) {
    if (index != 0 || !info) return kInvalidArgument;
    *info = {};
    info->id = classId;
    info->cardinality = anyNumberOfInstances;
    Write("Audio Module Class", info->category);
    Write("Varnelle", info->name);
    return kResultOk;
}

Result RPluginFactory::getClassInfo2(int32_t index, PClassInfo2* info) {
    return Describe(index, info);
}

Result RPluginFactory::getClassInfoUnicode(int32_t index, PClassInfoW* info) {
    return Describe(index, info);
}

// Returns a new adapter with one reference, or null.
static IAudioProcessor* RCreateVST3Adapter() {
    const RModuleReference module;
    std::unique_ptr<RAudioPlugin> plugin = RCreateAudioPlugin();
    return plugin ? new RAudioPluginVST3Adapter(std::move(plugin)) : nullptr;
}

Result RPluginFactory::createInstance(const Identifier* requestedClass, const Identifier* interfaceId,
                                      void** object) {
    if (!requestedClass || !interfaceId || !object) return kInvalidArgument;
    *object = nullptr;
    if (*requestedClass != classId) return kNoInterface;
    return RHandleHostCall("VST3 Plugin main", kResultFalse, [&] {
        IAudioProcessor* const adapter = RCreateVST3Adapter();
        if (!adapter) return kResultFalse;
        const Result result = adapter->queryInterface(interfaceId, object);
        adapter->release();
        return result;
    });
}

}  // namespace Vst3

Vst3::IPluginFactory* GetPluginFactory() {
    Vst3::RPluginFactory::Get().addRef();
    return &Vst3::RPluginFactory::Get();
}
