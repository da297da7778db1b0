#include "gui/controls/RControlContent.h"

#include "gui/controls/RDrawerUsingStyle.h"

RSize RControlContent::GetMinimalContentSize() {
    RDrawerUsingStyle drawer(*this);
    const RContentData& data = *GetContent();
    const RSize size = data.ComputeSize(drawer);
    return isPlastic || data.CanShorten() ? RSize{data.ComputeMinimalWidth(drawer), size.height} : size;
}

int32_t RControlContent::ComputePlasticSize(RAxis axis, int32_t crossSize) {
    RDrawerUsingStyle drawer(*this);
    const RContentData& data = *GetContent();
    return axis == RAxis::Horizontal ? data.ComputeWidthForHeight(drawer, crossSize)
                                     : data.ComputeSizeForWidth(drawer, crossSize).height;
}

void RControlContent::PaintContent(RDrawer& drawer) {
    RRect area = GetContentRect();
    GetStyle().AdjustContentRect(*this, area);
    GetContent()->Draw(drawer, area);
}
