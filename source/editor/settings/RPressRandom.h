#pragma once

#include "adapter/RChance.h"
#include "gui/controls/RControl.h"

// The action of all "Random" buttons. With Shift it undoes the last randomization, with Control it changes
// the settings only a little, and with Alt it uses random values instead of presets.
inline void RPressRandom(RChance& chance) {
    const uint8_t keys = RControl::GetKeyState();
    if (keys & RSystemEvent::Shift)
        chance.Undo();
    else if (keys & RSystemEvent::Control)
        chance.Randomize(RChance::ALittle);
    else
        chance.Randomize((keys & RSystemEvent::Alt) ? RChance::Everything : RChance::Mixture);
}
