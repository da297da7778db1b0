#pragma once

#include "adapter/RSlotMorph.h"
#include "gui/controls/RWindow.h"

// A square between the first four slots: the point in it mixes them while one listens. Whatever closes the
// window besides its OK takes that back.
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
