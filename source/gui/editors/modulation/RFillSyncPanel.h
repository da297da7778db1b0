#pragma once

#include "gui/forms/RParameterRows.h"
#include "plugin/effects/RAudioPluginHostSync.h"

// Fills a panel with the settings for synchronization with the host's song, and adds their switch to its
// caption.
//
//     RFillSyncPanel(RAddPanel(page, "Sync", "Synchronization"), modulator.sync, rows);
void RFillSyncPanel(RPanel& panel, RAudioPluginHostSync& sync, const RParameterRows& rows);
