#pragma once

#include "gui/controls/RContentData.h"

// Makes the content of a target's row in a list. Targets that are off are faded, and long names end with
// dots.
inline RContentDataRef RMakeTargetContent(const RString& name, bool isOn) {
    constexpr uint8_t faint = 150;
    RContentDataRef shown =
        RContentDataRef::FromText(name, RTextFlags::Middle | RTextFlags::SingleLine | RTextFlags::Dots);
    if (!isOn) shown.Change().textAlpha = faint;
    return shown;
}
