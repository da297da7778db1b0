#pragma once

#include "hosts/vst2/Vst2Protocol.h"

// The door of VST 2 hosts, which is exported: gives a new plug-in, or null when there is none for this host.
extern "C" Vst2::AEffect* VSTPluginMain(Vst2::RequestFunction host);
