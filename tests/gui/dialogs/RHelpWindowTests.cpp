#include "gui/dialogs/RHelpWindow.h"

#include "gui/controls/displays/RStatic.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/lists/RListBox.h"
#include "gui/controls/menus/RComboEdit.h"
#include "gui/controls/tabs/RTabSet.h"
#include "gui/controls/values/RKnob.h"
#include "gui/controls/values/RTracker.h"
#include "gui/controls/values/RValueButton.h"
#include "gui/dialogs/RControlHelp.h"
#include "gui/dialogs/RDocumentation.h"
#include "gui/dialogs/RFileSelector.h"
#include "gui/forms/FormTest.h"
#include "gui/forms/RRows.h"
#include "gui/styles/RTexturedStyle.h"
#include "platform/RShell.h"
#include "values/RValueNumber.h"

namespace {

std::shared_ptr<RValue> MakeValue() {
    return std::make_shared<RValueNumber<double>>();
}

class RHelpWindowTests : public FormTest {
protected:
    RHelpWindowTests() {
        RControl::showHelp = &RShowHelp;
        window.AddLayout<RLayoutGrid>(1);
    }
    ~RHelpWindowTests() override {
        RControl::showHelp = nullptr;
        RShell::UseForTests();
    }

    // Adds a control to the window's layout, so that the user can reach it.
    template <class Control, class... Arguments>
    Control& Put(const RString& name, Arguments&&... arguments) {
        auto& control = window.Add<Control>(name, std::forward<Arguments>(arguments)...);
        window.GetLayouts().front()->AddControl(control);
        return control;
    }
    static RControlHelp Describe(const RControl& control) {
        RControlHelp help;
        help.Add(control);
        return help;
    }
    // Clicks this button in the help window that opens next.
    void LeaveBy(const RString& button) {
        user.Later([this, button] {
            const RWindow& help = *RWindow::GetAll().back();
            EXPECT_EQ(help.GetName(), "help");
            Click(*Find(help, button));
        });
    }
    void PressF1Over(const RControl& control) {
        user.Move(On(control));
        user.Key(RKey::F1);
    }
};

}  // namespace

TEST_F(RHelpWindowTests, EachKindOfControlTellsHowItIsUsed) {
    auto& knob = Put<RKnob>("knob", MakeValue());
    auto& silentKnob = Put<RKnob>("silent", MakeValue());
    silentKnob.canBeTyped = false;
    auto& list = Put<RListBox>("list");
    list.isMultiSelection = list.hasMovableItems = true;
    auto& tabs = Put<RTabSet>("tabs", true);  // all tabs are visible, so nothing scrolls and there is no menu
    const struct {
        const RControl& control;
        const char* kind;
        size_t actions;
    } cases[] = {{knob, "Knob", 6},
                 {silentKnob, "Knob", 5},
                 {Put<RTracker>("tracker", MakeValue()), "Tracker", 6},
                 {Put<RTracker>("interval", MakeValue(), MakeValue()), "Interval tracker", 7},
                 {Put<RValueButton>("button", MakeValue()), "Value button", 5},
                 {Put<REdit>("edit"), "Edit", 5},
                 {Put<RComboEdit>("combo"), "Combo-edit", 6},
                 {Put<RListBox>("plain list"), "Listbox", 5},
                 {list, "Multi-selection listbox", 8},
                 {Put<RTabSet>("scrolled"), "Tab-set", 4},
                 {tabs, "Tab-set", 2},
                 {Put<RButton>("push"), "", 0}};
    for (const auto& [control, kind, actions] : cases) {
        const RControlHelp help = Describe(control);
        EXPECT_EQ(help.kind, kind);
        EXPECT_EQ(help.actions.size(), actions) << kind;
    }
}

// The lists inside a file selector use its help, but still tell how they are used.
TEST_F(RHelpWindowTests, AControlCanUseTheHelpOfItsParent) {
    auto& selector = Put<RFileSelector>("files", disk.folder);
    EXPECT_TRUE(selector.files.usesParentHelp && !selector.usesParentHelp);
    RControlHelp help = Describe(selector.files);
    help.info = "Of the list.";
    help.Add(selector);
    EXPECT_EQ(help.kind, "File selector");
    EXPECT_EQ(help.info, "Of the list.");
    EXPECT_EQ(help.actions.size(), 5);
}

TEST_F(RHelpWindowTests, TheHelpOfAWindowNamesEachTextOnce) {
    RPanel& panel = RAddPanel(window, "panel");
    for (const char* const name : {"1", "2", "3"})
        RAddButton(panel, RString::FromStaticText(name), "Modulator", {}, [] {
        }).Help("<name>Modulator</name>");
    RAddButton(panel, "hidden", "Hidden", {}, [] {}).Help("Hidden").control.SetVisible(false);
    RAddPanel(window, "described", "Panel", "The panel")
        .Add<RButton>("inner")
        .SetHelp("Told by the panel itself");
    RAddCaptionButton(window, "random", "Random", {}, [] {}).Help("Random button");
    EXPECT_EQ(RCollectHelpOfParts(window),
              (std::vector<RString>{"Random button", "<name>Modulator</name>", "The panel"}));
}

TEST_F(RHelpWindowTests, F1ShowsTheHelpOfTheControlUnderThePointer) {
    auto& knob = Put<RKnob>("knob", MakeValue());
    auto& silent = Put<RButton>("silent", RContentDataRef::FromText("Silent"));
    window.ShowWindow();
    LeaveBy("okbutton");
    PressF1Over(knob);
    EXPECT_NE(RWindow::GetAll().back()->GetName(), "help");

    int32_t helps = 0;
    user.Later([&] {
        ++helps;
        EXPECT_FALSE(Find(*RWindow::GetAll().back(), "Generate"));
        user.Key(RKey::Escape);
    });
    PressF1Over(silent);
    EXPECT_EQ(helps, 0);
    silent.ShowHelp();  // like a click on the question mark
    EXPECT_EQ(helps, 1);
}

// A user who wonders what a word means points at the word.
TEST_F(RHelpWindowTests, LabelsAndQuestionMarksShowTheHelpOfTheirControl) {
    RPanel& panel = RAddPanel(window, "panel", "Panel", "<name>Panel</name>");
    auto& knob = panel.Add<RKnob>("knob", MakeValue());
    const RStatic& label = RAddLabeledChild(panel, RContentDataRef::FromText("Feedback"), knob);
    RTexturedStyle textured;  // in this style, captions have buttons
    textured.LoadBuiltInResources();
    textured.LoadDefinition();
    window.SetStyle(&textured);
    window.ShowWindow();
    const RControl* const pointedAt[] = {&label, Find(panel, "Help")};
    for (const RControl* const control : pointedAt) {
        bool isTold = false;
        user.Later([&] {
            isTold = true;
            user.Key(RKey::Escape);
        });
        PressF1Over(*control);
        EXPECT_TRUE(isTold) << control->GetName().ConvertToUTF8();
    }
    window.SetStyle(nullptr);
}

TEST_F(RHelpWindowTests, TheHelpWindowDoesNotScrollIfTheScreenHasRoom) {
    auto& knob = Put<RKnob>("knob", MakeValue());
    RTexturedStyle textured;
    for (const char* const factor : {"0.8", "1", "1.5", "2"}) {
        textured.LoadBuiltInResources();
        for (const char* const axis : {"ResizeX", "ResizeY"})
            textured.GetDefinition().SetAttribute(RString::FromStaticText(axis),
                                                  RString::FromStaticText(factor));
        textured.LoadDefinition();
        window.SetStyle(&textured);
        window.ShowWindow();
        user.Later([&] {
            EXPECT_FALSE(Find(*RWindow::GetAll().back(), "vscrollbar")->IsEnabled()) << factor;
            user.Key(RKey::Escape);
        });
        knob.ShowHelp();
    }
    window.SetStyle(nullptr);
}

TEST_F(RHelpWindowTests, TheHelpWindowMayOutliveItsControl) {
    RWindowPointer<> other;
    auto& knob = other.Make(&window, RString("other"), RString("Other")).Add<RKnob>("knob", MakeValue());
    other->ShowWindow();
    user.Later([&] { other.Close(); });
    knob.ShowHelp();
    EXPECT_FALSE(other);
}

TEST_F(RHelpWindowTests, TheBrowserShowsAPageWithPictures) {
    auto& knob = Put<RKnob>("Feedback: left/right", MakeValue());
    knob.SetHelp(
        "<name>Feedback</name> is <value>loud</value>. Use the <reference><img icon=add> "
        "button</reference>.");
    window.ShowWindow();
    RString opened;
    RShell::UseForTests([&](const std::u16string& target) { opened = RString::FromWideText(target); });
    const RString folder = disk / "userdata/Talvore/Documentations/window";
    MakeFile(folder + "/images/mine.png", "of somebody else");
    for (int32_t round = 0; round < 2; ++round) {
        LeaveBy("Generate");
        window.ShowHelp();
        EXPECT_EQ(opened, folder + "/window_documentation.htm");
        const RString page = RString::FromUTF8(Contents(opened));
        EXPECT_GT(page.FindNoCase("<h1>Window</h1>"), 0);
        EXPECT_GT(page.FindNoCase("is <span class=\"value\">loud</span>."), 0);
        EXPECT_GT(page.FindNoCase("Use the <span class=\"reference\">button</span>."), 0);
        EXPECT_GT(page.FindNoCase("<h2>Knob</h2>"), 0);
        // These are pictures of the window, the knob, and the knob as an example of its kind, all painted
        // again, and of the other knob.
        EXPECT_EQ(RFile::CollectFiles(folder + "/images", {.recursive = true}).Count(), 4);
        const RString picture = "images/window_documentation--window_Feedback__left_right.png";
        EXPECT_GT(page.FindNoCase("src=\"" + picture + "\""), 0);
        RStdFileStream file(folder + "/" + picture, RFileMode::Read);
        RBitmap loaded;
        loaded.LoadPNG(file);
        EXPECT_EQ(loaded.Size(), knob.GetSize());
    }
}

TEST_F(RHelpWindowTests, APageTellsAtLeastHowControlsAreUsed) {
    RWindow owned(&window, "owned", "Owned");
    auto& silent = owned.Add<RKnob>("silent", MakeValue());
    owned.SetClientControl(&silent);
    owned.ShowWindow();
    RString opened;
    RShell::UseForTests([&](const std::u16string& target) { opened = RString::FromWideText(target); });
    RShowDocumentation(silent);
    EXPECT_GT(RString::FromUTF8(Contents(opened)).FindNoCase("<h2>Knob</h2>"), 0);
}

TEST_F(RHelpWindowTests, DevelopersCanSaveScreenshots) {
    window.ShowWindow();
    MakeFile(disk / "Varnelle00.png", "an older one");
    RSaveScreenshot(window, disk.folder);
    RStdFileStream file(disk / "Varnelle01.png", RFileMode::Read);
    RBitmap loaded;
    loaded.LoadPNG(file);
    EXPECT_EQ(loaded.Size(), window.GetSize());
}
