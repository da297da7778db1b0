#pragma once

#include <memory>

#include "plugin/RAudioPlugin.h"

// Creates the plug-in that a library offers to its hosts; null if that fails. Each library defines this
// function: Varnelle.dll creates the product, and tests create what they need.
std::unique_ptr<RAudioPlugin> RCreateAudioPlugin();
