#pragma once

#include "adapter/RSlotMorph.h"
#include "gui/controls/RWindow.h"

// Shows a square with the first four slots at its corners. The user drags a point in it to hear a mixture of
// them. Unless the window is closed with OK, the mixture is undone.
class RMorphWindow final : public RWindow {
public:
    RMorphWindow(RControl* newOwner, RAudioEffectPluginToAudioPluginAdapter& morphedPlugin);

private:
    void Accept();
    void CloseWhenOutdated();
    void UndoUnlessAccepted();

    RAudioEffectPluginToAudioPluginAdapter& plugin;
    RSlotMorph morph{plugin};
};
