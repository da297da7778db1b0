#pragma once

#include "adapter/RRandomizer.h"
#include "gui/controls/RControl.h"

// The action of the "Random" buttons of the plug-in, a band and a modulator. With Shift it undoes the last
// randomization, with Control it changes the settings only a little, and with Alt it uses random values
// instead of presets.
inline void RPressRandom(RRandomizer& randomizer) {
    const uint8_t keys = RControl::GetKeyState();
    if (keys & RSystemEvent::Shift)
        randomizer.Undo();
    else if (keys & RSystemEvent::Control)
        randomizer.Randomize(RRandomizer::ALittle);
    else
        randomizer.Randomize((keys & RSystemEvent::Alt) ? RRandomizer::Everything : RRandomizer::Mixture);
}
