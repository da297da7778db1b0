#include "gui/controls/edits/REdit.h"

#include "gui/controls/ControlTest.h"
#include "gui/controls/edits/REditLines.h"
#include "gui/controls/menus/RMenu.h"
#include "streams/ClipboardTurn.h"
#include "streams/RClipboard.h"

namespace {

constexpr uint8_t control = RSystemEvent::Control;
constexpr uint8_t shift = RSystemEvent::Shift;
constexpr uint8_t altGr = RSystemEvent::Control | RSystemEvent::Alt;

class REditTests : public ControlTest {
protected:
    REditTests() {
        window.AddLayout<RLayoutVertical>().AddControl(edit);
        edit.minimalClientSize = {200, 0};
        edit.rows = 6;
        edit.onChange.Connect(&window, [this](RWindow&) { ++changes; });
        edit.SetFocus();
    }

    void Show(const RString& text, bool isMultiLine = false) {
        edit.SetText(text);
        edit.SetMultiLine(isMultiLine);
        edit.layoutRatio.y = isMultiLine ? 100 : 0;
        window.ShowWindow();
    }
    void Key(int32_t keyCode, uint8_t modifiers = 0) {
        user.Hold(modifiers);
        user.Key(keyCode);
        user.Hold(0);
    }
    // Returns a screen position on the left half of a character.
    RPoint Before(int32_t position) {
        const int32_t x = style.font.GetTextWidth(edit.GetText().SubString(0, position));
        return edit.GetScreenPosition() + edit.GetRect().Corner() + RPoint{x + 1, 5};
    }
    RString GetSelectedText() const {
        const REdit::Range selected = edit.GetSelectedRange();
        return edit.GetText().SubString(selected.begin, selected.Length());
    }
    // Returns whether the window leaves a key to others, for instance to the host.
    bool IsKeyLeft(int32_t keyCode, uint8_t modifiers = 0) {
        const auto route = [&](RSystemEvent::Type type) {
            return window.RouteEvent({.type = type, .modifiers = modifiers, .keyCode = keyCode});
        };
        const bool isPressUsed = route(RSystemEvent::KeyDown);
        EXPECT_EQ(route(RSystemEvent::KeyUp), isPressUsed) << keyCode;
        return !isPressUsed;
    }

    const ClipboardTurn turn;
    RWindow window{nullptr, "window", "Test"};
    REdit& edit = window.Add<REdit>("edit", RString(), false);
    int changes = 0;
};

}  // namespace

TEST_F(REditTests, APlaceholderIsNoText) {
    auto& other = window.Add<TestControl>();
    Show({});
    const auto findDarkest = [&] {
        other.SetFocus();
        const RBitmap picture = user.TakeSnapshot(window);
        const RRect area = edit.GetRect().Moved(edit.GetWindowPosition());
        int darkest = 255;
        for (int32_t y = area.top; y <= area.bottom; ++y)
            for (int32_t x = area.left; x <= area.right; ++x)
                darkest = std::min<int>(darkest, picture.At(x, y)->green);
        return darkest;
    };
    edit.placeholder = "Not required";
    const int placeholder = findDarkest();
    edit.SetText("Not required");
    EXPECT_GT(placeholder, findDarkest() + 50);
}

TEST_F(REditTests, TypesWhereTheCaretIs) {
    Show("Echo");
    Key(RKey::End);
    user.Type(" -6.5 dB!");
    EXPECT_EQ(edit.GetText(), "Echo -6.5 dB!");
    EXPECT_EQ(changes, 9);
    Key(RKey::Backspace);
    Key(RKey::Home);
    Key(RKey::Delete);
    Key(RKey::Right);
    Key(RKey::Left);
    user.Type("T");
    EXPECT_EQ(edit.GetText(), "Tcho -6.5 dB");
    Key(RKey::Backspace, control);  // this key also sends the character 127
    EXPECT_EQ(edit.GetText(), "cho -6.5 dB");
    user.Hold(altGr);
    user.Type(RString::FromWideText(u"ąćv€"));
    user.Hold(0);
    EXPECT_EQ(edit.GetText(), RString::FromWideText(u"ąćv€cho -6.5 dB"));

    // This character consists of two UTF-16 units.
    edit.EnterText(RString::FromWideText(u"\U0001F39B"));
    Key(RKey::Left);
    Key(RKey::Delete);
    EXPECT_EQ(edit.GetText(), RString::FromWideText(u"ąćv€cho -6.5 dB"));
    edit.SetMaxLength(edit.GetText().Length() + 3);
    user.Type(RString::FromWideText(u"\U0001F39B\U0001F39B"));
    EXPECT_EQ(edit.GetText(), RString::FromWideText(u"ąćv€\U0001F39Bcho -6.5 dB"));
}

TEST_F(REditTests, SelectsByKeysAndMouse) {
    Show("Slow dub echo");
    user.Click(Before(2));
    Key(RKey::Right, shift);
    Key(RKey::Right, shift);
    EXPECT_EQ(edit.GetSelectedRange(), (REdit::Range{2, 4}));
    Key(RKey::Left);
    EXPECT_EQ(edit.GetCaretPosition(), 2);
    EXPECT_TRUE(edit.GetSelectedRange().IsEmpty());
    Key(RKey::End, shift);
    EXPECT_EQ(GetSelectedText(), "ow dub echo");
    Key(RKey::Home, shift);
    EXPECT_EQ(GetSelectedText(), "Sl");

    user.Advance(1000);
    user.Move(Before(9));
    user.Press();
    user.Move(Before(5));
    user.Release();
    user.Move(Before(0));
    EXPECT_EQ(GetSelectedText(), "dub ");
    user.Type("D");
    EXPECT_EQ(edit.GetText(), "Slow Decho");
    Key('A', control);
    EXPECT_EQ(GetSelectedText(), "Slow Decho");
    Key(RKey::Delete);
    EXPECT_EQ(edit.GetText(), "");
}

TEST_F(REditTests, ADoubleClickSelectsAWord) {
    edit.SetText(RString::FromWideText(u"My café-echo"));
    Show(edit.GetText());
    for (const auto& [position, word] : {std::pair{4, u"café"}, {0, u"My"}, {9, u"echo"}, {2, u"My"}}) {
        user.Advance(1000);
        user.Click(Before(position));
        user.Press();
        user.Move(Before(position) + RPoint{1, 1});  // the hand trembles
        user.Release();
        EXPECT_EQ(GetSelectedText(), RString::FromWideText(word)) << position;
    }
}

TEST_F(REditTests, AcceptsOnlyCharactersOfItsFilterUpToItsMaximalLength) {
    Show("1234");
    edit.SetFilter(RCharFilter::IntegerFilter);
    edit.SetMaxLength(3);
    EXPECT_EQ(edit.GetText(), "123");
    user.Type("4");
    EXPECT_EQ(edit.GetText(), "123");
    Key('A', control);
    user.Type("-x5.6");
    EXPECT_EQ(edit.GetText(), "-56");
    Key('A', control);
    edit.EnterText("12 345");
    EXPECT_EQ(edit.GetText(), "123");
    edit.EnterText({});
    edit.EnterText("words");
    EXPECT_EQ(edit.GetText(), "123");
}

TEST_F(REditTests, SetTextAppliesChangesOfCase) {
    Show("echo");
    edit.SetCaretPosition(4);
    edit.SetText("Ech");
    EXPECT_EQ(edit.GetText(), "Ech");
    EXPECT_EQ(edit.GetCaretPosition(), 3);
    EXPECT_EQ(changes, 0);
}

TEST_F(REditTests, CopiesCutsAndPastes) {
    Show("one\ntwo", true);
    Key('A', control);
    Key('C', control);
    EXPECT_EQ(RGetClipboardText(), "one\r\ntwo");
    Key(RKey::End);
    Key('V', control);
    EXPECT_EQ(edit.GetText(), "one\ntwoone\ntwo");

    edit.SetMultiLine(false);
    edit.SetText({});
    edit.PasteFromClipboard();
    EXPECT_EQ(edit.GetText(), "one  two");

    edit.SetSelection(0, 3);
    edit.CutToClipboard();
    EXPECT_EQ(edit.GetText(), "  two");
    EXPECT_EQ(RGetClipboardText(), "one");

    // AltGr with V types a letter, and must not paste.
    Key('V', altGr);
    EXPECT_EQ(edit.GetText(), "  two");
    edit.isClipboardAllowed = false;
    Key('V', control);
    EXPECT_EQ(edit.GetText(), "  two");
}

TEST_F(REditTests, MaskedTextCannotBeCopied) {
    Show("my secret");
    edit.SetMaskCharacter(u'*');
    RSetClipboardText("before");
    user.Click(Before(4));
    user.Press();
    user.Release();
    EXPECT_EQ(GetSelectedText(), "my secret");  // not just a word, which would show where words end
    Key('C', control);
    edit.CutToClipboard();
    EXPECT_EQ(RGetClipboardText(), "before");
    EXPECT_EQ(edit.GetText(), "my secret");

    const RBitmap masked = user.TakeSnapshot(window);
    edit.SetText("**** ****");
    edit.SelectAll();
    edit.SetMaskCharacter(u'*');
    const RBitmap stars = user.TakeSnapshot(window);
    EXPECT_TRUE(
        std::equal(masked.At(0, 0), masked.At(0, 0) + masked.Width() * masked.Height(), stars.At(0, 0)));
}

TEST_F(REditTests, KeysThatItDoesNotUseAreLeftToOthers) {
    struct Row {
        int32_t keyCode;
        uint8_t modifiers;
        bool isLeft;
        bool isLeftByReadOnly;
    };
    constexpr int32_t f5 = 116;
    constexpr int32_t period = 190;
    constexpr int32_t numberPad5 = 101;
    for (const Row& row :
         {Row{'S', 0, false, true}, Row{RKey::Space, 0, false, true}, Row{period, 0, false, true},
          Row{numberPad5, 0, false, true}, Row{'Q', altGr, false, true}, Row{RKey::Backspace, 0, false, true},
          Row{'C', control, false, false}, Row{RKey::Left, 0, false, false},
          Row{RKey::Left, RSystemEvent::Alt, false, false}, Row{f5, 0, true, true},
          Row{'F', RSystemEvent::Alt, true, true}, Row{RKey::Enter, 0, true, true}}) {
        Show("text");
        edit.SetReadOnly(false);
        EXPECT_EQ(IsKeyLeft(row.keyCode, row.modifiers), row.isLeft) << row.keyCode;
        edit.SetReadOnly(true);
        edit.SetText("text");
        EXPECT_EQ(IsKeyLeft(row.keyCode, row.modifiers), row.isLeftByReadOnly) << row.keyCode;
        edit.SelectAll();
        edit.CutToClipboard();
        edit.EnterText("other");
        EXPECT_EQ(edit.GetText(), "text");
    }
    edit.SetReadOnly(false);
    int entered = 0;
    edit.onEnter.Connect(&window, [&](RWindow&) { ++entered; });
    for (int press = 1; press <= 2; ++press) {
        window.RouteEvent({.type = RSystemEvent::KeyDown, .keyCode = RKey::Enter});  // the key is held down
        Key(RKey::Enter);
        EXPECT_EQ(entered, press);
    }
}

TEST_F(REditTests, LinesBreakAtBlanksAndLineFeeds) {
    RFont& font = style.font;
    const int32_t word = font.GetTextWidth("hello");
    const int32_t blank = font.GetAdvance(u' ');
    struct Row {
        RString text;
        int32_t width;
        std::vector<REdit::Range> lines;
    };
    for (const Row& row :
         {Row{"", word, {{0, 0}}}, Row{"a\n", word, {{0, 1}, {2, 2}}},
          Row{"hello hello", word + blank, {{0, 5}, {6, 11}}}, Row{"hello ", word, {{0, 5}, {6, 6}}},
          Row{"hello ", word + blank, {{0, 6}}}, Row{"hellohello", word, {{0, 5}, {5, 10}}},
          Row{"abc", 1, {{0, 1}, {1, 2}, {2, 3}}},
          Row{"hello hello\n\nx", REditLines::unlimited, {{0, 11}, {12, 12}, {13, 14}}}}) {
        REditLines lines;
        lines.Break(font, row.text, row.width);
        std::vector<REdit::Range> found;
        for (int32_t line = 0; line < lines.GetCount(); ++line)
            found.push_back({lines[line].begin, lines[line].End()});
        EXPECT_EQ(found, row.lines) << row.text << " in " << row.width;
    }
}

TEST_F(REditTests, TheCaretMovesThroughLinesAndStaysInView) {
    RString text;
    for (int line = 0; line < 100; ++line)
        text += RString::FromInteger(line, 10, 3, u'0') + RString("\n");
    Show(text, true);
    Key(RKey::Down);
    Key(RKey::Right);
    Key(RKey::Down);
    EXPECT_EQ(edit.GetCaretPosition(), 2 * 4 + 1);
    Key(RKey::End);
    Key(RKey::Up, shift);
    EXPECT_EQ(GetSelectedText(), "\n002");
    for (int page = 0; page < 50; ++page)
        Key(RKey::PageDown);
    EXPECT_EQ(edit.GetCaretPosition(), text.Length());
    user.Type("end");

    // A click on the text that was just typed must hit it.
    user.Advance(1000);
    user.Click(edit.GetScreenPosition() + RPoint{4, edit.GetSize().height - 3});
    EXPECT_EQ(edit.GetCaretPosition(), text.Length());
    user.Wheel(1000);
    user.Advance(1000);
    user.Click(edit.GetScreenPosition() + RPoint{4, 4});
    EXPECT_EQ(edit.GetCaretPosition(), 0);
    Key(RKey::Enter);
    EXPECT_EQ(edit.GetText().SubString(0, 2), "\n0");
}

TEST_F(REditTests, ALongLineScrollsWithTheCaret) {
    Show("begin ");
    Key(RKey::End);
    for (int word = 0; word < 30; ++word)
        user.Type("echo ");
    // The end of the text is at the right edge.
    user.Advance(1000);
    user.Click(edit.GetScreenPosition() + RPoint{edit.GetSize().width - 3, 5});
    EXPECT_GE(edit.GetCaretPosition(), edit.GetText().Length() - 1);
    Key('A', control);
    user.Type("x");
    user.Click(edit.GetScreenPosition() + RPoint{3, 5});
    EXPECT_EQ(edit.GetCaretPosition(), 0);
}

// Letters can lie between pixels, and must look the same whatever is painted before them.
TEST_F(REditTests, ScrollingOnlyMovesTheLetters) {
    const RString text = "A million illuminated filters follow a million";
    Show(text);
    const RRect area = edit.GetRect().Moved(edit.GetWindowPosition());
    Key(RKey::Home);
    const RBitmap before = user.TakeSnapshot(window);
    Key(RKey::End);
    const RBitmap after = user.TakeSnapshot(window);
    const auto isMovedBy = [&](int32_t pixels) {
        for (int32_t y = area.top; y <= area.bottom; ++y)
            for (int32_t x = area.left; x + pixels <= area.right; ++x)
                if (*after.At(x, y) != *before.At(x + pixels, y)) return false;
        return true;
    };
    const int32_t scrolled = style.font.GetTextWidth(text) + 1 - area.Width();
    ASSERT_LT(scrolled, area.Width() / 2);
    EXPECT_TRUE(isMovedBy(scrolled) || isMovedBy(scrolled - 1));  // the caret is at the nearest whole pixel
}

TEST_F(REditTests, ItsMenuCutsAndClears) {
    Show("one two");
    user.Hold(0);
    edit.SetSelection(0, 4);
    const auto choose = [&](int32_t row) {
        user.Click(On(edit), RSystemEvent::RightButton);
        auto* const menu = dynamic_cast<RMenu*>(window.GetOwnedWindows().back());
        ASSERT_TRUE(menu);
        const RRect rect = menu->GetItemRect(row);
        user.Advance(1000);
        user.Click(menu->GetScreenPosition() + rect.Corner() + RPoint{5, 5});
    };
    choose(2);
    EXPECT_EQ(edit.GetText(), "two");
    EXPECT_EQ(RGetClipboardText(), "one ");
    choose(1);
    EXPECT_EQ(edit.GetText(), "one two");
    choose(0);  // without an effect, because nothing is selected
    EXPECT_EQ(RGetClipboardText(), "one ");
    user.Key(RKey::Escape);
    choose(3);
    EXPECT_EQ(edit.GetText(), "");
}

TEST_F(REditTests, TheSelectionOfCenteredTextIsAtTheText) {
    Show("echo");
    edit.SetCenterText(true);
    edit.SetSelection(0, 4);
    const RBitmap picture = user.TakeSnapshot(window);
    const RRect area = edit.GetRect().Moved(edit.GetWindowPosition());
    const int32_t middle = (area.left + area.right) / 2;
    const auto isSelected = [&](int32_t x) {  // above the letters
        return !(*picture.At(x, area.top) == *picture.At(area.left, area.top));
    };
    const int32_t half = style.font.GetTextWidth("echo") / 2;
    for (const int32_t side : {-1, 1}) {
        EXPECT_TRUE(isSelected(middle + side * (half - 2)));
        EXPECT_FALSE(isSelected(middle + side * (half + 3)));
    }
}

TEST_F(REditTests, ThePlaceholderIsHiddenWhileTheEditHasTheFocus) {
    edit.placeholder = "Not required";
    auto& other = window.Add<TestControl>("other");
    Show({});
    const RBitmap focused = user.TakeSnapshot(window);
    other.SetFocus();
    const RBitmap waiting = user.TakeSnapshot(window);
    const RRect area = edit.GetRect().Moved(edit.GetWindowPosition());
    int differences = 0;
    for (int32_t x = area.left + 10; x < area.right; ++x)
        for (int32_t y = area.top; y < area.bottom; ++y)
            differences += !(*focused.At(x, y) == *waiting.At(x, y));
    EXPECT_GT(differences, 50);
}
