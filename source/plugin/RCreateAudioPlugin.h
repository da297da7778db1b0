#pragma once

#include <memory>

#include "plugin/RAudioPlugin.h"

// Makes the plug-in that a library offers to its hosts; null when it can't be made. Each library defines it:
// Varnelle.dll the product, tests what they need.
std::unique_ptr<RAudioPlugin> RCreateAudioPlugin();
