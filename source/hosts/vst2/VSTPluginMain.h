#pragma once

#include "hosts/vst2/Vst2Protocol.h"

// The exported entry point for VST 2 hosts. Returns a new plug-in, or null if there is none for this host.
extern "C" Vst2::AEffect* VSTPluginMain(Vst2::RequestFunction host);
