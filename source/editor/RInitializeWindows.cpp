#include "editor/RInitializeWindows.h"

#include <memory>
#include <utility>

#include "gui/styles/RTexturedStyle.h"
#include "gui/system/RWindows.h"
#include "module/RModule.h"
#include "module/RModuleUse.h"

namespace {

struct StyledWindows {
    explicit StyledWindows(std::shared_ptr<RWindows> lent)
        : windows(lent ? std::move(lent) : std::make_shared<RWindows>()) {
        RStyle::SetDefault(style.get());
    }
    ~StyledWindows() { RStyle::SetDefault(nullptr); }

    const std::shared_ptr<RWindows> windows;
    const std::unique_ptr<RTexturedStyle> style = RTexturedStyle::OpenForUser();
};

}  // namespace

void RInitializeWindows() {
    static std::weak_ptr<RWindows> styled;
    std::shared_ptr<RWindows>& shared = RGetModule()->windows;  // others may have lent us theirs
    if (shared && styled.lock() == shared) return;
    const auto made = std::make_shared<StyledWindows>(shared);
    shared = {made, made->windows.get()};
    styled = shared;
}
