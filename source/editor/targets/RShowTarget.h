#pragma once

#include "gui/controls/RContentData.h"

// How lists show the name of a target: one that is off steps back, and a long one ends with dots.
inline RContentDataRef RShowTarget(const RString& name, bool isOn) {
    constexpr uint8_t faint = 150;
    RContentDataRef shown =
        RContentDataRef::FromText(name, RTextFlags::Middle | RTextFlags::SingleLine | RTextFlags::Dots);
    if (!isOn) shown.Change().textAlpha = faint;
    return shown;
}
