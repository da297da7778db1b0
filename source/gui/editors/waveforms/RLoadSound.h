#pragma once

#include <functional>
#include <memory>

#include "gui/controls/RControl.h"
#include "streams/audiofiles/RAudioSample.h"

using RUseSound = std::function<void(RAudioSample& sound, const RString& path)>;

// Lets the user choose an audio file, and hands its sound over. He can cancel that while it is being read.
// What fails is told to him, and nothing is handed over then. The owner may be gone when this returns.
void RLoadSound(RControl& owner, const RString& title, const RUseSound& use);
// The same for a file that he has chosen.
void RLoadSoundFile(RControl& owner, const RString& path, const RUseSound& use);

// For a thread that may wait for the disk. Throws when the file can't be read.
std::shared_ptr<RAudioSample> RReadSound(const RString& path);
