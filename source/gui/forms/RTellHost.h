#pragma once

#include "gui/controls/RControl.h"
#include "plugin/RAudioPlugin.h"

// Makes everything that the user changes while a control has captured the mouse a single edit for the host.
// The edit begins with the first call and ends when the mouse is released.
void RBeginHostEdit(const RControl& control, RAudioPlugin& plugin);

// Call this after a control has changed a field of an object in place. If the field is a host parameter
// (RSettingParameters), the host is notified; otherwise the edit is reported to the window
// (RWindow::MarkEdited).
void RTellHost(const RControl& control, RAudioPlugin& plugin, const void* field);
// The same for a parameter. Whatever depends on the parameter is updated as well.
void RTellHost(const RControl& control, RAudioPlugin& plugin, const RPluginParameter& parameter);
