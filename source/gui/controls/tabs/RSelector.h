#pragma once

#include <memory>

#include "gui/controls/RContentData.h"
#include "gui/controls/tabs/RIndexChoice.h"
#include "values/RValue.h"

// Items side by side, of which one is selected:
//
//     auto& slots = header.Add<RSelector>("presets", std::make_shared<RValueList>(&slot, names));
//     slots.onChange.Connect(this, &Header::OnSlot);
//
// The items are the choices of a value, which the selector then changes, or they are added by AddItem.
class RSelector : public RIndexChoice {
public:
    explicit RSelector(RControl& newParent, const RString& newName = {},
                       std::shared_ptr<RValue> newValue = {});

    RValue* GetValue() const noexcept { return value.get(); }
    void SetValue(std::shared_ptr<RValue> newValue);  // replaces the items by the choices of this value
    void AddItem(RContentDataRef content);
    void ClearItems();

    bool isVertical = false;
    bool hasGradient = false;    // makes the selected item stand out more
    bool hasBackground = false;  // draws a background even without the focus

    int32_t GetItemCount() const override { return static_cast<int32_t>(items.size()); }
    RRect GetItemRect(int32_t index) const override;  // empty when there is no such item

    RSize GetMinimalContentSize() override;
    void UpdateGeometry() override;
    void PaintContent(RDrawer& drawer) override;
    void Actualise() override;
    RStdCursor GetCursor(RPoint) override { return RStdCursor::Link; }

protected:
    void OnSelected() override;

private:
    void DrawItem(RDrawer& drawer, int32_t index);

    std::vector<RContentDataRef> items;
    std::shared_ptr<RValue> value;
};
