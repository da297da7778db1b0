#pragma once

#include <memory>

#include "gui/controls/RContentData.h"
#include "gui/controls/tabs/RIndexChoice.h"
#include "values/RValue.h"

// Choices side by side, of which one is selected:
//
//     auto& slots = header.Add<RSelector>("presets", std::make_shared<RValueList>(&slot, names));
//     slots.onChange.Connect(this, &Header::OnSlot);
//
// They are those of a value, which it then changes, or items that AddItem has added.
class RSelector : public RIndexChoice {
public:
    explicit RSelector(RControl& newParent, const RString& newName = {},
                       std::shared_ptr<RValue> newValue = {});

    RValue* GetValue() const noexcept { return value.get(); }
    void SetValue(std::shared_ptr<RValue> newValue);  // with its choices as the items
    void AddItem(RContentDataRef content);
    void ClearItems();

    bool isVertical = false;
    bool hasGradient = false;    // the selected item stands out more
    bool hasBackground = false;  // also without the keyboard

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
