#include "gui/controls/RStaleAnswerGuard.h"

#include <utility>

#include "foundation/RThrow.h"
#include "foundation/texts/RTranslate.h"

namespace {

constexpr int32_t watchTag = 0x5375626A;  // "Subj" in ASCII

struct Held final : RObject {
    explicit Held(RStaleAnswerGuard::Watch itsWatch) : watch(std::move(itsWatch)) {}
    const RStaleAnswerGuard::Watch watch;
};

}  // namespace

void RStaleAnswerGuard::Set(RWindow& window, Watch watch) {
    window.tags.Set(watchTag, std::make_unique<Held>(std::move(watch)));
}

RStaleAnswerGuard::RStaleAnswerGuard(RControl& asking) : owner(&asking), isSame([] { return true; }) {
    for (RWindow* window = &asking.GetWindow(); window; window = window->GetOwner()) {
        const RTaggedValue* const held = window->tags.Find(watchTag);
        if (!held) continue;
        isSame = static_cast<const Held&>(*held->GetOwned()).watch();
        return;
    }
}

bool RStaleAnswerGuard::Check() const {
    if (owner && !isSame()) RThrow(GetStaleMessage());
    return static_cast<bool>(owner);
}

RString RStaleAnswerGuard::GetStaleMessage() {
    return RTranslate("Nothing has been changed, because other settings are there by now.");
}
