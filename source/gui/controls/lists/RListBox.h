#pragma once

#include "gui/controls/lists/RListBoxItem.h"
#include "gui/controls/scrolling/RScrollBar.h"

// Rows to choose from, in one or more columns, with check boxes if one likes.
//
//     auto& list = panel.Add<RListBox>("presets");
//     for (const RString& name : names)
//         list.AddItem(std::make_shared<RStringListBoxItem>(name));
//     list.onSelectionChange.Connect(this, &Panel::OnPresetChosen);
//
// One row is the current one. Where several can be selected, Ctrl adds one to them and Shift all up to it.
//
// Setters tell nobody; what the user does posts events. After changes of the public settings and of rows,
// Actualise lays the rows out anew.
class RListBox : public RControl {
public:
    RListBox(RControl& newParent, const RString& newName);

    bool isMultiSelection = false;
    bool selectsOnMove = false;    // what is under the pointer is the current one
    bool hasItemChecks = false;    // rows show their check boxes
    bool hasMovableItems = false;  // the user drags them to other places
    int32_t minimalVisibleRows = 2;

    // Columns of equal width fill the list; or there are as many of a width as have room.
    int32_t columnCount = 1;
    std::optional<int32_t> columnWidth;  // in pixels

    // In pixels of a style of normal size; 0: each row is as high as its content, and columns are filled one
    // after the other. Without one it is the style's.
    void SetItemHeight(std::optional<int32_t> newHeight);

    // --- Rows --------------------------------------------------------------------------------------------

    // An event may still speak of a row that is no longer in the list.
    using Item = std::shared_ptr<RListBoxItem>;

    void AddItem(Item item);
    void RemoveItem(const RListBoxItem& item);
    void SetItems(std::vector<Item> newItems);  // much faster than one by one
    const std::vector<Item>& GetItems() const noexcept { return items; }
    int32_t GetCount() const noexcept { return static_cast<int32_t>(items.size()); }
    bool IsValidIndex(int32_t index) const noexcept { return index >= 0 && index < GetCount(); }
    int32_t FindItemByText(const RString& text) const;  // in capitals or not; -1: none

    // A row below them for buttons that change the list, above those that are there already.
    RLayout& AddButtonRow();

    // --- What is chosen ----------------------------------------------------------------------------------

    int32_t GetSelected() const noexcept { return current; }  // the current one
    void SetSelected(int32_t index);
    void SelectNone();  // until the user chooses one, it is -1; not where several can be selected
    int32_t GetFirstSelected() const;  // of several; -1: none
    void SetItemSelected(int32_t index, bool isSelected);
    void SelectAll(bool areSelected = true);
    void SetItemCheck(int32_t index, RCheckBoxState state);

    // What the user does, for code that does it in his place.
    void ClickItem(int32_t index, uint8_t modifiers = 0);
    void ToggleCheck(int32_t index);  // together with the others that are selected

    REvent<ROnNotifyParams> onSelectionChange;
    REvent<ROnItemParams<Item>> onItemCheck;
    REvent<ROnNotifyParams> onScroll;
    REvent<ROnNotifyParams> onItemMove;  // at each step of a drag
    REvent<ROnNotifyParams> onItemMoveEnd;
    REvent<ROnNotifyParams> onActivate;  // Enter on a row without a check box

    // --- Where rows stand, in the control's coordinates --------------------------------------------------

    int32_t GetFirstVisible() const noexcept { return page.first; }
    void SetFirstVisible(int32_t index);
    void EnsureVisible(int32_t index);
    RRect GetItemRect(int32_t index) const;   // empty while it can't be seen
    RRect GetCheckRect(int32_t index) const;  // the same
    int32_t ItemAt(RPoint point) const;       // or the nearest one; -1 without any
    int32_t FindItemAt(RPoint point) const;   // -1 beside them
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
    // For lists that make their rows themselves. Actualise has to follow.
    void ReplaceRows(std::vector<Item> newItems, int32_t newCurrent, int32_t newFirst);
    int32_t GetScrollPosition() const noexcept { return scrollBar.GetPosition(); }
    bool HasCheckBox(int32_t index) const;
    bool IsOnCheckBox(int32_t index, RPoint point) const;
    int32_t GetVisibleCount() const noexcept { return static_cast<int32_t>(page.rects.size()); }
    // The rows have been laid out: perhaps others can be seen now.
    virtual void OnLaidOut() {}
    // Free room in front of a row, and what stands there.
    virtual int32_t GetIndent(int32_t /*index*/) const { return 0; }
    virtual void PaintIndent(RDrawer& /*drawer*/, const RRect& /*area*/, int32_t /*index*/) {}

    RStdSpace usualItemHeight = RStdSpace::DefaultListBoxItemHeight;
    RStdSpace checkBoxSize = RStdSpace::ListBoxItemCheckBoxSize;

private:
    // The rows that can be seen from one of them on, at least in part.
    struct Page {
        int32_t first = 0;
        std::vector<RRect> rects;
        int32_t wholeCount = 0;  // that can be seen completely
        bool isCut = false;      // the last one can't
    };
    struct Columns {
        int32_t count;
        int32_t width;
    };

    Columns GetColumns() const;
    int32_t GetFixedHeight() const;  // 0: there is none
    int32_t GetRowStep() const;      // from a row to the one below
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
    int32_t anchor = 0;  // where the rows begin that Shift selects
    Page page;
    bool isPressed = false;
    RRect pressedRow;       // until the pointer has left it
    bool hasMoved = false;  // rows, since the button went down
    RScrollBar scrollBar{*this, "VScrollBar", RAxis::Vertical};
};
