#pragma once

#include "gui/forms/RParameterRows.h"

class RTalvoreAudioEffectPlugin;

// What holds for all bands together: wet, dry, and the gains before and behind them.
void RAddMasterRow(RControl& parent, const RParameterRows& rows, RTalvoreAudioEffectPlugin& plugin);
