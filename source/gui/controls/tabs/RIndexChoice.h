#pragma once

#include "gui/controls/RControl.h"
#include "values/RValueLink.h"

// Items in a row, of which one is selected: by a click, or with the keys Left and Right. It posts onChange
// then. Tab sets and selectors say where the items are and what they look like.
class RIndexChoice : public RControl {
public:
    int32_t GetSelection() const noexcept;  // 0 when there are no items
    // Of the nearest item. True when it is another one now; nobody else hears of it.
    bool SetSelection(int32_t index);
    void Select(int32_t index);  // as the user does, who lets the others hear of it
    // It shows and changes this number from now on, which stays as long as the control:
    //     tabs.Bind(settings.page.Link());
    // A plain value makes it the control's own.
    void Bind(RValueLink<int32_t> newSelection);

    virtual int32_t GetItemCount() const = 0;
    virtual RRect GetItemRect(int32_t index) const = 0;
    int32_t HitTestItem(RPoint point) const;  // -1: there is none

    void Actualise() override;  // after changes of the bound number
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
