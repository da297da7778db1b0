#pragma once

#include "gui/graphs/RGraph.h"
#include "platform/RLock.h"
#include "values/RStoreContext.h"

// Names for parts of the spectrum: voices, instruments. They may be stored while somebody looks at them.
class RAreas {
public:
    struct Area {
        RString name{"Undefined"};
        double minimum = 2;  // frequencies as RLogFrequency.h has them
        double maximum = 2;
        RColor color{0, 0, 255, 100};
        uint8_t enabled = 1;  // up to 3; 0: not shown
        int32_t row = 0;      // the lowest one
        int32_t height = 1;   // in rows

        void Store(const RStoreContext& context);
    };
    std::vector<Area> areas;
    int32_t rowHeight = 20;
    bool isFromTop = false;   // rows are counted down from the top
    bool isInverted = false;  // the rows in use change places
    bool fillsHeight = true;  // they are stretched over the whole graph
    double opacity = 0.5;

    // Saving appends the areas to the item, loading replaces them.
    void Store(const RStoreContext& context);

    mutable RLock lock;  // for whoever changes or reads the fields
};

// Shows them as boxes on an axis of frequencies (RGraphAxis::OfFrequencies).
class RAreasGraph final : public RGraph {
public:
    RAreasGraph(RControl& itsEditor, const RString& newName, const RAreas& shownAreas);

private:
    void PaintGraph(RDrawer& drawer) override;

    const RAreas& data;
};
