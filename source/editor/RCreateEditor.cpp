// Implements the editor for hosts: a window of our toolkit inside a window of the host.
#include <algorithm>
#include <atomic>

#include "adapter/RAudioEffectPluginToAudioPluginAdapter.h"
#include "editor/RCustomEditor.h"
#include "editor/RInitializeWindows.h"
#include "foundation/events/REventProcessor.h"
#include "foundation/texts/RTranslate.h"
#include "gui/system/RGUILock.h"
#include "gui/system/RWindows.h"
#include "platform/RShell.h"
#include "plugin/RAudioPluginEditor.h"

namespace {

class EmbeddedEditor final : public RAudioPlugin::REditor {
public:
    explicit EmbeddedEditor(RAudioEffectPluginToAudioPluginAdapter& editedPlugin)
        : plugin(editedPlugin), window(new RCustomEditor(editedPlugin)) {}
    ~EmbeddedEditor() override {
        const RGUILock lock;
        window.Close();
    }

    // Returns the size for the next opening. A host may have made the window smaller than the minimal size.
    Size GetSize() const override { return ToHost(window->GetSize().Union(GetMinimalHostSize())); }
    Size GetMinimalSize() const override { return ToHost(GetMinimalHostSize()); }

    void Open(void* hostWindow) override {
        const RGUILock lock;
        const RControlPointer<RCustomEditor> alive(window.Get());
        try {
            alive->Start();
            alive->AttachToParentWindow(hostWindow);
            if (alive) SetSize(GetSize());
            if (alive) alive->ShowWindow();
        } catch (...) {
            if (alive) Close();
            throw;
        }
    }
    // Closes the dialogs and menus of the editor first.
    void Close() override {
        const RGUILock lock;
        const RControlPointer<RCustomEditor> alive(window.Get());
        alive->CloseWindow();
        if (alive) alive->Stop();
        if (alive) alive->AttachToParentWindow(nullptr);
        if (alive) plugin.ReportEdit(0);
    }

    void SetSize(Size size) override {
        const RGUILock lock;
        RWindows::GetSystem().SetWindowSize(*window, {size.width, size.height});
    }
    bool ResizeHostWindows(Size size) override {
        const RGUILock lock;
        return RWindows::GetSystem().ResizeHostWindows(*window, {size.width, size.height});
    }

    bool HandleKey(const Key& key) override {
        const RGUILock lock;
        return window->GetHostKeys().Handle(key);
    }
    void Idle() override {
        const RGUILock lock;
        RGuard("EmbeddedEditor::Idle", [] { REventProcessor::GetGlobal().ProcessEvents(); });
    }

private:
    static Size ToHost(RSize size) { return {size.width, size.height}; }
    // Returns the minimal size that the host may set. If the screen is too small for the contents, they
    // scroll. The host may make the editor larger in both directions, even if the contents can't use the
    // room.
    RSize GetMinimalHostSize() const {
        const RSize minimal = window->GetMinimalSize();
        const RSize available = window->GetAvailableSize();
        return {std::min(minimal.width, available.width), std::min(minimal.height, available.height)};
    }

    RAudioPlugin& plugin;
    RWindowPointer<RCustomEditor> window;
};

// Hosts try to open the editor again and again, but the user only needs one message.
void ShowInstallationError() {
    static std::atomic<bool> isTold = false;
    if (!isTold.exchange(true))
        RShell::ShowWarningBox(
            RTranslate("Could not load required resources. The software hasn't been installed correctly. "
                       "Please reinstall the software and contact our support if it won't help.")
                .ToWide());
}

}  // namespace

std::unique_ptr<RAudioPlugin::REditor> RCreateEditor(RAudioPlugin& plugin) {
    auto* const editedPlugin = dynamic_cast<RAudioEffectPluginToAudioPluginAdapter*>(&plugin);
    if (!editedPlugin) return nullptr;
    try {
        RInitializeWindows();
    } catch (const RException&) {
        ShowInstallationError();
        return nullptr;
    }
    const RGUILock lock;
    return std::make_unique<EmbeddedEditor>(*editedPlugin);
}
