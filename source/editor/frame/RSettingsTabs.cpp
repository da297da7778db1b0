#include "editor/frame/RSettingsTabs.h"

#include "gui/controls/RStyle.h"
#include "gui/raster/fonts/RTextLayout.h"

RSettingsTabs::RSettingsTabs(RControl& newParent, const RString& newName, std::vector<RString> setNames)
    : RSelector(newParent, newName), names(std::move(setNames)) {
    isVertical = true;
    for (const RString& name : names)
        AddItem(RContentDataRef::FromText(name));
}

// Long names take several lines.
void RSettingsTabs::PaintContent(RDrawer& drawer) {
    const int32_t gap = GetStyle().ScaleY(2), border = GetStyle().ScaleX(8);
    for (int32_t index = 0; index < GetItemCount(); ++index) {
        RRect area = GetItemRect(index);
        if (index + 1 < GetItemCount()) area.bottom -= gap;
        GetStyle().PaintTab(*this, drawer, area, index == GetSelection());
        drawer.AlignedTextOut(drawer.GetFont(RStdFont::Bold), area.Shrunk({border, 0}),
                              names[static_cast<size_t>(index)], RTextFlags::Center | RTextFlags::Middle,
                              drawer.GetColor(RStdColor::Text), RColorOp::Alphablend);
    }
}
