#pragma once

#include "gui/controls/RControl.h"

class RAudioEffectPluginToAudioPluginAdapter;

// The column at the right of the editor: the automatic gain, and the eight complete settings A to H with what
// one does with them.
void RAddSlotColumn(RControl& editor, RAudioEffectPluginToAudioPluginAdapter& plugin);
