#pragma once

#include <optional>

#include "gui/graphs/RGraph.h"
#include "gui/raster/drawing/RAudioWaveform.h"
#include "platform/RLock.h"
#include "streams/audiofiles/RAudioSample.h"

// All channels of a sound, each in its ink, from 0 to 1 along the x axis. After a change of the sound or of
// what is shown of it, call Actualise.
class RAudioImageGraph final : public RGraph {
public:
    // Whoever changes the sound holds the lock.
    RAudioImageGraph(RControl& below, const RString& newName, const RAudioSample& shownSound,
                     RSynchronizer& lock);

    RWaveformValue value = RWaveformValue::Linear;  // the y axis begins at -1 then, and otherwise at 0
    bool isPeriod = false;                          // of a single channel, which is a line then
    bool isVertical = false;                        // time runs along the y axis

    void Actualise() override;

private:
    struct View {
        RSize size;
        RPointF x, y;  // from and to
        friend bool operator==(const View&, const View&) noexcept = default;
    };

    void Render(const View& view);
    void PaintPeriod(RDrawer& drawer);
    void PaintGraph(RDrawer& drawer) override;

    const RAudioSample& sound;
    RSynchronizer& soundLock;
    RBitmap image;
    std::optional<View> shown;  // in the image
};
