#pragma once

#include "gui/controls/RControl.h"
#include "plugin/RAudioPlugin.h"

// What the user changes while he holds the mouse is one change for the host: it begins now, if it has not
// yet, and ends when the mouse is free again.
void RHoldEdit(const RControl& control, RAudioPlugin& plugin);

// The user has changed a field of an object in place, with a control. Hosts know some of them as parameters
// (RParameterRun), and hear of it then.
void RTellHost(const RControl& control, RAudioPlugin& plugin, const void* field);
// The same for a parameter, whatever hangs on it included.
void RTellHost(const RControl& control, RAudioPlugin& plugin, const RPluginParameter& parameter);
