#include "gui/controls/RStaleAnswerGuard.h"

#include <utility>

#include "foundation/RThrow.h"
#include "foundation/texts/RTranslate.h"

namespace {

constexpr int32_t watchTag = 0x5375626A;  // "Subj" in ASCII

struct Held final : RObject {
    explicit Held(RStaleAnswerGuard::Watch newWatch) : watch(std::move(newWatch)) {}
    const RStaleAnswerGuard::Watch watch;
};

}  // namespace

void RStaleAnswerGuard::Set(RWindow& window, Watch watch) {
    window.tags.Set(watchTag, std::make_unique<Held>(std::move(watch)));
}

RStaleAnswerGuard::RStaleAnswerGuard(RControl& newOwner)
    : owner(&newOwner), isUnchanged([] { return true; }) {
    for (RWindow* window = &newOwner.GetWindow(); window; window = window->GetOwner()) {
        const RTaggedValue* const held = window->tags.Find(watchTag);
        if (!held) continue;
        isUnchanged = static_cast<const Held&>(*held->GetOwned()).watch();
        return;
    }
}

bool RStaleAnswerGuard::Check() const {
    if (owner && !isUnchanged()) RThrow(GetStaleMessage());
    return static_cast<bool>(owner);
}

RString RStaleAnswerGuard::GetStaleMessage() {
    return RTranslate("Nothing has been changed, because other settings have been loaded meanwhile.");
}
