#pragma once

#include "Vst3Host.h"
#include "WavFile.h"

// Opens the editor in a window on the screen, and plays a sound with two channels through the plug-in, over
// and over and as fast as one would hear it, until somebody closes the window.
void PlayInWindow(Vst3Host& plugin, const WavSound& sound);
