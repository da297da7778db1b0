#include "gui/controls/RControlContent.h"

#include "gui/controls/RDrawerUsingStyle.h"

RSize RControlContent::GetMinimalContentSize() {
    RDrawerUsingStyle drawer(*this);
    const RContentData& shown = *GetContent();
    const RSize size = shown.ComputeSize(drawer);
    return isPlastic || shown.CanShorten() ? RSize{shown.ComputeMinimalWidth(drawer), size.height} : size;
}

int32_t RControlContent::ComputePlasticSize(RAxis axis, int32_t across) {
    RDrawerUsingStyle drawer(*this);
    const RContentData& shown = *GetContent();
    return axis == RAxis::Horizontal ? shown.ComputeWidthForHeight(drawer, across)
                                     : shown.ComputeSizeForWidth(drawer, across).height;
}

void RControlContent::PaintContent(RDrawer& drawer) {
    RRect area = GetContentRect();
    GetStyle().AdjustContentRect(*this, area);
    GetContent()->Draw(drawer, area);
}
