#include "gui/controls/displays/RStatic.h"

#include "gui/controls/layouts/RLayoutGrid.h"

RStatic::RStatic(RControl& newParent, const RString& newName, RContentDataRef newContent, bool shouldStretch)
    : RControlContent(newParent, newName, std::move(newContent)) {
    SetControlType(RControlType::Static);
    isTabStop = false;
    isPassive = true;
    if (!shouldStretch) layoutRatio.x = 0;
}

RStaticMultiLine::RStaticMultiLine(RControl& newParent, const RString& newName, const RString& text,
                                   uint8_t textFlags)
    : RStatic(newParent, newName,
              RContentDataRef::FromText(text, textFlags & static_cast<uint8_t>(~RTextFlags::SingleLine)),
              true) {
    isPlastic = true;
}

namespace {

RLayout& GetLastLayout(RControl& parent) {
    if (parent.GetLayouts().empty()) parent.AddLayout<RLayoutGrid>(2);
    return *parent.GetLayouts().back();
}

}  // namespace

RStatic& RAddLabeledChild(RControl& parent, RContentDataRef label, RControl& child) {
    RLayout& layout = GetLastLayout(parent);
    auto& added = parent.Add<RStatic>(child.GetName() + RString("Label"), std::move(label));
    added.layoutRatio = {0, 0};
    layout.AddControl(added);
    child.layoutRatio.x = 100;
    child.SetLinkedControl(&added);
    layout.AddControl(child);
    return added;
}

RControl& RAddUnlabeledChild(RControl& parent, RControl& child) {
    RLayout& layout = GetLastLayout(parent);
    layout.AddControl(child);
    if (auto* const grid = dynamic_cast<RLayoutGrid*>(&layout)) grid->SetColumnSpan(child, 2);
    return child;
}
