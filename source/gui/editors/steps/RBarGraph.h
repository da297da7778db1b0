#pragma once

#include <functional>
#include <span>

#include "gui/graphs/RGraph.h"

// A row of numbers that the user draws with the mouse. The right button resets them to the base. On the x
// axis, each number takes up the space from its index to the next one. Other threads may read and change the
// numbers at the same time.
class RBarModel final : public RGraphModel {
public:
    struct Range {
        double minimum = 0;
        double maximum = 1;
        double base = 0;
    };
    // Uses the first numbers, as many as `shownCount` says at the time.
    RBarModel(std::span<float> allNumbers, const int32_t& shownCount, Range numberRange)
        : range(numberRange), numbers(allNumbers), count(shownCount) {}

    int32_t GetCount() const noexcept;
    double Get(int32_t index) const noexcept;

    Range range;
    std::function<void(int32_t index)> onSet;  // called immediately for each number that is drawn

    RGraphHandle Find(const RGraphPoint& mouse) override;
    RGraphHandle Press(const RGraphPoint& mouse) override;
    RGraphHandle Move(const RGraphHandle& handle, const RGraphPoint& from, const RGraphPoint& to) override;

private:
    const std::span<float> numbers;
    const int32_t& count;
};

// Shows the numbers of an RBarModel as bars. Changes made elsewhere appear at the next refresh of the window.
class RBarGraph : public RGraph {
public:
    RBarGraph(RControl& newParent, const RString& newName, std::span<float> numbers, const int32_t& count,
              RBarModel::Range range);

    RBarModel model;

protected:
    void PaintGraph(RDrawer& drawer) override;

private:
    void ShowChanges();
    RStdCursor GetHandleCursor(const RGraphHandle&) const override { return RStdCursor::Pen; }
    RString GetHandleText(const RGraphHandle& handle) const override;

    std::vector<double> shown;
};
