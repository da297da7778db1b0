#pragma once

#include "gui/forms/RParameterRows.h"

class RTalvoreAudioEffectPlugin;

// Adds the controls for all bands together: wet, dry, and the input and output gains.
void RAddMasterRow(RControl& parent, const RParameterRows& rows, RTalvoreAudioEffectPlugin& plugin);
