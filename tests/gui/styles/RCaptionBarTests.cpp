#include "gui/controls/buttons/RCaptionBar.h"

#include "StyleTest.h"

namespace {

class CaptionBar : public StyleTest {
protected:
    CaptionBar() {
        Load();
        window = std::make_unique<RWindow>(nullptr, RString("window"), RString("A window"));
        window->fitsContents = false;
        window->SetSize({600, 300});
        panel = &window->Add<RControl>("panel");
        panel->SetControlType(RControlType::Panel);
        panel->positionInParent = {50, 50};
        panel->SetSize({400, 100});
        panel->SetCaption("Panel", RCaptionType::Normal);
    }
    ~CaptionBar() override { window.reset(); }

    RButton& AddButton(const RString& name) {
        return panel->AddCaptionButton(name, RContentDataRef::FromText(name));
    }
    static std::string GetShownButtons(RControl& captioned) {
        std::vector<const RControl*> shown;
        for (const RControl* const button : captioned.FindCaptionBar()->GetChildren())
            if (button->IsVisible()) shown.push_back(button);
        std::sort(shown.begin(), shown.end(), [](const RControl* a, const RControl* b) {
            return a->GetWindowPosition().x < b->GetWindowPosition().x;
        });
        std::string names;
        for (const RControl* const button : shown)
            names += button->GetName().ConvertToUTF8() + " ";
        return names;
    }
    void Click(const RControl* button) {
        const RSize size = button->GetSize();
        user.Click(button->GetScreenPosition() + RPoint{size.width / 2, size.height / 2});
    }

    std::unique_ptr<RWindow> window;
    RControl* panel;
};

}  // namespace

TEST_F(CaptionBar, ShowsOnlyButtonsThatHaveAnEffect) {
    AddButton("First");
    AddButton("Second");
    window->isResizable = {true, true};
    window->ShowWindow();
    EXPECT_EQ(GetShownButtons(*window), "Minimize Maximize Close ");
    EXPECT_EQ(GetShownButtons(*panel), "First Second ");

    panel->isCollapsible = true;
    panel->SetHelp("What it is for");
    panel->Update();
    const int32_t before = panel->FindCaptionBar()->GetTextArea().Width();
    panel->GetCaptionButtons()[0]->SetVisible(false);
    EXPECT_EQ(GetShownButtons(*panel), "Second Help Collapse ");
    EXPECT_GT(panel->FindCaptionBar()->GetTextArea().Width(), before) << "the text has its room";

    panel->SetCaptionType(RCaptionType::None);
    EXPECT_FALSE(panel->FindCaptionBar()->IsVisible());
    EXPECT_EQ(style.GetCaptionHeight(*panel), 0);
}

TEST_F(CaptionBar, ButtonsDoWhatTheySay) {
    RButton& own = AddButton("Power");
    own.isSwitchable = true;
    int32_t clicks = 0;
    own.onClick.Connect(panel, [&clicks](RControl&) { ++clicks; });
    panel->isCollapsible = true;
    window->ShowWindow();

    Click(&own);
    EXPECT_EQ(clicks, 1);
    EXPECT_TRUE(own.IsSwitched());
    EXPECT_TRUE(own.GetPaintState() & RPaintState::Pressed) << "it stays down";

    const RSize size = own.GetSize();
    const RPoint middle = own.GetScreenPosition() + RPoint{size.width / 2, size.height / 2};
    user.Click(middle, RSystemEvent::RightButton);
    EXPECT_EQ(clicks, 2) << "either button will do";
    EXPECT_FALSE(own.IsSwitched());

    panel->SetContentsEnabled(false);
    Click(&own);
    EXPECT_EQ(clicks, 3) << "what is inside is disabled, not the caption";
    EXPECT_FALSE(panel->IsCollapsed()) << "two clicks on a button are no double click on the caption";

    const auto find = [](RControl& captioned, const RString& name) {
        const auto& children = captioned.FindCaptionBar()->GetChildren();
        return *std::find_if(children.begin(), children.end(),
                             [&](const RControl* child) { return child->GetName() == name; });
    };
    Click(find(*panel, "Collapse"));
    EXPECT_TRUE(panel->IsCollapsed());
    Click(find(*panel, "Collapse"));
    EXPECT_FALSE(panel->IsCollapsed());
    Click(find(*window, "Close"));
    EXPECT_FALSE(window->IsOpen());
    EXPECT_FALSE(window->IsVisible());
}

TEST_F(CaptionBar, TabReachesItsButtonsFromLeftToRight) {
    RButton& first = AddButton("First");
    AddButton("Second");
    panel->SetHelp("What it is for");
    window->ShowWindow();
    first.SetFocus();
    int32_t place = 0;
    for (const char* const name : {"First", "Second", "Help"}) {
        const RControl& focused = *window->focus.Get();
        EXPECT_EQ(focused.GetName(), RString::FromCText(name));
        EXPECT_GT(focused.GetWindowPosition().x, std::exchange(place, focused.GetWindowPosition().x));
        user.Key(RKey::Tab);
    }
}

TEST_F(CaptionBar, ADoubleClickOnItCollapses) {
    panel->isCollapsible = true;
    window->ShowWindow();
    const RPoint onText = panel->GetScreenPosition() + RPoint{30, 10};
    user.Click(onText);
    user.Click(onText);
    EXPECT_TRUE(panel->IsCollapsed());
    EXPECT_EQ(panel->GetSize().height, style.GetCaptionHeight(*panel));
}

// Whatever is in the window, its title must be readable, and the user must be able to close it.
TEST_F(CaptionBar, AWindowIsAsWideAsItsCaptionNeeds) {
    for (const RString& factor : {RString("1"), RString("2")}) {
        Load({{"", "ResizeX", factor}, {"", "ResizeY", factor}});
        RWindow dialog(window.get(), "dialog", "Synchronization with the song");
        dialog.AddCaptionButton("Randomize", RContentDataRef::FromText("Randomize"));
        dialog.ShowWindow();
        const int32_t needed = style.GetFont(RStdFont::Large2).GetTextWidth(dialog.GetCaption());
        EXPECT_GE(dialog.FindCaptionBar()->GetTextArea().Width(), needed);
        EXPECT_LT(dialog.GetSize().width, needed + style.ScaleX(220));
        // A name that a user has typed is shortened with dots instead.
        dialog.SetCaptionContent(RContentDataRef::FromText(
            "A preset", RTextFlags::Middle | RTextFlags::SingleLine | RTextFlags::Dots));
        dialog.UpdateMinimalSize();
        EXPECT_LT(dialog.GetMinimalSize().width, style.ScaleX(220));
    }
}

// Text must never run below the buttons. These stay when the panel is emptied, or gets another style.
TEST_F(CaptionBar, TheTextHasTheRoomBesideTheButtons) {
    const RButton& own = AddButton("Settings");
    window->ShowWindow();
    const RRect text = panel->FindCaptionBar()->GetTextArea();
    EXPECT_GT(text.Width(), 200);
    EXPECT_LT(text.right, own.GetWindowPosition().x - panel->GetWindowPosition().x);

    panel->DeleteChildren();
    user.TakeSnapshot(*window);
    EXPECT_TRUE(own.IsShown());

    RTexturedStyle other;
    other.LoadDefinition();
    window->SetStyle(&other);
    user.TakeSnapshot(*window);
    window->SetStyle(nullptr);
    user.TakeSnapshot(*window);
    EXPECT_EQ(GetShownButtons(*panel), "Settings ");
}
