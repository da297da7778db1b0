#pragma once

#include <functional>
#include <span>

#include "gui/graphs/RGraph.h"
#include "values/RAtomicValue.h"

// A row of bars, one for each number of an array, such as the levels of steps or harmonics. The user draws
// them with the mouse; the right button resets them to Range::base. Bar 0 reaches from 0 to 1 on the x axis,
// bar 1 from 1 to 2, and so on.
//
// The array belongs to the caller and must outlive the model. The model writes to it directly, while the
// audio thread may read it and the host may change it.
class RBarModel final : public RGraphModel {
public:
    struct Range {
        double minimum = 0;
        double maximum = 1;
        double base = 0;  // where the bars begin
    };
    // Only the first `barCount` numbers have bars. The caller may change this count at any time.
    RBarModel(std::span<RAtomicValue<float>> allNumbers, const RAtomicValue<int32_t>& barCount,
              Range numberRange)
        : range(numberRange), numbers(allNumbers), count(barCount) {}

    int32_t GetCount() const noexcept;
    double Get(int32_t index) const noexcept;

    Range range;
    std::function<void(int32_t index)> onSet;  // called for each bar that a drag passes

    RGraphHandle Find(const RGraphPoint& mouse) override;
    RGraphHandle Press(const RGraphPoint& mouse) override;
    RGraphHandle Move(const RGraphHandle& handle, const RGraphPoint& from, const RGraphPoint& to) override;

private:
    const std::span<RAtomicValue<float>> numbers;
    const RAtomicValue<int32_t>& count;
};

// Shows the bars, and marks their indices on the x axis of the graph editor. Changes that are made elsewhere
// appear at the next refresh of the window.
class RBarGraph : public RGraph {
public:
    RBarGraph(RControl& newParent, const RString& newName, std::span<RAtomicValue<float>> numbers,
              const RAtomicValue<int32_t>& count, RBarModel::Range range);

    RBarModel model;

protected:
    void PaintGraph(RDrawer& drawer) override;

private:
    void ShowChanges();
    RStdCursor GetHandleCursor(const RGraphHandle&) const override { return RStdCursor::Pen; }
    RString GetHandleText(const RGraphHandle& handle) const override;

    std::vector<double> shown;  // the numbers as they were last painted
};
