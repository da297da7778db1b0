#pragma once

#include <array>

#include "gui/controls/layouts/RLayoutLine.h"

// Places controls around the area that it leaves over: one in each corner, and rows and columns of controls
// between the corners.
class RLayoutCorner final : public RLayout {
public:
    enum Corner : size_t { LeftTop, RightTop, LeftBottom, RightBottom };

    explicit RLayoutCorner(RControl& layoutOwner) noexcept;

    void SetCorner(Corner corner, RControl& control);  // replaces the previous one
    void RemoveControl(RControl& control) override;
    // Add the controls of the edges directly to these layouts.
    RLayoutVertical left;
    RLayoutHorizontal top;
    RLayoutVertical right;
    RLayoutHorizontal bottom;

    RRect Arrange(const RRect& area) override;
    void AddNeeds(RLayoutNeeds& needs, RLayoutSizes sizes) override;
    RStretch GetStretch() const override;

private:
    struct Edges {
        int32_t left;
        int32_t top;
        int32_t right;
        int32_t bottom;
        RSize required;  // between the corners
    };
    Edges MeasureEdges();
    void AddControl(RControl& control) override;

    std::array<RControl*, 4> corners{};
};
