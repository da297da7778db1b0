#include "gui/controls/layouts/RLayoutCorner.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/layouts/RLayoutOccupyBorder.h"
#include "gui/controls/layouts/RLayoutSwitch.h"
#include "gui/descriptions/RDescribedKinds.h"

namespace {

constexpr RDescribedKey<RLayout> layoutKeys[] = {
    {"layoutspace", RSet<&RLayout::additionalSpace>},
    {"deflayoutborderx", RSet<&RLayout::defaultMargin, &RPoint::x>},
    {"deflayoutbordery", RSet<&RLayout::defaultMargin, &RPoint::y>}};

constexpr RDescribedKey<RLayoutGrid> gridKeys[] = {{"columns", RSet<&RLayoutGrid::SetColumnCount>, 32},
                                                   {"rows", RSet<&RLayoutGrid::SetRowCount>, 1000},
                                                   {"verticalfill", RSet<&RLayoutGrid::fillsHeight>},
                                                   {"columnspancount", RSet<&RLayoutGrid::repeatedColumns>}};

template <class T>
void Make(RControl& owner, RDescribedElement& element) {
    element.Read(owner.AddLayout<T>(), layoutKeys);
}

void MakeGrid(RControl& owner, RDescribedElement& element) {
    auto& grid = owner.AddLayout<RLayoutGrid>();
    element.Read(grid, layoutKeys);
    element.Read(grid, gridKeys);
}

void MakeOccupyBorder(RControl& owner, RDescribedElement& element) {
    const auto read = [&](const char* key) { return element.Get(key, 0); };
    element.Read(owner.AddLayout<RLayoutOccupyBorder>(read("x1"), read("y1"), read("x2"), read("y2")),
                 layoutKeys);
}

void AddToLine(RLayoutLine& line, RControl& control, RDescribedElement& element) {
    line.AddControl(control);
    control.layoutSpace = element.Get("space", 0);
}

void AddToCorner(RLayoutCorner& corner, RControl& control, RDescribedElement& element) {
    const RString target = element.GetRequiredText("target");
    constexpr std::pair<const char*, RLayoutCorner::Corner> corners[] = {
        {"corner0", RLayoutCorner::LeftTop},
        {"corner1", RLayoutCorner::RightTop},
        {"corner2", RLayoutCorner::LeftBottom},
        {"corner3", RLayoutCorner::RightBottom}};
    for (const auto& [name, position] : corners)
        if (target.EqualsNoCase(RString::FromStaticText(name))) return corner.SetCorner(position, control);
    const std::pair<const char*, RLayoutLine&> edges[] = {
        {"left", corner.left}, {"top", corner.top}, {"right", corner.right}, {"bottom", corner.bottom}};
    for (const auto& [name, edge] : edges)
        if (target.EqualsNoCase(RString::FromStaticText(name))) return AddToLine(edge, control, element);
    RThrow("Invalid target for corner layout.");
}

}  // namespace

std::span<const RDescribedLayout> RGetDescribedLayouts() {
    static constexpr RDescribedLayout layouts[] = {{"grid", MakeGrid},
                                                   {"top", Make<RLayoutTop>},
                                                   {"left", Make<RLayoutLeft>},
                                                   {"right", Make<RLayoutRight>},
                                                   {"bottom", Make<RLayoutBottom>},
                                                   {"corner", Make<RLayoutCorner>},
                                                   {"vertical", Make<RLayoutVertical>},
                                                   {"horizontal", Make<RLayoutHorizontal>},
                                                   {"overlay", Make<RLayoutSwitch>},
                                                   {"occupyborder", MakeOccupyBorder}};
    return layouts;
}

void RAddToLayout(RControl& control, RDescribedElement& element) {
    RLayout& layout = *control.GetParent()->GetLayouts().back();
    if (auto* const corner = dynamic_cast<RLayoutCorner*>(&layout))
        return AddToCorner(*corner, control, element);
    if (auto* const line = dynamic_cast<RLayoutLine*>(&layout)) return AddToLine(*line, control, element);
    if (dynamic_cast<RLayoutOccupyBorder*>(&layout))
        element.Remark("Controls go into the last layout before them, but \"occupyborder\" holds none.");
    layout.AddControl(control);
    if (auto* const grid = dynamic_cast<RLayoutGrid*>(&layout)) {
        grid->SetColumnSpan(control, element.Get("hspan", 1));
        grid->SetRowSpan(control, element.Get("vspan", 1));
    }
}
