#pragma once

#include <functional>
#include <memory>

#include "gui/controls/RControl.h"
#include "streams/audiofiles/RAudioSample.h"

using RUseSound = std::function<void(RAudioSample& sound, const RString& path)>;

// Lets the user choose an audio file, reads it, and passes its sound to `useSound`. The user can cancel while
// the file is being read. If something fails, the user sees a message, and `useSound` is not called. The
// owner may have been deleted when this returns.
void RLoadSound(RControl& owner, const RString& title, const RUseSound& useSound);
// The same for a file that has already been chosen.
void RLoadSoundFile(RControl& owner, const RString& path, const RUseSound& useSound);

// Reads a sound. Call this on a thread that may wait for the disk. Throws if the file can't be read.
std::shared_ptr<RAudioSample> RReadSound(const RString& path);
