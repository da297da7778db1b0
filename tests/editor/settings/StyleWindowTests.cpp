#include "editor/settings/RStyleWindow.h"

#include "editor/EditorTest.h"
#include "gui/controls/edits/REdit.h"
#include "gui/controls/lists/RListBox.h"
#include "gui/dialogs/RFileDialog.h"

namespace {

class StyleWindowTests : public EditorTest {
protected:
    StyleWindowTests() {
        window.minimalClientSize = {400, 100};
        window.SetClientControl(&window.Add<RListBox>("list"));
        window.ShowWindow();
        window.SetSize({700, 600});  // resized by the user
    }

    static RString GetSetting(const RString& name) {
        RXMLItem settings;
        dynamic_cast<RTexturedStyle&>(RStyle::GetDefault()).StoreSettings(settings);
        return settings.GetAttribute(name);
    }
    // Drags a slider to a position in percent of its line, and releases it.
    void Drag(const RControl& slider, int32_t percent) {
        const RPoint from = slider.GetScreenPosition() + RPoint{8, slider.GetSize().height / 2};
        user.Move(from);
        user.Press();
        user.Move(from + RPoint{(slider.GetSize().width - 100) * percent / 100, 0});
        user.Release();
        user.Settle();
    }
    void Choose(const RListBox& styles, const RString& name) {
        const RRect row = styles.GetItemRect(styles.FindItemByText(name));
        user.Click(styles.GetScreenPosition() + row.Center());
        user.Settle();
    }
    void CopyStyle(const RString& name, const std::function<void(RXMLItem&)>& change) const {
        RTexturedStyle other;
        other.LoadBuiltInResources();
        change(other.GetDefinition());
        const RString folder = disk / "userdata/Talvore/RTexturedStyles";
        RFile::CreatePath(folder);
        RStdFileStream file(RFile::CombinePath(folder, name + ".rrf"), RFileMode::Create);
        other.SaveResources(file);
        file.Close();
    }
};

}  // namespace

TEST_F(StyleWindowTests, AllWindowsShowEachChangeAndCancelTakesItBack) {
    CopyStyle("Wide", [](RXMLItem& definition) { definition.SetAttribute("maincolor0", "112233FF"); });
    RStyleWindow settings(&window);
    settings.ShowWindow();
    const RSize size = window.GetSize();
    const RString color = GetSetting("maincolor0");

    Drag(Get(settings, "resizex"), 100);
    EXPECT_EQ(GetSetting("ResizeX"), "2");
    EXPECT_EQ(GetSetting("ResizeY"), "1");
    EXPECT_GE(window.GetSize().width, 800) << "the list needs twice as much";
    EXPECT_EQ(window.GetSize().height, size.height);
    Drag(Get(settings, "resizey"), 100);

    Choose(dynamic_cast<RListBox&>(Get(settings, "styles")), "Wide");
    EXPECT_EQ(GetSetting("Style"), "Wide");

    ClickOnce(Get(settings, "cancelbutton"));
    user.Settle();
    EXPECT_FALSE(settings.IsOpen());
    EXPECT_EQ(GetSetting("Style"), "Silver");
    EXPECT_EQ(GetSetting("ResizeX"), "1");
    EXPECT_EQ(GetSetting("maincolor0"), color);
}

TEST_F(StyleWindowTests, ADamagedStyleChangesNothing) {
    CopyStyle("Broken", [](RXMLItem& definition) { definition.GetRequiredSubItem("button")->Delete(); });
    RStyleWindow settings(&window);
    settings.ShowWindow();
    auto& styles = dynamic_cast<RListBox&>(Get(settings, "styles"));
    EXPECT_EQ(ReadMessageOf([&] { Choose(styles, "Broken"); }), "Could not find required subitem (button).");
    EXPECT_EQ(GetSetting("Style"), "Silver");
    EXPECT_EQ(styles.GetSelected(), styles.FindItemByText("Silver"));
}

TEST_F(StyleWindowTests, TheNextEditorHasTheSameStyle) {
    user.Later([&] {
        RWindow& settings = *RWindow::GetAll().back();
        Drag(Get(settings, "resizey"), 0);
        ClickOnce(Get(settings, "okbutton"));
    });
    RConfigureStyle(window);
    EXPECT_EQ(GetSetting("ResizeY"), "0.8");
    EXPECT_EQ(RTexturedStyle::OpenForUser()->ScaleY(100), 80);
}

TEST_F(StyleWindowTests, ColorsComeFromPresetsToo) {
    RStyleWindow settings(&window);
    settings.ShowWindow();
    RPresetManager presets("RBaseStyleConfiguration", {.load = {}, .save = [](RXMLItem& preset) {
                                                           preset.SetAttribute("value1", "FF000080");
                                                       }});
    presets.AddCurrentAsPreset({});
    const RString first = GetSetting("maincolor0");
    ClickCaption(Get(settings, "colors"), "presetnext");
    user.Settle();
    EXPECT_EQ(GetSetting("maincolor1"), "FF000080");
    EXPECT_EQ(GetSetting("maincolor0"), first);
}

TEST_F(StyleWindowTests, ColorsAreShownWhileTheUserChoosesThem) {
    RStyleWindow settings(&window);
    settings.ShowWindow();
    const RString before = GetSetting("maincolor3");
    user.Later([&] {
        const RWindow& editor = *RWindow::GetAll().back();
        auto& hex = dynamic_cast<REdit&>(Get(editor, "hex"));
        hex.SetFocus();
        hex.SetText("102030FF");
        user.Key(RKey::Enter);
        user.Settle();
        EXPECT_EQ(GetSetting("maincolor3"), "102030FF");
        user.Key(RKey::Escape);
    });
    ClickOnce(Get(settings, "maincoloreditor3"));
    user.Settle();
    EXPECT_EQ(GetSetting("maincolor3"), before);
}

// This is the window for styles that have only colors to choose.
TEST_F(StyleWindowTests, ADefinitionComesFromAFile) {
    CopyStyle("Blue", [](RXMLItem& definition) { definition.SetAttribute("maincolor0", "112233FF"); });
    RBaseStyleWindow settings(&window, dynamic_cast<RBaseStyle&>(RStyle::GetDefault()));
    settings.ShowWindow();
    const RString before = GetSetting("maincolor0");
    const auto load = [&](const RString& name) {
        user.Later([&] {
            auto& dialog = dynamic_cast<RFileDialog&>(*RWindow::GetAll().back());
            auto& files = dynamic_cast<RFileSelector&>(Get(dialog, "fileselector"));
            files.folders.SetRootPath(disk / "userdata/Talvore/RTexturedStyles");
            user.Settle();
            files.files.SelectFile(name);
            ClickOnce(Get(dialog, "ok"));
        });
        ClickOnce(Get(settings, "loaddef"));
        user.Settle();
    };
    load("Blue.rrf");
    EXPECT_EQ(GetSetting("maincolor0"), "112233FF");
    ClickOnce(Get(settings, "cancelbutton"));
    user.Settle();
    EXPECT_EQ(GetSetting("maincolor0"), before);
}
