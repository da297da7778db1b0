#include "editor/RInitializeWindows.h"

#include <memory>
#include <utility>

#include "gui/controls/dialogs/REditTextDialog.h"
#include "gui/dialogs/RHelpWindow.h"
#include "gui/styles/RTexturedStyle.h"
#include "gui/system/RGUILock.h"
#include "gui/system/RWindows.h"
#include "module/RModule.h"
#include "module/RModuleReference.h"

namespace {

struct StyledWindows {
    explicit StyledWindows(std::shared_ptr<RWindows> newWindows)
        : windows(newWindows ? std::move(newWindows) : std::make_shared<RWindows>()) {
        RStyle::SetDefault(style.get());
        RControl::showHelp = &RShowHelp;
        REditTextDialog::findStateFolder = &RModule::GetModuleDataPath;
    }
    ~StyledWindows() { RStyle::SetDefault(nullptr); }

    const std::shared_ptr<RWindows> windows;
    const std::unique_ptr<RTexturedStyle> style = RTexturedStyle::OpenForUser();
};

// The last plug-in can be deleted on any thread.
void Delete(const StyledWindows* windows) {
    const RGUILock lock;
    delete windows;
}

}  // namespace

void RInitializeWindows() {
    static std::weak_ptr<const StyledWindows> last;
    const RGUILock lock;
    std::shared_ptr<RWindows>& shared = RGetModule()->windows;
    // A call that began before the last plug-in was deleted may still be running and keep the previous
    // windows alive.
    std::shared_ptr<const StyledWindows> styled = last.lock();
    if (shared && styled && styled->windows == shared) return;  // another plug-in has made them
    const bool isShared = shared != nullptr;
    if (isShared || !styled) styled = {new StyledWindows(shared), &Delete};
    last = styled;
    RWindows& windows = *styled->windows;
    shared = {&windows, [styled](RWindows*) mutable { styled.reset(); }};
    windows.keepAlive = styled;
    windows.lastPlugin = shared;
}
