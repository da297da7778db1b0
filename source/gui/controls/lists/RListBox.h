#pragma once

#include "gui/controls/lists/RListBoxItem.h"
#include "gui/controls/scrolling/RScrollBar.h"

// A list of rows to choose from, in one or more columns, with optional check boxes.
//
//     auto& list = panel.Add<RListBox>("presets");
//     for (const RString& name : names)
//         list.AddItem(std::make_shared<RStringListBoxItem>(name));
//     list.onSelectionChange.Connect(this, &Panel::OnPresetChosen);
//
// One row is the current one. If several can be selected, a click with Ctrl adds or removes one row, and a
// click with Shift selects all rows up to the clicked one.
//
// What the user does posts events; setters post onScroll at most. After changing the public settings or rows,
// call Actualise to lay out the rows again.
class RListBox : public RControl {
public:
    RListBox(RControl& newParent, const RString& newName);

    bool isMultiSelection = false;
    bool selectsOnMove = false;    // the row under the pointer becomes the current one
    bool hasItemChecks = false;    // rows show their check boxes
    bool hasMovableItems = false;  // the user can drag rows to other positions
    int32_t minimalVisibleRows = 2;

    // Either this number of columns fills the list, or as many columns of a fixed width as fit.
    int32_t columnCount = 1;
    std::optional<int32_t> columnWidth;  // in pixels

    // In pixels at the style's normal size; without a height, the style's default. With 0, each row is as
    // high as its content, and the columns are filled one after the other.
    void SetItemHeight(std::optional<int32_t> newHeight);

    // --- Rows --------------------------------------------------------------------------------------------

    // Shared, because a pending event may refer to a row that is no longer in the list.
    using Item = std::shared_ptr<RListBoxItem>;

    void AddItem(Item item);
    void RemoveItem(const RListBoxItem& item);
    void SetItems(std::vector<Item> newItems);  // much faster than one by one
    const std::vector<Item>& GetItems() const noexcept { return items; }
    int32_t GetCount() const noexcept { return static_cast<int32_t>(items.size()); }
    bool IsValidIndex(int32_t index) const noexcept { return index >= 0 && index < GetCount(); }
    int32_t FindItemByText(const RString& text) const;  // ignoring case; -1: none

    // Adds a row below the list for buttons that change it, above any button rows that exist already.
    RLayout& AddButtonRow();

    // --- Selection and check boxes -----------------------------------------------------------------------

    int32_t GetSelected() const noexcept { return current; }  // the current row
    void SetSelected(int32_t index);
    void SelectNone();  // the current row is -1 until the user chooses one; not for multi-selection
    int32_t GetFirstSelected() const;  // in lists with multi-selection; -1: none
    void SetItemSelected(int32_t index, bool isSelected);
    void SelectAll(bool shouldSelect = true);
    void SetItemCheck(int32_t index, RCheckBoxState state);

    // These act as if the user did it, and post the events.
    void ClickItem(int32_t index, uint8_t modifiers = 0);
    void ToggleCheck(int32_t index);  // if the row is selected, for all selected rows

    REvent<ROnNotifyParams> onSelectionChange;
    REvent<ROnItemParams<Item>> onItemCheck;
    REvent<ROnNotifyParams> onScroll;
    REvent<ROnNotifyParams> onItemMove;  // at each step of a drag
    REvent<ROnNotifyParams> onItemMoveEnd;
    REvent<ROnNotifyParams> onActivate;  // Enter on a row without a check box

    // --- Positions of rows, in the control's coordinates -------------------------------------------------

    int32_t GetFirstVisible() const noexcept { return page.first; }
    void SetFirstVisible(int32_t index);
    void EnsureVisible(int32_t index);
    RRect GetItemRect(int32_t index) const;   // empty if it isn't visible
    RRect GetCheckRect(int32_t index) const;  // the same
    int32_t ItemAt(RPoint point) const;       // or the nearest row; -1 if the list is empty
    int32_t FindItemAt(RPoint point) const;   // -1 if there is no row at this point
    void InvalidateItem(int32_t index) { InvalidateRect(GetItemRect(index)); }

    const RControlUsage* GetUsage() const override;
    RSize GetMinimalContentSize() override;
    RStretch GetStretch() const override { return {true, true}; }
    void UpdateGeometry() override;
    void Actualise() override;
    void PaintContent(RDrawer& drawer) override;
    bool OnEvent(const RSystemEvent& event) override;
    void OnPressCancelled() override { EndDrag(); }
    bool SaveState(RXMLItem& item) const override;
    void LoadState(const RXMLItem& item) override;
    RStdCursor GetCursor(RPoint point) override;

protected:
    // For lists that create their rows themselves. Call Actualise afterwards.
    void ReplaceRows(std::vector<Item> newItems, int32_t newCurrent, int32_t newFirst);
    int32_t GetScrollPosition() const noexcept { return scrollBar.GetPosition(); }
    bool HasCheckBox(int32_t index) const;
    bool IsOnCheckBox(int32_t index, RPoint point) const;
    int32_t GetVisibleCount() const noexcept { return static_cast<int32_t>(page.rects.size()); }
    // Called when the rows have been laid out. Others may be visible now.
    virtual void OnLaidOut() {}
    // The indentation of a row, and what is drawn there.
    virtual int32_t GetIndent(int32_t /*index*/) const { return 0; }
    virtual void PaintIndent(RDrawer& /*drawer*/, const RRect& /*area*/, int32_t /*index*/) {}

    RStdSpace defaultItemHeight = RStdSpace::DefaultListBoxItemHeight;
    RStdSpace checkBoxSize = RStdSpace::ListBoxItemCheckBoxSize;

private:
    // The visible rows, including those that are partly visible.
    struct Page {
        int32_t first = 0;
        std::vector<RRect> rects;
        int32_t wholeCount = 0;  // number of completely visible rows
        bool isClipped = false;  // the last row is partly visible
    };
    struct Columns {
        int32_t count;
        int32_t width;
    };

    Columns GetColumns() const;
    int32_t GetFixedHeight() const;  // 0: each row has its own
    int32_t GetRowStep() const;      // number of items from a row to the one below
    int32_t GetCheckSize() const { return GetStyle().GetStdSpace(checkBoxSize); }
    int32_t MeasureItem(int32_t index) const;
    Page PlaceAcross(int32_t first) const;
    Page PlaceDown(int32_t first) const;
    void LayOutFrom(int32_t first);
    void OnScrollBarChange() { SetFirstVisible(scrollBar.GetPosition()); }

    void PaintItem(RDrawer& drawer, const RRect& area, int32_t index);
    void Report(REvent<ROnNotifyParams>& event) { event.Post({this}); }
    void Check(int32_t index, RCheckBoxState state);
    void LoadRowStates(const RXMLItem& item);
    bool IsInside(const RSystemEvent& event) const;
    void Press(const RSystemEvent& event);
    void Drag(RPoint point);
    void MoveSelected(int32_t distance);
    void EndDrag();
    bool HandleKey(const RSystemEvent& event);
    int32_t GetNeighbour(int32_t column) const;
    bool UsesEnter() const;
    void PressEnter();

    std::vector<Item> items;
    std::optional<int32_t> itemHeight;
    int32_t current = 0;
    int32_t anchor = 0;  // where a selection with Shift begins
    Page page;
    bool isPressed = false;
    RRect pressedRow;       // until the pointer has left it
    bool hasMoved = false;  // rows were moved since the button was pressed
    RScrollBar scrollBar{*this, "VScrollBar", RAxis::Vertical};
};
