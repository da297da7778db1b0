#pragma once

#include <atomic>
#include <cstdint>

#include "hosts/vst3/RAudioPluginVST3Adapter.h"

namespace Vst3 {

// A view, which shows the plug-in's only editor in a window of the host. The host may hold several views at a
// time, attach the same one repeatedly, and keep it longer than the plug-in.
class RAudioPluginVST3Adapter::REditor final : public IPlugView {
public:
    explicit REditor(RAudioPluginVST3Adapter& owner) : adapter(&owner) {}

    Result queryInterface(const Identifier* interfaceId, void** object) override;
    uint32_t addRef() override { return ++referenceCount; }
    uint32_t release() override;

    Result isPlatformTypeSupported(const char* type) override;
    Result attached(void* parent, const char* type) override;
    Result removed() override;
    Result getSize(ViewRect* size) override;
    Result onSize(ViewRect* size) override;
    Result setFrame(IPlugFrame* newFrame) override;
    Result canResize() override { return kResultTrue; }
    Result checkSizeConstraint(ViewRect* size) override;

    Result onKeyDown(char16_t character, int16_t virtualKey, int16_t modifiers) override;
    Result onKeyUp(char16_t character, int16_t virtualKey, int16_t modifiers) override;
    Result onWheel(float) override { return kResultFalse; }
    Result onFocus(uint8_t) override { return kResultFalse; }

    bool ResizeFrame(const RHostEditor::Size& size);

private:
    ~REditor();

    RHostEditor& GetEditor() const { return adapter->bridge.GetEditor(); }
    Result HandleKey(char16_t character, int16_t virtualKey, bool isDown);

    // The adapter lives as long as its views.
    const RInterfacePointer<RAudioPluginVST3Adapter> adapter;
    RInterfacePointer<IPlugFrame> frame;
    std::atomic<uint32_t> referenceCount = 1;
};

}  // namespace Vst3
