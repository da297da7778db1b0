#pragma once

#include "gui/controls/RControl.h"

class RAudioEffectPluginToAudioPluginAdapter;

// Adds the column at the right edge of the editor: the automatic gain, and the slots A to H, which hold
// complete settings, with their commands.
void RAddSlotColumn(RControl& editor, RAudioEffectPluginToAudioPluginAdapter& plugin);
