#pragma once

#include "gui/controls/RControl.h"
#include "values/RValueLink.h"

// A row of items of which one is selected, by a click or by the keys Left and Right. It posts onChange then.
// The derived classes RTabSet and RSelector place and draw the items.
class RIndexChoice : public RControl {
public:
    int32_t GetSelection() const noexcept;  // 0 when there are no items
    // Selects this item, or the nearest one. Returns true if the selection has changed. Posts no event.
    bool SetSelection(int32_t index);
    void Select(int32_t index);  // like the user: posts onChange if the selection changes
    // From now on, the control shows and changes this number, which must outlive it:
    //     tabs.Bind(settings.page.Link());
    // Pass a plain value to give the control a number of its own again.
    void Bind(RValueLink<int32_t> newSelection);

    virtual int32_t GetItemCount() const = 0;
    virtual RRect GetItemRect(int32_t index) const = 0;
    int32_t HitTestItem(RPoint point) const;  // -1: there is none

    void Actualise() override;  // call it after changing the bound number
    bool OnEvent(const RSystemEvent& event) override;
    bool SaveState(RXMLItem& item) const override;
    void LoadState(const RXMLItem& item) override;

protected:
    RIndexChoice(RControl& newParent, const RString& newName);

    virtual void OnSelected() { Invalidate(); }
    virtual void OnItemPressed(int32_t index, RPoint) { Select(index); }
    int32_t GetHoveredItem() const noexcept { return hoveredItem; }  // -1: none

private:
    void SetHoveredItem(int32_t index);

    RValueLink<int32_t> selection{0};
    int32_t hoveredItem = -1;
};
