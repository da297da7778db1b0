#pragma once

#include "adapter/RChance.h"
#include "gui/controls/RControl.h"

// What all "Random" buttons do: with Shift they take back what they have done, with Control they change a
// little, and with Alt they do without presets.
inline void RPressRandom(RChance& chance) {
    const uint8_t keys = RControl::GetKeyState();
    if (keys & RSystemEvent::Shift)
        chance.Undo();
    else if (keys & RSystemEvent::Control)
        chance.Randomize(RChance::ALittle);
    else
        chance.Randomize((keys & RSystemEvent::Alt) ? RChance::Everything : RChance::Mixture);
}
