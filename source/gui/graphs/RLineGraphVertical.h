#pragma once

#include <memory>

#include "gui/graphs/RGraph.h"
#include "values/RValue.h"

// A value that is shown as a vertical line. Its range spans the x axis from 0 to 1.
struct RLineModel final : RGraphModel {
    std::shared_ptr<RValue> value;  // null: there is no line

    RGraphHandle Find(const RGraphPoint& mouse) override;
    RGraphHandle Move(const RGraphHandle& handle, const RGraphPoint& from, const RGraphPoint& to) override;
};

// Shows the line and lets the user drag it. Call Actualise after changing the value in any other way.
//
//     editor.Add<RLineGraphVertical>("cutoff", std::make_shared<RValueFrequencyLog>(&logCutoff));
class RLineGraphVertical final : public RGraph {
public:
    RLineGraphVertical(RControl& newParent, const RString& newName, std::shared_ptr<RValue> value = {});

    RLineModel model;
    bool isBold = false;

    void UpdateGeometry() override;

private:
    int32_t FindColumn() const;
    void InvalidateChanges() override;
    void PaintGraph(RDrawer& drawer) override;
    RStdCursor GetHandleCursor(const RGraphHandle&) const override { return RStdCursor::ArrowLeftRight; }
    RString GetHandleText(const RGraphHandle&) const override { return model.value->GetText(); }

    int32_t column = 0;
};
