#include "gui/controls/RSubject.h"

#include <utility>

#include "foundation/RThrow.h"
#include "foundation/texts/RTranslate.h"

namespace {

constexpr int32_t watchTag = 0x5375626A;  // "Subj" in ASCII

struct Held final : RObject {
    explicit Held(RSubject::Watch itsWatch) : watch(std::move(itsWatch)) {}
    const RSubject::Watch watch;
};

}  // namespace

void RSubject::Set(RWindow& window, Watch watch) {
    window.tags.Set(watchTag, std::make_unique<Held>(std::move(watch)));
}

RSubject::RSubject(RControl& asking) : owner(&asking), isSame([] { return true; }) {
    for (RWindow* window = &asking.GetWindow(); window; window = window->GetOwner()) {
        const RTaggedValue* const held = window->tags.Find(watchTag);
        if (!held) continue;
        isSame = static_cast<const Held&>(*held->GetOwned()).watch();
        return;
    }
}

bool RSubject::Check() const {
    if (owner && !isSame()) RThrow(GetRefusal());
    return static_cast<bool>(owner);
}

RString RSubject::GetRefusal() {
    return RTranslate("Nothing has been changed, because other settings are there by now.");
}
