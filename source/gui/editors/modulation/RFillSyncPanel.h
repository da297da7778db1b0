#pragma once

#include "gui/forms/RParameterRows.h"
#include "plugin/effects/RAudioPluginHostSync.h"

// The rows of a panel that keeps something in time with the host's song, and its switch.
//
//     RFillSyncPanel(RAddPanel(page, "Sync", "Synchronization"), modulator.sync, rows);
void RFillSyncPanel(RPanel& panel, RAudioPluginHostSync& sync, const RParameterRows& rows);
