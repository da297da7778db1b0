#include "foundation/RException.h"
#include "gui/controls/ControlTest.h"
#include "gui/controls/trees/RStringListBoxWithTreeWindow.h"

class RStringListBoxWithTreeTests : public ControlTest {
protected:
    RStringListBoxWithTreeTests() { names.GetList().SetItemHeight(20); }

    void Fill() {
        names.AddEntry({"Gain"}, 10);
        names.AddEntry({"Band 1", "Tap 1", "Delay"}, 11);
        names.AddEntry({"band 1", "Tap 2", "Delay"}, 12);
        names.AddEntry({"band 1", "tap 2", "Feedback"}, 13);
    }
    static std::string GetTexts(const RListBox& list) {
        std::string texts;
        for (const RListBox::Item& item : list.GetItems())
            texts += item->GetText().ConvertToUTF8() + "|";
        return texts;
    }
    RPoint OnRow(int32_t row) const {
        const RListBox& list = names.GetList();
        return list.GetScreenPosition() + list.GetItemRect(row).Corner() + RPoint{20, 5};
    }

    RWindow owner{nullptr, "owner", "Owner"};
    RStringListBoxWithTreeWindow window{owner, "names", "Names", "All"};
    RStringListBoxWithTree& names = window.names;
};

TEST_F(RStringListBoxWithTreeTests, FoldersAreCreatedFromThePathsOfNames) {
    Fill();
    EXPECT_EQ(GetTexts(names.GetTree()), "All|Band 1|");
    EXPECT_EQ(GetTexts(names.GetList()), "Gain|");
    names.SelectValue(13);
    EXPECT_EQ(GetTexts(names.GetTree()), "All|Band 1|Tap 1|Tap 2|");  // only the folders around it are open
    EXPECT_EQ(GetTexts(names.GetList()), "Delay|Feedback|");
    EXPECT_EQ(names.GetSelectedValue(), 13);
    EXPECT_THROW(names.SelectValue(14), RException);

    names.GetTree().ClickItem(2);
    user.Settle();
    EXPECT_EQ(names.GetSelectedValue(), 11);
    names.GetTree().ClickItem(1);
    user.Settle();
    EXPECT_EQ(GetTexts(names.GetList()), "");
    EXPECT_EQ(names.GetSelectedValue(), std::nullopt);
}

TEST_F(RStringListBoxWithTreeTests, WithoutFoldersThereIsOnlyTheList) {
    names.AddEntry({"Gain"}, 1);
    names.AddEntry({"Gain"}, 2);
    window.ShowWindow();
    EXPECT_FALSE(names.GetTree().IsShown());
    EXPECT_EQ(names.GetList().GetSize().width, names.GetSize().width);
    names.SelectValue(2);
    EXPECT_EQ(names.GetList().GetSelected(), 1);
    names.AddEntry({"Tap", "Delay"}, 3);
    window.Update();
    EXPECT_TRUE(names.GetTree().IsShown());
}

TEST_F(RStringListBoxWithTreeTests, ADoubleClickChoosesAnEntry) {
    Fill();
    names.SelectValue(12);
    user.Later([&] {
        names.GetTree().ClickItem(1);  // a folder without entries of its own
        user.Settle();
        user.Click(On(names.GetList()));
        user.Click(On(names.GetList()));
        user.Settle();
        EXPECT_TRUE(window.IsOpen());
        names.SelectValue(12);
        user.Advance(1000);
        user.Click(OnRow(1));
        user.Click(OnRow(1));
    });
    EXPECT_EQ(window.Ask(), 13);

    user.Later([&] { window.OnCloseButton(); });
    EXPECT_EQ(window.Ask(), std::nullopt);
}
