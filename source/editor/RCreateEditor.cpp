// The editor as hosts have it: a window of the toolkit inside one of theirs.
#include "adapter/RTalvoreAudioEffectPlugin.h"
#include "editor/RCustomEditor.h"
#include "editor/RInitializeWindows.h"
#include "foundation/events/REventProcessor.h"
#include "gui/system/RWindows.h"
#include "plugin/RAudioPluginEditor.h"

namespace {

class EmbeddedEditor final : public RAudioPlugin::REditor {
public:
    explicit EmbeddedEditor(RTalvoreAudioEffectPlugin& plugin) : window(new RCustomEditor(plugin)) {}

    Size GetSize() const override { return {window->GetSize().width, window->GetSize().height}; }
    Size GetLeastSize() const override {
        return {window->GetMinimalSize().width, window->GetMinimalSize().height};
    }

    void Open(void* hostWindow) override {
        const RControlPointer<RCustomEditor> living(window.get());
        living->Start();
        living->AttachToParentWindow(hostWindow);
        if (living) SetSize(GetSize());  // the last host may have left it smaller than it can be
        if (living) living->ShowWindow();
    }
    // Its dialogs and menus close first.
    void Close() override {
        const RControlPointer<RCustomEditor> living(window.get());
        living->CloseWindow();
        if (living) living->Stop();
        if (living) living->AttachToParentWindow(nullptr);
    }

    void SetSize(Size size) override {
        RWindows::GetSystem().SetWindowSize(*window, {size.width, size.height});
    }
    bool ResizeHostWindows(Size size) override {
        return RWindows::GetSystem().ResizeHostWindows(*window, {size.width, size.height});
    }

    bool HandleKey(const Key& key) override { return window->GetHostKeys().Handle(key); }
    void Idle() override { REventProcessor::GetGlobal().ProcessEvents(); }

private:
    const RWindowPointer<RCustomEditor> window;
};

}  // namespace

std::unique_ptr<RAudioPlugin::REditor> RCreateEditor(RAudioPlugin& plugin) {
    auto* const product = dynamic_cast<RTalvoreAudioEffectPlugin*>(&plugin);
    if (!product) return nullptr;
    RInitializeWindows();
    return std::make_unique<EmbeddedEditor>(*product);
}
