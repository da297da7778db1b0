#pragma once

#include <optional>

#include "gui/graphs/RGraph.h"
#include "gui/raster/drawing/RAudioWaveform.h"
#include "platform/RLock.h"
#include "streams/audiofiles/RAudioSample.h"

// Shows all channels of a sound, each in its own colour. The sound spans the x axis from 0 to 1. After
// changing the sound or the fields below, call Actualise.
class RAudioImageGraph final : public RGraph {
public:
    // Hold the lock while changing the sound.
    RAudioImageGraph(RControl& newParent, const RString& newName, const RAudioSample& shownSound,
                     RSynchronizer& lock);

    RWaveformValue value = RWaveformValue::Linear;  // with Linear, the y axis begins at -1, otherwise at 0
    bool isPeriod = false;    // the sound is one period of a single channel, painted as a line
    bool isVertical = false;  // time runs along the y axis

    void Actualise() override;

private:
    struct View {
        RSize size;
        RPointF x, y;  // the visible range of each axis: start and end
        friend bool operator==(const View&, const View&) noexcept = default;
    };

    void Render(const View& view);
    void PaintPeriod(RDrawer& drawer);
    void PaintGraph(RDrawer& drawer) override;

    const RAudioSample& sound;
    RSynchronizer& soundLock;
    RBitmap image;
    std::optional<View> shown;  // what `image` shows
};
