#include "gui/forms/RTellHost.h"

#include <utility>

#include "gui/controls/RWindow.h"

namespace {

constexpr int32_t holdTag = 0x486F6C64;  // "Hold": the current edit, tagged to the control with the mouse

class Hold final : public RObject {
public:
    explicit Hold(RAudioPlugin& editedPlugin) : plugin(editedPlugin) {}
    ~Hold() override { End(); }

    void Begin() {
        if (!std::exchange(isHeld, true)) plugin.BeginEdit();
    }
    void End() {
        if (std::exchange(isHeld, false)) plugin.EndEdit();
    }

private:
    RAudioPlugin& plugin;
    bool isHeld = false;
};

}  // namespace

void RBeginHostEdit(const RControl& control, RAudioPlugin& plugin) {
    RControl* const captureOwner = control.GetWindow().mouse.GetCaptureOwner();
    if (!captureOwner) return;
    if (!captureOwner->tags.Find(holdTag)) {
        auto newHold = std::make_unique<Hold>(plugin);
        captureOwner->onMouseReleased.Connect(captureOwner, [&hold = *newHold](RControl&) { hold.End(); });
        captureOwner->tags.Set(holdTag, std::move(newHold));
    }
    static_cast<Hold&>(*captureOwner->tags.Find(holdTag)->GetOwned()).Begin();
}

void RTellHost(const RControl& control, RAudioPlugin& plugin, const void* field) {
    const auto match = plugin.GetParameters().FindField(field);
    if (!match) return control.GetWindow().MarkEdited();
    RBeginHostEdit(control, plugin);
    plugin.GetParameterNotifier().MarkChanged();
    match->adapter->SendAutomation(match->index);
}

void RTellHost(const RControl& control, RAudioPlugin& plugin, const RPluginParameter& parameter) {
    const RAutomationAdapter* const host = plugin.GetParameters().Find(parameter);
    if (!host) return control.GetWindow().MarkEdited();  // not a host parameter
    RBeginHostEdit(control, plugin);
    if (host->onSet) host->onSet();
    plugin.GetParameterNotifier().MarkChanged();
    host->SendAllAutomation();
}
