#include "gui/controls/trees/RTreeControl.h"

#include "gui/controls/ControlTest.h"
#include "streams/xml/RXMLItem.h"

// Rows are 20 pixels high and begin one pixel inside the tree. Each level is indented by 14 pixels.
class RTreeControlTests : public ControlTest, public REventTarget {
protected:
    using Item = RTreeControl::Item;

    RTreeControlTests() {
        tree.SetItemHeight(20);
        tree.onSelectionChange.Connect(this, [](RTreeControlTests& test) { ++test.selections; });
        tree.onItemOpen.Connect(this, [](RTreeControlTests& test, const ROnItemParams<Item>& params) {
            test.opened += params.item->GetText().ConvertToUTF8();
        });
        tree.SetRoot(MakeRoot());
        window.SetClientControl(&tree);
        window.ShowWindow();
        Resize(200);
        tree.SetFocus();
    }

    // a (b (c d) e) f
    static Item MakeRoot() {
        auto made = std::make_shared<RTreeControlItem>(RString("r"));
        RTreeControlItem& a = made->Add(RString("a"));
        RTreeControlItem& b = a.Add(RString("b"));
        b.Add(RString("c"));
        b.Add(RString("d"));
        a.Add(RString("e"));
        made->Add(RString("f"));
        return made;
    }
    void Resize(int32_t height) {
        window.SetSize({248, height + 23});
        ASSERT_EQ(tree.GetClientRect().Height(), height);
    }
    std::string GetRows() const {
        std::string rows;
        for (const RListBox::Item& item : tree.GetItems())
            rows += item->GetText().ConvertToUTF8();
        return rows;
    }
    std::string GetSelected() const { return tree.GetSelectedItem()->GetText().ConvertToUTF8(); }
    RTreeControlItem& Find(const char* text) const {
        const int32_t row = tree.FindItemByText(RString::FromStaticText(text));
        return static_cast<RTreeControlItem&>(*tree.GetItems().at(static_cast<size_t>(row)));
    }
    // Returns a screen position that is x pixels from the left edge of a row.
    RPoint OnRow(const char* text, int32_t x) const {
        const RRect rect = tree.GetItemRect(tree.FindItemByText(RString::FromStaticText(text)));
        return tree.GetScreenPosition() + RPoint{rect.left + x, rect.top + 5};
    }
    void ClickAt(RPoint point) {
        user.Click(point);
        user.Advance(1000);
    }
    void DoubleClickAt(RPoint point) {
        user.Click(point);
        ClickAt(point);
    }
    std::string Press(int32_t key) {
        user.Key(key);
        return GetSelected();
    }

    int32_t selections = 0;
    std::string opened;
    RWindow window{nullptr, "window", "Test"};
    RTreeControl& tree = window.Add<RTreeControl>("tree");
};

TEST_F(RTreeControlTests, ItemsAreShownIfAllFoldersAroundThemAreOpen) {
    EXPECT_EQ(GetRows(), "rabcdef");
    ClickAt(OnRow("a", 20));  // on its open button
    EXPECT_EQ(GetRows(), "raf");
    EXPECT_EQ(GetSelected(), "r");
    ClickAt(OnRow("a", 20));
    EXPECT_EQ(GetRows(), "rabcdef");
    ClickAt(OnRow("e", 34));  // where its open button would be
    EXPECT_EQ(GetSelected(), "e");
    EXPECT_EQ(opened, "aa");
    EXPECT_EQ(selections, 1);

    tree.showsRoot = false;
    tree.Actualise();
    EXPECT_EQ(GetRows(), "abcdef");
    EXPECT_EQ(GetSelected(), "e");
    ClickAt(OnRow("a", 6));
    EXPECT_EQ(GetRows(), "af");
}

TEST_F(RTreeControlTests, ADoubleClickSelectsAndOpensAFolder) {
    DoubleClickAt(OnRow("b", 100));
    EXPECT_EQ(GetSelected(), "b");
    EXPECT_EQ(GetRows(), "rabef");
    DoubleClickAt(OnRow("b", 34));  // a double click on the open button
    EXPECT_EQ(GetRows(), "rabef");
    user.Click(tree.GetScreenPosition() + RPoint{50, 190});  // below the last row
    EXPECT_EQ(GetSelected(), "b");
}

TEST_F(RTreeControlTests, KeysMoveTheSelectionAndOpenFolders) {
    EXPECT_EQ(Press(RKey::End), "f");
    EXPECT_EQ(Press(RKey::Up), "e");
    EXPECT_EQ(Press(RKey::Enter), "e");
    EXPECT_EQ(Press(RKey::Home), "r");
    EXPECT_EQ(Press(RKey::Down), "a");
    EXPECT_EQ(Press(RKey::Space), "a");
    EXPECT_EQ(GetRows(), "raf");
    EXPECT_EQ(Press(RKey::Enter), "a");
    EXPECT_EQ(GetRows(), "rabcdef");
    EXPECT_EQ(opened, "aa");
    EXPECT_EQ(Press(RKey::PageDown), "f") << "less than a page is left";
    EXPECT_EQ(Press(RKey::PageUp), "r");
}

// If the user closes the folder around the selected item, the selection moves, and the rest of the window
// follows.
TEST_F(RTreeControlTests, TheSelectionMovesUpWhenItsItemDisappears) {
    tree.SetSelectedItem(Find("d"));
    tree.ToggleOpen(1);
    EXPECT_EQ(GetSelected(), "a");
    user.Settle();
    EXPECT_EQ(selections, 1);

    tree.SetSelectedItem(*tree.GetRoot()->GetChildren()[0]->GetChildren()[1]);  // opens the folders around it
    EXPECT_EQ(GetSelected(), "e");
    Find("a").Remove(Find("e"));
    tree.Actualise();
    EXPECT_EQ(GetSelected(), "d");
    Find("r").Clear();
    tree.Actualise();
    EXPECT_EQ(GetSelected(), "r");
    tree.SetRoot(nullptr);
    EXPECT_EQ(tree.GetSelectedItem(), nullptr);
    Click(tree);
    user.Key(RKey::Down);
    user.Key(RKey::Enter);
    user.Settle();
    EXPECT_EQ(selections, 1);
}

TEST_F(RTreeControlTests, ScrollsToTheContentsOfAnOpenedFolder) {
    Resize(80);
    tree.ToggleOpen(1);
    tree.EnsureVisible(0);
    tree.ToggleOpen(1);  // the folder now has six rows, and there is room for four
    EXPECT_EQ(tree.GetFirstVisible(), 1);
    tree.SetFirstVisible(3);
    tree.ToggleOpen(2);  // above the visible rows, the first of which is inside it
    EXPECT_EQ(tree.GetFirstVisible(), 1);
}

TEST_F(RTreeControlTests, ItemsCanBeChecked) {
    style.listCheckSize = 12;
    tree.hasItemChecks = true;
    int32_t checks = 0;
    tree.onItemCheck.Connect(this, [&](RTreeControlTests&) { ++checks; });
    Find("c").isEnabled = false;
    for (const char* const text : {"b", "c"}) {
        const RRect check = tree.GetCheckRect(tree.FindItemByText(RString::FromStaticText(text)));
        ClickAt(tree.GetScreenPosition() + check.Corner() + RPoint{2, 2});
    }
    EXPECT_EQ(Find("b").GetCheck(), RCheckBoxState::On);
    EXPECT_EQ(Find("c").GetCheck(), RCheckBoxState::Off);
    EXPECT_EQ(Press(RKey::Space), "r");
    EXPECT_EQ(Find("r").GetCheck(), RCheckBoxState::On);
    EXPECT_EQ(GetRows(), "rabcdef");
    EXPECT_EQ(checks, 2);
}

TEST_F(RTreeControlTests, RemembersItsItemsByTheirTexts) {
    Resize(60);
    tree.hasItemChecks = true;
    Find("c").SetCheck(RCheckBoxState::Grayed);
    Find("e").SetCheck(RCheckBoxState::On);
    tree.SetSelectedItem(Find("e"));
    Find("b").SetOpen(false);
    tree.Actualise();
    tree.SetFirstVisible(2);
    RXMLItem state("tree");
    EXPECT_TRUE(tree.SaveState(state));

    tree.SetRoot(MakeRoot());
    tree.GetRoot()->GetChildren()[0]->Add(RString("new")).Add(RString("x"));
    tree.LoadState(state);
    user.Settle();
    EXPECT_EQ(GetRows(), "rabenewf");
    EXPECT_EQ(GetSelected(), "e");
    EXPECT_EQ(tree.GetFirstVisible(), 2);
    EXPECT_EQ(Find("e").GetCheck(), RCheckBoxState::On);
    EXPECT_EQ(Find("b").GetChildren()[0]->GetCheck(), RCheckBoxState::Grayed);
    EXPECT_EQ(selections, 1);

    tree.LoadState(RXMLItem("tree"));  // as if something else had written it
    EXPECT_EQ(GetRows(), "rabenewf");

    // The selected folder no longer exists, so the one around it is selected.
    Find("a").Remove(Find("e"));
    tree.LoadState(state);
    EXPECT_EQ(GetSelected(), "a");
}
