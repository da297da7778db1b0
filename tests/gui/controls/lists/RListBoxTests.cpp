/*
 * Drives a list box in a real window with simulated mouse, wheel and keyboard input, then compares
 * its row rectangles, scroll position, order, selection and checks with values worked out by hand.
 * The fixture owns the window and the list, and its handlers count the selection and move events
 * that the list sends. Most tests start with Show, which fills the list and fixes the size of its
 * client area, because the expected indices follow from how many rows fit. Input then goes through
 * `user`, and a test that changes columns, row height or rows afterwards measures again before it
 * goes on.
 */
#include "gui/controls/lists/RListBox.h"

#include "gui/controls/ControlTest.h"
#include "gui/controls/RDrawerUsingStyle.h"
#include "streams/xml/RXMLItem.h"

// Rows are 20 pixels high, and begin one pixel inside the list.
class RListBoxTests : public ControlTest, public REventTarget {
protected:
    // The handlers are connected before any rows exist, so events sent while a list is being
    // filled would be counted as well. The totals expected below therefore also show that the
    // default selection of the first row sends no event.
    RListBoxTests() {
        list.SetItemHeight(20);
        list.onSelectionChange.Connect(this, [](RListBoxTests& test) { ++test.selections; });
        list.onItemMove.Connect(this, [](RListBoxTests& test) { ++test.moves; });
        list.onItemMoveEnd.Connect(this, [](RListBoxTests& test) { ++test.moveEnds; });
        window.SetClientControl(&list);
    }

    // The text of each row is its index, so order and selection can be compared as strings of
    // digits. The size of the window is set after it is shown, and the check of the client area
    // guards all later arithmetic. A failed ASSERT leaves only this function, not the test that
    // called it.
    void Show(int32_t rows, RSize area = {100, 100}) {
        std::vector<RListBox::Item> items;
        for (int32_t row = 0; row < rows; ++row)
            items.push_back(std::make_shared<RStringListBoxItem>(RString::FromInteger(row)));
        list.SetItems(std::move(items));
        window.ShowWindow();
        window.SetSize({area.width + 48, area.height + 23});  // including its frame and caption
        ASSERT_EQ(list.GetClientRect().Size(), area);
        list.SetFocus();
    }
    // The point lies only 3 pixels below the top of the row, so it also hits a row of which just
    // the upper part is visible. The rectangle is relative to the list, hence the added screen
    // position.
    RPoint OnRow(int32_t index) const {
        const RRect rect = list.GetItemRect(index);
        return list.GetScreenPosition() + RPoint{(rect.left + rect.right) / 2, rect.top + 3};
    }
    // The keys are held only for the click itself, so a modifier can't leak into the next step.
    // The clock moves on before the next click, which keeps two clicks on one row apart.
    void Click(int32_t index, uint8_t keys = 0) {
        user.Hold(keys);
        user.Click(OnRow(index));
        user.Advance(1000);
        user.Hold(0);
    }
    int32_t Press(int32_t key) {
        user.Key(key);
        return list.GetSelected();
    }
    // Joins the texts without a separator, which is unambiguous only while each text has one
    // digit, so at most ten rows from Show.
    std::string GetOrder() const {
        std::string order;
        for (const RListBox::Item& item : list.GetItems())
            order += item->GetText().ConvertToUTF8();
        return order;
    }
    // Gives the selected rows from top to bottom, not in the order in which they were clicked.
    // This is the set of selected rows, while GetSelected gives the single current one.
    std::string GetSelection() const {
        std::string selected;
        for (const RListBox::Item& item : list.GetItems())
            if (item->isSelected) selected += item->GetText().ConvertToUTF8();
        return selected;
    }
    // Relies on the scroll bar being the first child of the list. The cast isn't checked, so a
    // child added before it would break this.
    const RScrollBar& GetBar() const { return static_cast<const RScrollBar&>(*list.GetChildren()[0]); }

    int32_t selections = 0;
    int32_t moves = 0;
    int32_t moveEnds = 0;
    // The window must be declared before the reference to the list, since members are initialized
    // in this order and the list is created by the window.
    RWindow window{nullptr, "window", "Test"};
    RListBox& list = window.Add<RListBox>("list");
};

TEST_F(RListBoxTests, AnEmptyListHasNothingToShow) {
    Show(0);
    // A point inside the list, an index beyond the end, a click and a key must all be harmless
    // without rows, and must send no selection event.
    EXPECT_EQ(list.ItemAt({10, 10}), -1);
    EXPECT_TRUE(list.GetItemRect(0).IsEmpty());
    EXPECT_FALSE(GetBar().IsEnabled());
    user.Click(On(list));
    Press(RKey::Down);
    list.EnsureVisible(5);
    EXPECT_EQ(selections, 0);
}

TEST_F(RListBoxTests, ScrollsToTheLastRowAndNoFurther) {
    // 110 pixels hold five whole rows of 20 and half of a sixth. Only whole rows count for
    // scrolling, so the first visible row can be at most 12 - 5 = 7.
    Show(12, {100, 110});
    EXPECT_FALSE(list.GetItemRect(5).IsEmpty());  // half of the row is visible
    EXPECT_TRUE(list.GetItemRect(6).IsEmpty());
    user.Move(OnRow(0));
    user.Wheel(-3);
    EXPECT_EQ(list.GetFirstVisible(), 3);
    list.SetFirstVisible(11);
    EXPECT_EQ(list.GetFirstVisible(), 7);
    EXPECT_EQ(GetBar().GetPosition(), 7);
    // Scrolling goes no further than needed. Row 2 is above the view and becomes its first row.
    // Row 7 is then below it and becomes the last whole row, so the first one is 7 - 5 + 1 = 3.
    list.EnsureVisible(2);
    EXPECT_EQ(list.GetFirstVisible(), 2);
    list.EnsureVisible(7);
    EXPECT_EQ(list.GetFirstVisible(), 3);
    list.RemoveItem(*list.GetItems()[0]);
    // The list shrinks to one row while it is scrolled to row 3, so the old position must be given
    // up.
    list.SetItems({list.GetItems()[0]});
    EXPECT_EQ(list.GetFirstVisible(), 0);
}

TEST_F(RListBoxTests, RowsOfOneHeightRunAcrossTheColumns) {
    list.columnCount = 2;
    Show(9, {100, 60});
    // Two columns share 100 pixels, 50 each. Row 3 is the second one in the second line, so its
    // left is 1 + 50 and its top 1 + 20. Right and bottom belong to the row, which makes it 50 by
    // 20 pixels.
    EXPECT_EQ(list.GetItemRect(3), (RRect{51, 21, 100, 40}));
    for (int32_t index = 0; index < 6; ++index)
        EXPECT_EQ(list.ItemAt(OnRow(index) - list.GetScreenPosition()), index);
    list.SetFirstVisible(5);
    EXPECT_EQ(list.GetFirstVisible(), 4);
    // Right and Left go to the neighboring row, while Down adds the number of columns: 0, 1, 1 + 2
    // = 3, then 2.
    EXPECT_EQ(Press(RKey::Right), 1);
    EXPECT_EQ(Press(RKey::Down), 3);
    EXPECT_EQ(Press(RKey::Left), 2);
    EXPECT_EQ(Press(RKey::End), 8);
    EXPECT_EQ(list.GetFirstVisible(), 4);

    // A given width takes precedence over the number of columns: 100 / 30 leaves room for three.
    // Row 2 is then the third in its line, at 1 + 2 * 30 = 61, and row 3 begins the next line.
    list.columnWidth = 30;
    list.Actualise();
    EXPECT_EQ(list.GetItemRect(2).left, 61);
    EXPECT_EQ(list.GetItemRect(3).left, 1);
}

// Returns a row with that many lines.
RListBox::Item MakeRow(int32_t lines) {
    // Each further line adds one line break, so 3 gives three lines, and any number below 2 still
    // gives one.
    RString text("0");
    for (int32_t line = 1; line < lines; ++line)
        text = text + RString("\n0");
    return std::make_shared<RListBoxItem>(RContentDataRef::FromText(text, 0));
}

TEST_F(RListBoxTests, RowsOfTheirOwnHeightRunDownTheColumns) {
    // A height of 0 lets each row have the height of its content. The height of one line is
    // measured instead of assumed, so the test doesn't depend on the font.
    list.SetItemHeight(0);
    Show(1);
    const int32_t line = list.GetItemRect(0).Height();
    std::vector<RListBox::Item> rows;
    for (const int32_t lines : {1, 3, 2, 1, 1, 2, 4, 1})
        rows.push_back(MakeRow(lines));
    list.SetItems(rows);
    const int32_t tall = list.GetItemRect(1).Height();
    EXPECT_GT(tall, 2 * line - 10);
    EXPECT_EQ(list.GetItemRect(1).top, list.GetItemRect(0).bottom + 1);

    // Scrolling to the last row gives the furthest position there is. Asking for row 7 as the
    // first one must end at that same position, although the rows differ in height and the limit
    // can't be found by a division.
    list.EnsureVisible(7);
    const RRect last = list.GetItemRect(7);
    EXPECT_FALSE(last.IsEmpty());
    EXPECT_LE(last.bottom, list.GetClientRect().bottom);
    const int32_t first = list.GetFirstVisible();
    list.SetFirstVisible(7);  // there is room for more rows before this one
    EXPECT_EQ(list.GetFirstVisible(), first);

    list.columnCount = 2;
    // Rows 0 to 2 fill the first column and rows 3 to 5 the second, so row 6 has no place. An
    // error of one pixel in the comparison would push row 2 into the next column.
    Show(8, {100, 3 * line});  // the first column is filled to the last pixel
    EXPECT_EQ(list.GetItemRect(3).left, 51);
    EXPECT_EQ(list.GetItemRect(5).bottom, list.GetClientRect().bottom);
    EXPECT_TRUE(list.GetItemRect(6).IsEmpty());

    list.SetItems(rows);
    list.SetFirstVisible(0);
    // Where the second column begins depends on the measured heights, so the test searches for it.
    // The row found there must start at the top again.
    int32_t index = 0;
    while (list.GetItemRect(index).left == 1)
        ++index;
    EXPECT_EQ(list.GetItemRect(index).left, 51);
    EXPECT_EQ(list.GetItemRect(index).top, 1);
    // ItemAt has to be the inverse of GetItemRect for each visible row, also across the change of
    // columns.
    for (int32_t visible = 0; !list.GetItemRect(visible).IsEmpty(); ++visible)
        EXPECT_EQ(list.ItemAt(OnRow(visible) - list.GetScreenPosition()), visible);
}

TEST_F(RListBoxTests, ATextThatWrapsHasRoomForAllItsLines) {
    list.SetItemHeight(0);
    // The many widths move the places where the text wraps. At some of them the text needs one
    // line more within the margins than it would across the full row, so measuring with the wrong
    // width would cut off the last line.
    for (int32_t width = 60; width < 90; ++width) {
        Show(1, {width, 100});
        const auto text = RContentDataRef::FromText("many short words in one row", 0);
        list.SetItems({std::make_shared<RListBoxItem>(text)});
        const RRect row = list.GetItemRect(0);
        RDrawerUsingStyle drawer(list);
        constexpr int32_t margins = 4;
        EXPECT_EQ(row.Height(), text->ComputeSizeForWidth(drawer, row.Width() - margins).height) << width;
    }
}

TEST_F(RListBoxTests, KeysMoveTheSelection) {
    // Five rows fit, so a page is five rows. Row 5 becomes the last visible one, with row 1 as the
    // first. From row 10 another page would lead to 15, beyond the last row 11, and the selection
    // stays.
    Show(12);
    EXPECT_EQ(Press(RKey::Up), 0);
    EXPECT_EQ(Press(RKey::PageDown), 5);
    EXPECT_EQ(list.GetFirstVisible(), 1);
    EXPECT_EQ(Press(RKey::PageDown), 10);
    EXPECT_EQ(Press(RKey::PageDown), 10);
    EXPECT_EQ(Press(RKey::Home), 0);
    // Only the keys that changed the selection count: to 5, to 10 and back to 0. The click is the
    // fourth event, and SetSelected sends none, not even later.
    EXPECT_EQ(selections, 3);
    Click(3);
    EXPECT_EQ(list.GetSelected(), 3);
    list.SetSelected(4);
    user.Settle();
    EXPECT_EQ(selections, 4);
}

TEST_F(RListBoxTests, OpensWithTheSelectedRowVisible) {
    std::vector<RListBox::Item> items;
    for (int32_t row = 0; row < 100; ++row)
        items.push_back(std::make_shared<RStringListBoxItem>(RString::FromInteger(row)));
    // Row 50 is selected before the window has been shown, so the list must still bring it into
    // view when it opens, and the scroll bar must agree.
    list.SetItems(items);
    list.SetSelected(50);
    window.ShowWindow();
    EXPECT_FALSE(list.GetItemRect(50).IsEmpty());
    EXPECT_EQ(GetBar().GetPosition(), list.GetFirstVisible());

    // The next time, the same rows must be visible.
    list.SetFirstVisible(49);
    RXMLItem state("list");
    list.SaveState(state);
    RWindow next(nullptr, "next", "Next");
    RListBox& reopened = next.Add<RListBox>("list");
    next.SetClientControl(&reopened);
    reopened.SetItemHeight(20);
    reopened.SetItems(items);
    // The state is loaded after the rows are set and before the window is shown. Row 50 is visible
    // with 49 as the first row, so opening must keep the saved position exactly and not scroll
    // anew for the selection.
    reopened.LoadState(state);
    next.ShowWindow();
    EXPECT_EQ(reopened.GetFirstVisible(), 49);
}

TEST_F(RListBoxTests, CtrlAndShiftSelectSeveral) {
    constexpr uint8_t ctrl = RSystemEvent::Control;
    constexpr uint8_t shift = RSystemEvent::Shift;
    list.isMultiSelection = true;
    Show(10, {100, 200});
    EXPECT_EQ(GetSelection(), "0");
    struct Step {
        int32_t clicked;
        uint8_t keys;
        const char* selection;
    };
    // Shift selects from the row last clicked without it: after 2, both 5 and 0 extend from 2.
    // Ctrl toggles one row and makes it the new start, even if that deselects it. Ctrl and Shift
    // add a range, so from 1 to 3 turns 027 into 01237.
    for (const auto& [clicked, keys, selection] : std::initializer_list<Step>{{2, 0, "2"},
                                                                              {5, shift, "2345"},
                                                                              {0, shift, "012"},
                                                                              {7, ctrl, "0127"},
                                                                              {1, ctrl, "027"},
                                                                              {3, ctrl | shift, "01237"},
                                                                              {9, 0, "9"},
                                                                              {9, 0, "9"}}) {
        Click(clicked, keys);
        EXPECT_EQ(GetSelection(), selection) << clicked;
        // The clicked row becomes the current one even when Ctrl has just deselected it, as with
        // row 1.
        EXPECT_EQ(list.GetSelected(), clicked);
    }
    // Each click sends one event, including the last one, which changes nothing.
    EXPECT_EQ(selections, 8);
    // Ctrl and Alt together are what AltGr produces on many keyboards, so they must not act as the
    // shortcut for selecting all rows.
    user.Hold(ctrl | RSystemEvent::Alt);
    Press('A');
    EXPECT_EQ(GetSelection(), "9");
    user.Hold(ctrl);
    Press('A');
    EXPECT_EQ(GetSelection(), "0123456789");
}

TEST_F(RListBoxTests, RowsAreDraggedToOtherPlaces) {
    list.hasMovableItems = true;
    Show(8, {100, 160});
    // All eight rows fit into 160 pixels, so nothing scrolls during a drag and both points stay
    // valid. The pointer jumps to its goal in a single move.
    const auto drag = [&](int32_t from, int32_t to) {
        user.Move(OnRow(from));
        user.Press();
        user.Move(OnRow(to));
        user.Release();
        user.Advance(1000);
        return GetOrder();
    };
    EXPECT_EQ(drag(2, 0), "20134567");
    EXPECT_EQ(drag(0, 2), "01234567");
    EXPECT_EQ(moves, 2);
    EXPECT_EQ(moveEnds, 2);

    // Selected rows move together by the same distance and keep their gaps. Dragging 5 to 6 moves
    // row 3 from index 3 to 4 as well. In the other direction, dragging 3 to 0 takes row 5 to
    // index 2.
    list.isMultiSelection = true;
    Click(3);
    Click(5, RSystemEvent::Control);
    EXPECT_EQ(drag(5, 6), "01243657");
    Show(8, {100, 160});
    Click(5);
    Click(3, RSystemEvent::Control);
    EXPECT_EQ(drag(3, 0), "30512467");

    list.hasMovableItems = false;
    EXPECT_EQ(drag(0, 4), "30512467");
    // Each of the four drags ended with one event, however many rows it moved, and the drag of a
    // fixed row sent none.
    EXPECT_EQ(moveEnds, 4);
}

// The list scrolls to show the whole row that was clicked. That must not count as a drag.
TEST_F(RListBoxTests, AClickOnAPartlyVisibleRowMovesNoRow) {
    list.hasMovableItems = true;
    Show(8, {100, 110});
    // The press scrolls by one row, so row 6 is now under the pointer, which has hardly moved.
    // Taking that for a new target would swap rows 5 and 6.
    const RPoint place = OnRow(5);
    user.Move(place);
    user.Press();
    EXPECT_EQ(list.GetFirstVisible(), 1);
    user.Move(place + RPoint{1, 1});
    user.Release();
    EXPECT_EQ(GetOrder(), "01234567");
}

// The rows for MIDI controllers do this.
TEST_F(RListBoxTests, ARowCanShowAndChangeDataThatIsStoredElsewhere) {
    struct Controller {
        RString name;
        bool isEnabled = false;
    };
    // Keeps no state of its own: content and check are read from the controller on each call, and
    // SetCheck writes back to it. The controller must stay at its address while the item is used.
    class ControllerItem : public RListBoxItem {
    public:
        explicit ControllerItem(Controller& shown) : controller(shown) {}
        RContentDataRef GetContent() const override { return RContentDataRef::FromText(controller.name); }
        RCheckBoxState GetCheck() const override {
            return controller.isEnabled ? RCheckBoxState::On : RCheckBoxState::Off;
        }
        // Any state other than Off counts as enabled, so Grayed does too.
        void SetCheck(RCheckBoxState state) override { controller.isEnabled = state != RCheckBoxState::Off; }

    private:
        Controller& controller;
    };
    style.listCheckSize = 12;
    // The items hold references to the elements, so the vector gets its full size here and must
    // not grow later.
    std::vector<Controller> controllers(4);
    std::vector<RListBoxItem*> checked;
    list.onItemCheck.Connect(this, [&](RListBoxTests&, const ROnItemParams<RListBox::Item>& params) {
        checked.push_back(params.item.get());
    });
    list.hasItemChecks = true;
    Show(0);
    for (Controller& controller : controllers) {
        controller.name = RString("CC");
        list.AddItem(std::make_shared<ControllerItem>(controller));
    }
    const auto clickCheck = [&](int32_t index) {
        user.Click(list.GetScreenPosition() + list.GetCheckRect(index).Corner() + RPoint{2, 2});
        user.Advance(1000);
    };
    clickCheck(2);
    EXPECT_TRUE(controllers[2].isEnabled);
    // A click on a check changes that row's data but leaves the selection where it was.
    EXPECT_EQ(list.GetSelected(), 0);
    for (const int32_t key : {RKey::Enter, RKey::Space, RKey::Space}) {
        // One check was already reported by the click, so the number is 2, 3 and 4 in this loop
        // and row 0 goes on, off and on. Enter and Space both toggle it.
        Press(key);
        EXPECT_EQ(controllers[0].isEnabled, checked.size() % 2 == 0);
    }
    EXPECT_EQ(checked.size(), 4u);

    // This flag belongs to the item and decides whether the user can change its check. It is a
    // different one from the controller's, which is the check itself.
    list.GetItems()[1]->isEnabled = false;
    clickCheck(1);
    EXPECT_FALSE(controllers[1].isEnabled);

    list.isMultiSelection = true;
    // With several rows selected, the others take the new state of the clicked one instead of
    // toggling. Row 0 is on already, stays on with the first click and goes off with the second.
    // Toggling would leave it on. The disabled row 1 is passed over.
    list.SelectAll();
    clickCheck(3);
    EXPECT_TRUE(controllers[3].isEnabled);
    EXPECT_FALSE(controllers[1].isEnabled);
    clickCheck(3);
    EXPECT_FALSE(controllers[0].isEnabled);
}

TEST_F(RListBoxTests, ADragEndsWithTheButtonOrTheWindow) {
    list.hasMovableItems = true;
    Show(8, {100, 160});
    // This is a copy, since SetItems replaces the rows in the list. It keeps the items alive for
    // the second half.
    const std::vector<RListBox::Item> rows = list.GetItems();
    const RPoint second = OnRow(1);
    const RPoint fifth = OnRow(4);
    user.Move(second);
    user.Press();
    // The rows vanish while the button is down. The later moves must not continue a drag that
    // began with the old rows.
    list.SetItems({});
    user.Release();
    list.SetItems(rows);
    user.Move(second);
    user.Move(fifth);
    EXPECT_EQ(GetOrder(), "01234567");

    user.Move(second);
    user.Press();
    user.Move(fifth);
    // The button is never released here, so closing the window has to end the drag. The row stays
    // at its last place, index 4, and moving back over row 1 changes nothing.
    window.CloseWindow();
    user.Settle();
    EXPECT_EQ(moveEnds, 1);
    window.ShowWindow();
    user.Move(second);
    EXPECT_EQ(GetOrder(), "02341567");
}

TEST_F(RListBoxTests, RemembersRowsByTheirTexts) {
    const auto fill = [](RListBox& filled, std::initializer_list<const char*> texts) {
        filled.hasItemChecks = filled.isMultiSelection = true;
        std::vector<RListBox::Item> rows;
        for (const char* const text : texts)
            rows.push_back(std::make_shared<RStringListBoxItem>(RString::FromStaticText(text)));
        filled.SetItems(std::move(rows));
    };
    fill(list, {"Alpha", "Beta", "Gamma", "Delta"});
    // Beta and Gamma end up selected, with Beta as the current row because it was clicked last.
    // Only Alpha has a check.
    list.SetItemCheck(0, RCheckBoxState::Grayed);
    list.ClickItem(2);
    list.ClickItem(1, RSystemEvent::Control);
    RXMLItem state("list");
    EXPECT_TRUE(list.SaveState(state));
    EXPECT_EQ(state.GetAttribute("selected"), "Beta");

    RListBox& other = window.Add<RListBox>("other");
    // The same texts come in another order and case, and Alpha comes twice. Texts match regardless
    // of case, and the first of two equal rows gets the saved check. Delta loses its check, since
    // loading replaces what was there.
    fill(other, {"Delta", "gamma", "BETA", "Alpha", "Alpha"});
    other.SetItemCheck(0, RCheckBoxState::On);
    other.LoadState(state);
    EXPECT_EQ(other.GetSelected(), 2);
    const std::vector<RListBox::Item>& rows = other.GetItems();
    EXPECT_FALSE(rows[0]->isSelected || rows[3]->isSelected);
    EXPECT_TRUE(rows[1]->isSelected && rows[2]->isSelected);
    EXPECT_EQ(rows[3]->GetCheck(), RCheckBoxState::Grayed);
    EXPECT_EQ(rows[4]->GetCheck(), RCheckBoxState::Off);
    EXPECT_EQ(rows[0]->GetCheck(), RCheckBoxState::Off);
}

TEST_F(RListBoxTests, AHandlerCanEmptyTheList) {
    Show(12);
    list.hasMovableItems = true;
    // The press selects row 3 and so runs this handler, which removes the very row that a drag
    // would start with. The rest of the press, the move, the release and the drawing then have to
    // cope with no rows.
    list.onSelectionChange.Connect(&list, [](RListBox& emptied) { emptied.SetItems({}); });
    user.Move(OnRow(3));
    user.Press();
    user.Move(On(list));
    user.Release();
    user.TakeSnapshot(window);
    EXPECT_EQ(list.GetCount(), 0);
}
