#pragma once

#include "gui/graphs/RGraph.h"
#include "platform/RLock.h"
#include "values/RStoreContext.h"

// Named parts of the spectrum, such as the ranges of voices and instruments. They can be stored while a graph
// shows them.
class RFrequencyAreas {
public:
    struct Area {
        RString name{"Undefined"};
        double minimum = 2;  // log frequencies (RLogFrequency.h)
        double maximum = 2;
        RColor color{0, 0, 255, 100};
        uint8_t enabled = 1;  // 0 to 3; 0: not shown
        int32_t row = 0;      // its lowest row
        int32_t height = 1;   // in rows

        void Store(const RStoreContext& context);
    };
    std::vector<Area> areas;
    int32_t rowHeight = 20;
    bool isFromTop = false;   // rows are counted down from the top
    bool isInverted = false;  // reverses the order of the rows
    bool fillsHeight = true;  // stretches the rows over the whole graph
    double opacity = 0.5;

    // Saving appends the areas to the item, loading replaces them.
    void Store(const RStoreContext& context);

    mutable RLock lock;  // hold it to read or change the fields
};

// Shows the areas as boxes. The editor's x axis has to be RGraphAxis::ForFrequencies.
class RFrequencyAreasGraph final : public RGraph {
public:
    RFrequencyAreasGraph(RControl& newParent, const RString& newName, const RFrequencyAreas& shownAreas);

private:
    void PaintGraph(RDrawer& drawer) override;

    const RFrequencyAreas& data;
};
