#pragma once

#include <functional>
#include <span>

#include "gui/graphs/RGraph.h"

// Numbers in a row, which one draws from left to right; the right button puts them back to the base. They
// stand between 0 and their count on the x axis. Others may read and change them meanwhile.
class RBarModel final : public RGraphModel {
public:
    struct Range {
        double minimum = 0;
        double maximum = 1;
        double base = 0;
    };
    // As many of the numbers as the count says.
    RBarModel(std::span<float> allNumbers, const int32_t& shownCount, Range numberRange)
        : range(numberRange), numbers(allNumbers), count(shownCount) {}

    int32_t GetCount() const noexcept;
    double Get(int32_t index) const noexcept;

    Range range;
    std::function<void(int32_t index)> onSet;  // at once, for each number that was drawn

    RGraphHandle Find(const RGraphPoint& at) override;
    RGraphHandle Press(const RGraphPoint& at) override;
    RGraphHandle Move(const RGraphHandle& held, const RGraphPoint& from, const RGraphPoint& to) override;

private:
    const std::span<float> numbers;
    const int32_t& count;
};

// Shows them as bars. When others change them, the next refresh of the window shows it.
class RBarGraph : public RGraph {
public:
    RBarGraph(RControl& below, const RString& newName, std::span<float> numbers, const int32_t& count,
              RBarModel::Range range);

    RBarModel model;

protected:
    void PaintGraph(RDrawer& drawer) override;

private:
    void ShowNews();
    RStdCursor GetHandleCursor(const RGraphHandle&) const override { return RStdCursor::Pen; }
    RString GetHandleText(const RGraphHandle& handle) const override;

    std::vector<double> shown;
};
