#include "gui/editors/colors/RColorDialog.h"

#include "foundation/texts/RStringList.h"
#include "gui/controls/edits/REdit.h"
#include "gui/controls/values/RTracker.h"
#include "gui/editors/colors/RColorButton.h"
#include "gui/editors/colors/RColorField.h"
#include "gui/forms/FormTest.h"
#include "streams/ClipboardTurn.h"
#include "streams/xml/RXMLItem.h"

namespace {

class RColorDialogTests : public FormTest {
protected:
    void Enter(const RString& text) {
        auto& hex = static_cast<REdit&>(*Find(dialog, "hex"));
        hex.SetFocus();
        hex.SetText(text);
        user.Key(RKey::Enter);
    }
    void DragTo(const char* slider, RPoint distance) {
        const RPoint begin = On(*Find(dialog, RString::FromStaticText(slider)));
        user.Move(begin);
        user.Press();
        user.Move(begin + distance);
        user.Release();
    }
    void ClickInCaption(size_t index) {
        dialog.GetCaptionButtons()[index]->Click({});
        user.Settle();
    }
    double GetShown(const char* slider) {
        return static_cast<RTracker*>(Find(dialog, RString::FromStaticText(slider)))->GetValue()->GetPlain();
    }
    RString GetHexText() { return dialog.editor.GetColor().ToHexText(); }

    RColorDialog dialog{window, RColor{0, 0, 255, 255}};
};

TEST_F(RColorDialogTests, AllControlsShowOneColor) {
    dialog.ShowWindow();
    Enter("#0000FF80");
    EXPECT_EQ(GetHexText(), RString("0000FF80"));
    EXPECT_EQ(GetShown("Blue"), 255);
    EXPECT_EQ(GetShown("Alpha"), 128);
    EXPECT_EQ(GetShown("Hue"), 170);
    for (const RString& word : RStringList{"nonsense", "black", "-1", "#", ""}) {
        Enter(word);
        EXPECT_EQ(GetHexText(), RString("0000FF80")) << word;
    }

    // Black and greys have no hue, so the dialog keeps the last one.
    DragTo("Saturation", {-1000, 0});
    EXPECT_EQ(GetHexText(), RString("FFFFFF80"));
    DragTo("Value", {-1000, 0});
    EXPECT_EQ(GetHexText(), RString("00000080"));
    EXPECT_EQ(GetShown("Hue"), 170);
    DragTo("Value", {1000, 0});
    DragTo("Saturation", {1000, 0});
    EXPECT_EQ(dialog.editor.GetColor().blue, 255);
    EXPECT_EQ(dialog.editor.GetColor().red, 0);
}

// The drag may go beyond the edge, even onto the bar.
TEST_F(RColorDialogTests, ADragInTheFieldDoesNotMoveTheBar) {
    dialog.ShowWindow();
    const RPoint corner = Find(dialog, "field")->GetScreenPosition();
    user.Move(corner + RPoint{100, 100});
    user.Press();
    user.Move(corner + RPoint{280, -20});
    EXPECT_EQ(GetHexText(), RString("FF0000FF"));
    user.Move(corner + RPoint{0, 0});
    user.Release();
    EXPECT_EQ(GetHexText(), RString("FFFFFFFF"));
    user.Click(corner + RPoint{280, 85});
    EXPECT_EQ(GetShown("Hue"), 170);

    Click(*Find(dialog, "Valuelabel"));
    user.Click(corner + RPoint{280, 255});
    EXPECT_EQ(GetHexText(), RString("000000FF"));
}

TEST_F(RColorDialogTests, TheComponentShownInTheBarIsRemembered) {
    dialog.ShowWindow();
    Click(*Find(dialog, "Valuelabel"));
    RXMLItem state("editor");
    dialog.editor.SaveState(state);
    RColorDialog next(window, {});
    next.editor.LoadState(state);
    next.ShowWindow();
    user.Click(Find(next, "field")->GetScreenPosition() + RPoint{280, 255});
    EXPECT_EQ(next.editor.GetColor().ToHexText(), RString("000000FF"));
}

TEST_F(RColorDialogTests, ColorsAreCopiedAndPasted) {
    const ClipboardTurn turn;
    dialog.ShowWindow();
    ClickInCaption(0);
    Enter("00FF00");
    ClickInCaption(1);
    EXPECT_EQ(GetHexText(), RString("FF0000FF"));
}

TEST_F(RColorDialogTests, TheOwnerIsShownEachColorUntilTheDialogCloses) {
    RColor color{1, 2, 3, 255};
    std::vector<RColor> shown;
    const RRow row =
        RAddColor(window, "ground", "Ground",
                  {[&] { return color; }, [&](RColor changed) { shown.push_back(color = changed); }});
    window.ShowWindow();
    const auto chooseWhite = [&](const char* answer) {
        user.Later([this, answer] {
            RWindow& asking = *RWindow::GetAll().back();
            EXPECT_EQ(asking.GetName(), RString("groundEditor"));
            user.Click(asking.GetScreenPosition() + RPoint{1, 1});
            REdit& hex = static_cast<REdit&>(*Find(asking, "hex"));
            hex.SetFocus();
            hex.SetText("FFFFFF");
            user.Key(RKey::Enter);
            Click(*Find(asking, RString::FromStaticText(answer)));
        });
        Click(row.control);
        user.Settle();
        return std::exchange(shown, {});
    };
    const RColor old = color, white{255, 255, 255, 255};
    EXPECT_EQ(chooseWhite("cancelbutton"), (std::vector{white, old}));
    EXPECT_EQ(color, old);
    EXPECT_EQ(chooseWhite("okbutton"), (std::vector{white, white}));
    EXPECT_EQ(static_cast<RColorButton&>(row.control).GetColor(), white);
}

TEST_F(RColorDialogTests, EnterAcceptsTheColorButFirstLeavesAnEdit) {
    const auto ask = [this](const std::function<void(RWindow & asking)>& act) {
        user.Later([act] { act(*RWindow::GetAll().back()); });
        return RAskColor(window, RColor{1, 2, 3, 255}, [](RColor) {});
    };
    window.ShowWindow();
    EXPECT_EQ(ask([&](RWindow&) { user.Key(RKey::Enter); }), (RColor{1, 2, 3, 255}));
    EXPECT_EQ(ask([&](RWindow& asking) {
                  static_cast<REdit&>(*Find(asking, "hex")).SetText("112233");
                  Click(*Find(asking, "okbutton"));
              }),
              (RColor{0x33, 0x22, 0x11, 255}));
    EXPECT_EQ(ask([&](RWindow& asking) {
                  auto& hex = static_cast<REdit&>(*Find(asking, "hex"));
                  hex.SetFocus();
                  hex.SetText("FFFFFF");
                  user.Key(RKey::Enter);
                  EXPECT_TRUE(asking.IsOpen()) << "one looks at it first";
                  Find(asking, "okbutton")->SetFocus();
                  user.Key(RKey::Enter);
              }),
              (RColor{255, 255, 255, 255}));
}

TEST_F(RColorDialogTests, TheOwnerMayBeDeletedMeanwhile) {
    auto owner = std::make_unique<RWindow>(nullptr, RString("owner"), RString("Owner"));
    owner->ShowWindow();
    user.Later([&] { owner.reset(); });
    EXPECT_EQ(RAskColor(*owner, {}, [](RColor) { FAIL(); }), std::nullopt);
}

}  // namespace
