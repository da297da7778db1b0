#pragma once

#include <atomic>
#include <cstdint>

#include "hosts/vst3/Vst3Protocol.h"

namespace Vst3 {

// Tells VST 3 hosts what the library contains: one class. The only factory lives as long as the library is
// loaded. Its reference count is only there because hosts expect one.
class RPluginFactory final : public IPluginFactory3 {
public:
    static RPluginFactory& Get();

    Result queryInterface(const Identifier* interfaceId, void** object) override;
    uint32_t addRef() override { return ++referenceCount; }
    uint32_t release() override { return --referenceCount; }

    Result getFactoryInfo(PFactoryInfo* info) override;
    int32_t countClasses() override { return 1; }
    Result getClassInfo(int32_t index, PClassInfo* info) override;
    Result getClassInfo2(int32_t index, PClassInfo2* info) override;
    Result getClassInfoUnicode(int32_t index, PClassInfoW* info) override;
    Result setHostContext(FUnknown*) override { return kNotImplemented; }
    Result createInstance(const Identifier* classId, const Identifier* interfaceId, void** object) override;

private:
    RPluginFactory() = default;
    ~RPluginFactory() = default;

    std::atomic<uint32_t> referenceCount = 0;
};

}  // namespace Vst3

// The exported entry point for VST 3 hosts. The caller gets a reference to the factory.
extern "C" Vst3::IPluginFactory* GetPluginFactory();
