#include "gui/styles/RCaptionBar.h"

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

    RCaptionButton& AddButton(const RString& name) {
        return panel->AddCaptionButton(name, RContentDataRef::FromText(name));
    }
    static std::string GetShownButtons(RControl& captioned) {
        std::vector<const RControl*> shown;
        for (const RControl* const button : RCaptionBar::Find(captioned)->GetChildren())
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

TEST_F(CaptionBar, ShowsTheButtonsThatHaveAUse) {
    AddButton("First");
    AddButton("Second");
    window->isResizable = {true, true};
    window->ShowWindow();
    EXPECT_EQ(GetShownButtons(*window), "Minimize Maximize Close ");
    EXPECT_EQ(GetShownButtons(*panel), "Button0 Button1 ");

    panel->isCollapsable = true;
    panel->SetHelp("What it is for");
    panel->captionButtons[0]->isVisible = false;
    panel->Update();
    EXPECT_EQ(GetShownButtons(*panel), "Button1 Help Collapse ");

    panel->captionButtons.erase(panel->captionButtons.begin());
    panel->Update();
    EXPECT_EQ(GetShownButtons(*panel), "Button0 Help Collapse ");

    panel->SetCaptionType(RCaptionType::None);
    EXPECT_FALSE(RCaptionBar::Find(*panel)->IsVisible());
    EXPECT_EQ(style.GetCaptionHeight(*panel), 0);
}

TEST_F(CaptionBar, ButtonsDoWhatTheySay) {
    RCaptionButton& own = AddButton("Power");
    own.isSwitchable = true;
    int32_t clicks = 0;
    own.onClick.Connect(panel, [&clicks](RControl&, const ROnItemParams<RCaptionButton*>&) { ++clicks; });
    panel->isCollapsable = true;
    window->ShowWindow();

    const RControl* const button = style.GetCaptionButtonControl(*panel, own);
    ASSERT_TRUE(button);
    Click(button);
    EXPECT_EQ(clicks, 1);
    EXPECT_TRUE(own.switched.Get());
    EXPECT_TRUE(button->GetPaintState() & RPaintState::Pressed) << "it stays down";

    const RSize size = button->GetSize();
    const RPoint middle = button->GetScreenPosition() + RPoint{size.width / 2, size.height / 2};
    user.Click(middle, RSystemEvent::RightButton);
    EXPECT_EQ(clicks, 2) << "either button will do";
    EXPECT_FALSE(own.switched.Get());

    panel->SetContentsEnabled(false);
    Click(button);
    EXPECT_EQ(clicks, 3) << "what is inside is disabled, not the caption";
    EXPECT_FALSE(panel->IsCollapsed()) << "two clicks on a button are no double click on the caption";

    const auto find = [](RControl& captioned, const RString& name) {
        const auto& children = RCaptionBar::Find(captioned)->GetChildren();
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

TEST_F(CaptionBar, KeysGoThroughItsButtonsAsOneReads) {
    AddButton("First");
    AddButton("Second");
    panel->SetHelp("What it is for");
    window->ShowWindow();
    style.GetCaptionButtonControl(*panel, *panel->captionButtons[0])->SetFocus();
    int32_t place = 0;
    for (const char* const name : {"Button0", "Button1", "Help"}) {
        const RControl& focused = *window->focus.Get();
        EXPECT_EQ(focused.GetName(), RString::FromCText(name));
        EXPECT_GT(focused.GetWindowPosition().x, std::exchange(place, focused.GetWindowPosition().x));
        user.Key(RKey::Tab);
    }
}

TEST_F(CaptionBar, ADoubleClickOnItCollapses) {
    panel->isCollapsable = true;
    window->ShowWindow();
    const RPoint onText = panel->GetScreenPosition() + RPoint{30, 10};
    user.Click(onText);
    user.Click(onText);
    EXPECT_TRUE(panel->IsCollapsed());
    EXPECT_EQ(panel->GetSize().height, style.GetCaptionHeight(*panel));
}

// Whatever is inside, its title can be read and it can be closed.
TEST_F(CaptionBar, AWindowIsAsWideAsItsCaptionNeeds) {
    for (const RString& factor : {RString("1"), RString("2")}) {
        Load({{"", "ResizeX", factor}, {"", "ResizeY", factor}});
        RWindow dialog(window.get(), "dialog", "Synchronization with the song");
        dialog.AddCaptionButton("Randomize", RContentDataRef::FromText("Randomize"));
        dialog.ShowWindow();
        const int32_t needed = style.GetFont(RStdFont::Large2).GetTextWidth(dialog.GetCaption());
        EXPECT_GE(RCaptionBar::Find(dialog)->GetTextArea().Width(), needed);
        EXPECT_LT(dialog.GetSize().width, needed + style.ScaleX(220));
        // A name that somebody has given ends with dots instead.
        dialog.SetCaptionContent(RContentDataRef::FromText(
            "A preset", RTextFlags::Middle | RTextFlags::SingleLine | RTextFlags::Dots));
        dialog.UpdateMinimalSize();
        EXPECT_LT(dialog.GetMinimalSize().width, style.ScaleX(220));
    }
}

// Text never runs below the buttons, and whoever empties a panel takes its buttons along.
TEST_F(CaptionBar, LeavesTheRestToTheText) {
    RCaptionButton& own = AddButton("Settings");
    window->ShowWindow();
    const RRect text = RCaptionBar::Find(*panel)->GetTextArea();
    const RControl* const button = style.GetCaptionButtonControl(*panel, own);
    EXPECT_GT(text.Width(), 200);
    EXPECT_LT(text.right, button->GetWindowPosition().x - panel->GetWindowPosition().x);

    panel->DeleteChildren();
    EXPECT_FALSE(style.GetCaptionButtonControl(*panel, own));
    user.TakeSnapshot(*window);
    panel->Update();
    EXPECT_TRUE(style.GetCaptionButtonControl(*panel, own));

    RTexturedStyle other;
    other.LoadDefinition();
    window->SetStyle(&other);
    user.TakeSnapshot(*window);
    window->SetStyle(nullptr);
    user.TakeSnapshot(*window);
    EXPECT_EQ(GetShownButtons(*panel), "Button0 ");
}
