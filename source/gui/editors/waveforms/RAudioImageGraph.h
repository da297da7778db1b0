#pragma once

#include <vector>

#include "gui/graphs/RGraph.h"
#include "platform/RLock.h"
#include "streams/audiofiles/RAudioSample.h"

// The first channel of a sound, from 0 to 1 along the x axis. After a change of the sound, call Actualise.
class RAudioImageGraph final : public RGraph {
public:
    // Whoever changes the sound holds the lock.
    RAudioImageGraph(RControl& below, const RString& newName, const RAudioSample& shownSound,
                     RSynchronizer& lock);

    void Actualise() override;

private:
    struct Column {
        float first = 0;
        float lowest = 0;
        float highest = 0;
    };
    struct View {
        double start;
        double end;
        int32_t firstPixel;
        int32_t lastPixel;
        friend bool operator==(const View&, const View&) noexcept = default;
    };

    void Measure();
    void PaintGraph(RDrawer& drawer) override;

    const RAudioSample& sound;
    RSynchronizer& soundLock;
    std::vector<Column> columns;  // of the plot
    bool isLine = false;          // nothing happens between one and the next
    View measured{};
};
