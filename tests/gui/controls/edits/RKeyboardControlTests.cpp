#include "gui/controls/edits/RKeyboardControl.h"

#include "foundation/texts/RStringList.h"
#include "gui/controls/ControlTest.h"
#include "gui/controls/edits/REdit.h"

namespace {

class RKeyboardControlTests : public ControlTest {
protected:
    RKeyboardControlTests() {
        auto& column = window.AddLayout<RLayoutVertical>();
        column.AddControl(edit);
        edit.SetMultiLine(true);
        column.AddControl(RKeyboardControl::CreateForEdit(edit, window));
        window.ShowWindow();
        edit.SetFocus();
    }

    // Presses some keys, given by their names with blanks between them.
    void Press(RControl& keyboard, const RString& keys) {
        RStringList names;
        keys.Split(u' ', names);
        for (const RString& name : names) {
            RControl* const key = Find(keyboard, name);
            ASSERT_TRUE(key) << name;
            user.Advance(1000);
            Click(*key);
        }
    }

    RWindow window{nullptr, "window", "Test"};
    REdit& edit = window.Add<REdit>("edit");
};

}  // namespace

TEST_F(RKeyboardControlTests, StartsSentencesWithACapital) {
    struct Row {
        const char* before;
        REdit::Range selected;
        const char* keys;
        const char* after;
    };
    for (const Row& row :
         {Row{"", {}, "H I", "Hi"}, Row{"One. ", {5, 5}, "A", "One. A"}, Row{"One, ", {5, 5}, "A", "One, a"},
          Row{"12 ", {3, 3}, "A", "12 a"}, Row{"One! two", {5, 8}, "A", "One! A"},
          Row{"", {}, "A Backspace 7 Spacebar B", "7 b"}, Row{"a", {1, 1}, "Tab Enter", "a\t\n"},
          Row{"", {}, "CapsLock A B AutoCapsLock C", "ABc"},
          Row{"", {}, "NoCapsLock A B AutoCapsLock", "ab"}}) {
        edit.SetText(RString::FromStaticText(row.before));
        edit.SetCaretPosition(row.selected.end);
        edit.SetSelection(row.selected.begin, row.selected.end);
        Press(window, RString::FromStaticText(row.keys));
        EXPECT_EQ(edit.GetText(), RString::FromStaticText(row.after));
        EXPECT_TRUE(edit.IsFocused());
    }
}

TEST_F(RKeyboardControlTests, HasTheKeysThatTheFilterAllows) {
    struct Row {
        const RCharFilter& filter;
        bool hasLetters;
        bool hasSymbols;
        std::string_view disabled;
    };
    for (const Row& row :
         {Row{RCharFilter::IntegerFilter, false, false, "."}, Row{RCharFilter::FloatFilter, false, false, ""},
          Row{RCharFilter::IntegerHexaFilter, true, false, ".G"},
          Row{RCharFilter::AllFilter, true, true, ""}}) {
        edit.SetFilter(row.filter);
        RWindow other(nullptr, "other", "Test");
        RKeyboardControl& keyboard = RKeyboardControl::CreateForEdit(edit, other);
        EXPECT_EQ(Find(keyboard, "Letters") != nullptr, row.hasLetters);
        EXPECT_EQ(Find(keyboard, "SpecChar") != nullptr, row.hasSymbols);
        EXPECT_TRUE(Find(keyboard, "7")->IsEnabled());
        for (const char* const name : {".", "G"}) {
            const RControl* const key = Find(keyboard, RString::FromStaticText(name));
            EXPECT_EQ(key && !key->IsEnabled(), row.disabled.find(name) != std::string_view::npos);
        }
    }
}

TEST_F(RKeyboardControlTests, ItsWindowReturnsTheTextToTheEdit) {
    int changes = 0;
    edit.onChange.Connect(&window, [&](RWindow&) { ++changes; });
    edit.SetText("Dub ");
    edit.SetCaretPosition(4);
    Click(*Find(edit, "Key"));
    ASSERT_EQ(window.GetOwnedWindows().size(), 1u);
    RWindow& keyboard = *window.GetOwnedWindows().front();
    Press(keyboard, "E C H O");
    EXPECT_EQ(edit.GetText(), "Dub ");
    Press(keyboard, "Close");
    EXPECT_EQ(edit.GetText(), "Dub echo");
    EXPECT_EQ(edit.GetCaretPosition(), 8);
    EXPECT_EQ(changes, 1);

    // The edit is deleted while its keyboard is open.
    user.Advance(1000);
    Click(*Find(edit, "Key"));
    window.DeleteChildren();
    EXPECT_TRUE(window.GetOwnedWindows().empty());
}
